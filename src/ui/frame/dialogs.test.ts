// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { replaceTouchClicks } from "#control/input/touch-clicks";
import { makeElement } from "#platform/page/elements";
import { askQuantity, askUnprompted, closeBagDialog, closeConfirm, confirmByTyping, confirmDialog } from "./dialogs";

const host = document.body;
const button = (label: string) =>
  [...document.querySelectorAll("button")].find((candidate) => candidate.textContent === label)!;
const field = () => document.querySelector("input")!;
const press = (key: string) => field().dispatchEvent(new KeyboardEvent("keydown", { key }));
const type = (text: string) => {
  field().value = text;
  field().dispatchEvent(new Event("input"));
};

test("a new confirmation refuses the one before it, and Escape refuses the open one", async () => {
  const first = confirmDialog(host, "İlk?");
  const second = confirmDialog(host, "İkinci?", ["not", { text: "uyarı", danger: true }]);
  expect(await first).toBe(false);
  expect(document.querySelectorAll(".dialog").length).toBe(1);
  expect(document.querySelector(".dialog-detail.danger")?.textContent).toBe("uyarı");
  expect(closeConfirm()).toBe(true);
  expect(await second).toBe(false);
  expect(closeConfirm()).toBe(false);

  const third = confirmDialog(host, "Üçüncü?");
  button("Evet").click();
  expect(await third).toBe(true);
});

test.each([
  { typed: "", quantity: 1 },
  { typed: "2.7", quantity: 2 },
  { typed: "50", quantity: 10 },
])("the quantity $typed counts as $quantity of 10", async ({ typed, quantity }) => {
  const answer = askQuantity(host, "Kaç tane?", 10);
  expect(field().value).toBe("5");
  type(typed);
  press("Enter");
  expect(await answer).toBe(quantity);
});

test("a quantity never leaves its range by the buttons", async () => {
  const answer = askQuantity(host, "Kaç tane?", 1);
  for (const label of ["−", "+", "Yarısı", "Tümü"]) {
    button(label).click();
    expect(field().value).toBe("1");
  }
  press("Escape");
  expect(await answer).toBeNull();
});

test("a number that is typed after a click beside the field uses nothing in the game", async () => {
  const heard = vi.fn();
  addEventListener("keydown", heard);
  const pressInGame = (key: string) =>
    document.body.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true }));
  const answer = askQuantity(host, "Kaç tane?", 10);
  pressInGame("5");
  expect([document.activeElement, heard.mock.calls.length]).toEqual([field(), 0]);
  pressInGame("Escape");
  closeBagDialog();
  await answer;
  pressInGame("5");
  expect(heard).toHaveBeenCalledTimes(2);
  removeEventListener("keydown", heard);
});

test("what cannot be undone wants the whole word", async () => {
  const answer = confirmByTyping(host, "Yok edilsin mi?", [], "Yok et");
  expect(button("Yok et").disabled).toBe(true);
  type("yoket");
  press("Enter");
  expect(button("Yok et").disabled).toBe(true);
  type(" yok et ");
  press("Enter");
  expect(await answer).toBe(true);
  expect(closeBagDialog()).toBe(false);
});

test("the clicks that asked a question or answered one do not answer the next, however often they are repeated", async () => {
  replaceTouchClicks();
  const asking = host.appendChild(makeElement("button", {}, "Sat"));
  const click = (label: string, detail: number) => {
    const press = { bubbles: true, pointerType: "mouse" };
    button(label).dispatchEvent(new PointerEvent("pointerdown", press));
    button(label).dispatchEvent(new MouseEvent("click", { ...press, detail }));
  };
  click("Sat", 1);
  const first = confirmDialog(host, "Satılsın mı?");
  for (const detail of [2, 3, 1]) click("Evet", detail);
  expect(await first).toBe(true);
  const second = confirmDialog(host, "Hepsi mi?");
  for (const detail of [2, 3]) click("Evet", detail);
  expect(closeConfirm()).toBe(true);
  expect(await second).toBe(false);
  asking.remove();
});

/** A finger or the mouse, after a pause since its last press. */
function click(label: string, pause: number): void {
  vi.advanceTimersByTime(pause);
  button(label).dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
  button(label).dispatchEvent(new MouseEvent("click", { detail: 1, bubbles: true }));
}

test("a question that comes by itself waits for the player's own, and for a pause in the fight", async () => {
  vi.useFakeTimers();
  const answered = vi.fn();
  const own = confirmDialog(host, "Satılsın mı?");
  const texts = () => ({ question: "Gelecek misin?", lines: [], yes: "Gir" });
  void askUnprompted(host, texts, new AbortController().signal).then(answered);
  await vi.advanceTimersByTimeAsync(0);
  click("Evet", 0);
  expect(await own).toBe(true);
  await vi.advanceTimersByTimeAsync(0);

  expect(closeConfirm()).toBe(false); // this Escape was meant for a window
  for (const pause of [100, 300, 400, 499]) click("Gir", pause);
  const other = confirmDialog(host, "Silinsin mi?");
  await vi.advanceTimersByTimeAsync(0);
  expect(closeConfirm()).toBe(true);
  expect(await other).toBe(false);
  await vi.advanceTimersByTimeAsync(0);
  expect(answered).not.toHaveBeenCalled();
  click("Gir", 501);
  await vi.advanceTimersByTimeAsync(0);
  expect(answered).toHaveBeenCalledExactlyOnceWith(true);
  vi.useRealTimers();
});

test("a question that is taken back leaves the player's own alone", async () => {
  const withdrawn = new AbortController();
  const own = confirmDialog(host, "Satılsın mı?");
  const unprompted = askUnprompted(host, () => ({ question: "?", lines: [], yes: "Gir" }), withdrawn.signal);
  withdrawn.abort();
  expect(await unprompted).toBe(false);
  button("Evet").click();
  expect(await own).toBe(true);
});
