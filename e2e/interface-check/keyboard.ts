/** What is typed on a phone: its keyboard hides a part of the page, and holds the word open that is being written. */
import type { Page } from "playwright-core";
import { pressSend, write } from "../support/hand";

/** Fields that a key on a desk sends, and the one of a phone doesn't. */
export async function findDeafFields(page: Page): Promise<Set<string>> {
  const faults = new Set<string>();
  const isHeard = async (index: number, write: Typing, send: (page: Page) => Promise<void>): Promise<boolean> => {
    if (!(await page.evaluate(isWritable, index))) return true;
    await write(page, WORD);
    await page.evaluate(listenToField, index);
    await send(page);
    return page.evaluate(wasHeard);
  };
  const insert: Typing = () => page.keyboard.insertText(WORD);
  const pressEnter = () => page.keyboard.press("Enter");
  const names = await page.evaluate(nameFields);
  for (const [index, name] of names.entries()) {
    if (await isHeard(index, write, pressSend)) continue;
    if (await isHeard(index, insert, pressEnter)) faults.add(`the keyboard of a phone can't send the field "${name}"`);
  }
  return faults;
}

type Typing = (page: Page, text: string) => Promise<void>;

/** A name as well as an amount. */
const WORD = "12";

/** Runs in the page, as the next three do. */
function nameFields(): string[] {
  window.typed = { fields: [...document.querySelectorAll<HTMLInputElement>("body input")], field: null, answers: 0 };
  const { info } = console; // where parts tell what they would ask of the server
  console.info = (...words) => {
    window.typed.answers++;
    info(...words);
  };
  return window.typed.fields.map((field) => field.placeholder || field.ariaLabel || field.className);
}

function isWritable(index: number): boolean {
  const field = window.typed.fields[index]!;
  if (!field.checkVisibility() || field.matches(":disabled, [type=checkbox], [type=range]")) return false;
  field.value = "";
  field.focus();
  return document.activeElement === field;
}

function listenToField(index: number): void {
  const { typed } = window;
  typed.field = typed.fields[index]!;
  typed.answers = 0;
}

function wasHeard(): boolean {
  const { field, answers } = window.typed;
  return answers > 0 || field !== document.activeElement || field?.value === "";
}

declare global {
  interface Window {
    typed: { fields: HTMLInputElement[]; field: HTMLInputElement | null; answers: number };
  }
}

/** What it leaves of a phone's height. */
type Share = { upright: number; flat: number };

/**
 * Runs in the page: opens the keyboard on the screen for every field, as phones do it. The page stays as high as it is, and
 * only the part that is seen gets lower; inside the app the keyboard opens by itself and lies on the page. Answers the
 * fields that are lost by it.
 */
export async function findLostFields({ upright, flat }: Share): Promise<string[]> {
  const viewport = window.visualViewport!;
  const { classList, style } = document.documentElement;
  const isInApp = classList.contains("zevra-app");
  /** What it covers of the page. */
  const keyboard = (): number => Number.parseFloat(style.getPropertyValue("--keyboard")) || 0;
  const open = async (height: number | null): Promise<void> => {
    if (isInApp) {
      while (keyboard() > 0 !== (height !== null)) await new Promise(requestAnimationFrame);
      dispatchEvent(new Event("resize")); // windows look for their place anew, as they do each second
    } else {
      if (height === null) Reflect.deleteProperty(viewport, "height");
      else Object.defineProperty(viewport, "height", { configurable: true, value: height });
      viewport.dispatchEvent(new Event("resize"));
    }
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  };
  const fields = [...document.querySelectorAll<HTMLElement>("body :is(input, textarea)")].filter(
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
    const lost = Math.max(
      height - (shown.bottom - shown.top),
      frame ? bottom - frame.bottom : 0,
      top < 0 ? -top : 0,
      bottom - (innerHeight - keyboard()),
    );
    if (lost > 2) {
      const name = (field as HTMLInputElement).placeholder || field.ariaLabel || field.className;
      faults.push(`the keyboard takes ${Math.round(Math.min(lost, height))} px of the field "${name}"`);
    }
    field.blur();
    await open(null);
  }
  for (const list of document.querySelectorAll("body *")) if (list.scrollTop > 0) list.scrollTop = 0;
  return faults;
}
