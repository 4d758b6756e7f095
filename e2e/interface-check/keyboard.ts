/** Typing on a phone: the keyboard covers a part of the page, and doesn't commit the last word until it is sent. */
import type { Page } from "playwright-core";
import { pressSend, write } from "../support/hand";

/** Fields that Enter sends on a desk's keyboard, but not on a phone's. */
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
  const { info } = console; // there is no server: parts log their requests here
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

/** What the keyboard leaves of a phone's height. */
type Share = { upright: number; flat: number };

/**
 * Runs in the page: opens an on-screen keyboard for every field, and returns the fields that it covers. In a browser,
 * the page keeps its height and only `visualViewport` shrinks. Inside the app, the keyboard opens by itself and lies on
 * the page.
 */
export async function findLostFields({ upright, flat }: Share): Promise<string[]> {
  const viewport = window.visualViewport!;
  const { classList, style } = document.documentElement;
  const isInApp = classList.contains("zevra-app");
  /** How much of the page the keyboard covers, in pixels. */
  const keyboard = (): number => Number.parseFloat(style.getPropertyValue("--keyboard")) || 0;
  const open = async (height: number | null): Promise<void> => {
    if (isInApp) {
      while (keyboard() > 0 !== (height !== null)) await new Promise(requestAnimationFrame);
      dispatchEvent(new Event("resize")); // places the windows anew, as happens each second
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
    field.scrollIntoView({ block: "nearest" }); // the player can only tap a visible field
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
