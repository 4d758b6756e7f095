import { isTouchUi } from "./touch-ui";

/** What plays by touch: all other pointers are a mouse. A pen is a finger as long as the touch controls are on. */
export function isFinger({ pointerType }: PointerEvent): boolean {
  return pointerType === "touch" || (pointerType === "pen" && isTouchUi());
}
