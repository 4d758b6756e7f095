/** Runs in the page, so it stands on its own: opens the keyboard on the screen for every field, as phones do it. */

/** What it leaves of a phone's height. */
type Share = { upright: number; flat: number };

/** The page stays as high as it is, and only the part that is seen gets lower. Answers the fields that are lost by it. */
export async function findLostFields({ upright, flat }: Share): Promise<string[]> {
  const viewport = window.visualViewport!;
  const open = async (height: number | null): Promise<void> => {
    if (height === null) Reflect.deleteProperty(viewport, "height");
    else Object.defineProperty(viewport, "height", { configurable: true, value: height });
    viewport.dispatchEvent(new Event("resize"));
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  };
  const fields = [...document.querySelectorAll<HTMLElement>("#ui :is(input, textarea)")].filter(
    (field) => field.checkVisibility() && !field.matches(":disabled, [type=checkbox], [type=range]"),
  );
  const faults: string[] = [];
  for (const field of fields) {
    field.scrollIntoView({ block: "nearest" }); // where the player has tapped it
    field.focus({ preventScroll: true });
    await open(Math.round(innerHeight * (innerHeight > innerWidth ? upright : flat)));
    const { top, bottom, height } = field.getBoundingClientRect();
    const shown = window.touches.shownBox(field);
    const frame = field.closest(".game-window, .dialog")?.getBoundingClientRect();
    const lost = Math.max(height - (shown.bottom - shown.top), frame ? bottom - frame.bottom : 0, top < 0 ? -top : 0);
    if (lost > 2) {
      const name = (field as HTMLInputElement).placeholder || field.ariaLabel || field.className;
      faults.push(`the keyboard takes ${Math.round(Math.min(lost, height))} px of the field "${name}"`);
    }
    field.blur();
    await open(null);
  }
  for (const list of document.querySelectorAll("#ui *")) if (list.scrollTop > 0) list.scrollTop = 0;
  return faults;
}
