/**
 * An amount is written anew, never continued, but the last one stays in its field, and the field keeps the keys while a
 * button is pressed: 20 after 100 would become 10020. So every press and Enter mark all of it. Only who presses the field
 * a second time while writing puts the cursor, and what is selected by hand stays selected.
 */

/** Once at the start of the page. */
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
    if (field === event.target) event.preventDefault(); // else Chromium puts the cursor into what was marked before
  };
  addEventListener("mouseup", mark);
  addEventListener("click", mark); // the pressed button may have written another amount
  // By Enter. It comes after the field's own listener, which may have written the most that is allowed.
  addEventListener("change", ({ target }) => {
    const field = amountInHand();
    if (field !== target) return; // the player has left it
    pressed = null;
    field?.select();
  });
}

/** The field that has the keys, if it holds an amount. */
function amountInHand(): HTMLInputElement | null {
  const field = document.activeElement;
  return field instanceof HTMLInputElement && field.inputMode === "numeric" ? field : null;
}

function isPartSelected({ selectionStart, selectionEnd, value }: HTMLInputElement): boolean {
  return selectionStart !== selectionEnd && selectionEnd! - selectionStart! < value.length;
}
