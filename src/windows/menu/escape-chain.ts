/** In this order; the first that closes something ends the press of Escape. */
export interface EscapeSteps {
  dialog(): boolean;
  menu(): boolean;
  questDialog(): boolean;
  journal(): boolean;
  options(): boolean;
  bigMap(): boolean;
  trade(): boolean;
  items(): boolean;
  panels(): boolean;
  clearTarget(): boolean;
  openMenu(): void;
}

export function escapeChain(steps: EscapeSteps): void {
  const isClosed =
    steps.dialog() ||
    steps.menu() ||
    steps.questDialog() ||
    steps.journal() ||
    steps.options() ||
    steps.bigMap() ||
    steps.trade() ||
    steps.items() ||
    steps.panels() ||
    steps.clearTarget();
  if (!isClosed) steps.openMenu();
}
