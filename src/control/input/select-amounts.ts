/**
 * Selects the whole text of an amount field on every click and on Enter, so that the next digits replace the old
 * amount. Else typing 20 into a field that still holds 100 would give 10020. Only a second click into the same field
 * sets the cursor, and a selection made by hand stays.
 */

/** Call it once at the start of the page. */
export function selectAmountOnPress(): void {
  let pressed: EventTarget | null = null;
  let isAgain = false;
  const byPointer = ({ target }: PointerEvent) => {
    isAgain = target === pressed && target === document.activeElement;
    pressed = target;
  };
  addEventListener("pointerdown", byPointer, true);
  const mark = (event: MouseEvent) => {
    const field = amountInHand();
    if (!field || (field === pressed && (isAgain || isPartSelected(field)))) return;
    field.select();
    if (field === event.target) event.preventDefault(); // else Chromium removes the selection again and sets the cursor
  };
  addEventListener("mouseup", mark);
  addEventListener("click", mark); // a clicked button may have changed the amount
  // Enter fires `change`. This listener runs after the field's own, which may have limited the amount.
  addEventListener("change", ({ target }) => {
    const field = amountInHand();
    if (field !== target) return; // the player has left the field
    pressed = null;
    field?.select();
  });
}

/** The focused element, if it is an amount field. */
function amountInHand(): HTMLInputElement | null {
  const field = document.activeElement;
  return field instanceof HTMLInputElement && field.inputMode === "numeric" ? field : null;
}

function isPartSelected({ selectionStart, selectionEnd, value }: HTMLInputElement): boolean {
  return selectionStart !== selectionEnd && selectionEnd! - selectionStart! < value.length;
}
