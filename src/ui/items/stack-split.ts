import type { ItemRef } from "#shared/protocol/items";

/**
 * Before an item dropped with Shift goes into a sale, a trade or a mail: asks for a quantity and splits the stack. Null
 * when cancelled. Answers the same place until the interface controller replaces `resolve`.
 */
export const stackSplitHook: { resolve(ref: ItemRef, split: boolean): Promise<ItemRef | null> } = {
  resolve: async (ref) => ref,
};
