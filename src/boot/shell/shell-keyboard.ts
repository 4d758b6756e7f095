/** Keeps the field that is being typed into above the on-screen keyboard. */

import { isTextField } from "#control/input/key-focus";

const KEYBOARD_GAP = 10;
const TOP_GAP = 6;

/** How far a field moves up, in pixels; its top never leaves the screen. */
export function keyboardLift(top: number, bottom: number, windowHeight: number, keyboard: number): number {
  if (keyboard <= 0) return 0;
  return Math.round(Math.max(0, Math.min(bottom + KEYBOARD_GAP - (windowHeight - keyboard), top - TOP_GAP)));
}

export class KeyboardShift {
  private keyboard = 0;
  private shift = 0;

  constructor() {
    // In a new task: during the event, the focus hasn't moved yet.
    const later = () => setTimeout(() => this.update(), 0);
    document.addEventListener("focusin", later);
    document.addEventListener("focusout", later);
  }

  set(height: unknown): void {
    const keyboard = Math.max(0, Number(height) || 0);
    if (keyboard === this.keyboard) return;
    this.keyboard = keyboard;
    document.documentElement.style.setProperty("--keyboard", `${keyboard}px`);
    this.update();
  }

  private update(): void {
    const shift = this.wantedShift();
    if (shift === this.shift) return;
    this.shift = shift;
    document.body.style.transform = shift > 0 ? `translateY(${-shift}px)` : "";
  }

  private wantedShift(): number {
    const field = document.activeElement;
    if (this.keyboard === 0 || !isTextField(field)) return 0;
    const { top, bottom } = field.getBoundingClientRect();
    return keyboardLift(top + this.shift, bottom + this.shift, innerHeight, this.keyboard);
  }
}
