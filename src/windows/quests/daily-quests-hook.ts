/** Leads from the quest keeper to the daily tasks; null until there are any. */
export const dailyQuestsHook: { openDaily: (() => void) | null } = { openDaily: null };
