import { isTouchUi } from "./touch-ui";

/**
 * Whether the pointer is handled as a touch. Others are handled as a mouse. A pen counts as a finger only while the
 * touch controls are on.
 */
export function isFinger({ pointerType }: PointerEvent): boolean {
  return pointerType === "touch" || (pointerType === "pen" && isTouchUi());
}
