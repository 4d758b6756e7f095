/** Two thumbs on a phone: one walks, the other fights and looks around. */
import { setTimeout as sleep } from "node:timers/promises";
import type { Locator, Page } from "playwright-core";
import { beforeAll, expect, test } from "vitest";
import { newItem } from "../dev/server/store/bag";
import { enterWorld, until, type Visitor } from "./support/enter-world";
import { playGame, SIZES } from "./support/game";
import { middleOf, tap } from "./support/hand";
import { pressOn } from "./support/press-on";

const game = playGame();

type Finger = [id: number, x: number, y: number];

/** `touchEnd` names the fingers that leave, all of them when there are none. */
async function fingersOn(page: Page) {
  const devtools = await page.context().newCDPSession(page);
  return (type: "touchStart" | "touchMove" | "touchEnd", ...fingers: Finger[]) =>
    devtools.send("Input.dispatchTouchEvent", { type, touchPoints: fingers.map(([id, x, y]) => ({ id, x, y })) });
}

async function fingerOn(part: Locator, id = 1): Promise<Finger> {
  const { x, y } = await middleOf(part);
  return [id, x, y];
}

let hero: Visitor;
beforeAll(async () => {
  hero = await enterWorld(game, "Parmak", { size: "phone" });
});

test("a tap on somebody opens their window and presses nothing in it", async () => {
  const { page } = hero;
  const hints = page.locator(".onb-hint-off"); // they may cover the character
  await hints.click({ trial: true }); // the button ignores clicks at first
  await tap(page, hints);
  const name = await page.evaluate(findName, "Köy Bekçisi");
  await tap(page, { x: name.x, y: name.y + 21 });
  const dialog = page.locator(".quest-dialog:visible");
  await dialog.waitFor();
  expect(await dialog.innerText()).toContain("Kabul et");
  await tap(page, dialog.locator(".dialog-no"));
});

test("a tap on an item's tooltip closes it, and presses no button below", async () => {
  const { page, player } = await enterWorld(game, "Bakan", {
    size: "phone",
    prepare(character) {
      character.place = { ...character.place, x: -7, z: 7 }; // beside the smith
      character.bag.fill(null);
      const bonuses = ["str", "dex", "vit", "int"].map((id) => ({ id, value: 5 })); // they make the tooltip large
      character.bag[0] = newItem("sword_l30", 1, { bonuses });
      character.bag[1] = newItem("enchant_change", 9);
    },
  });
  const press = (part: Locator) => tap(page, part);
  const tooltip = page.locator(".tooltip").first();
  const renew = page.locator(".btn-enchant-change");
  const left = () => player().character.bag[1]?.qty;

  await press(page.locator(".tc-interact"));
  await press(page.locator(".smith .tab-enchant"));
  const sword = page.locator(".inv-grid [data-index='0']");
  await press(sword); // puts it before the smith, and leaves his buttons in view
  await page.locator(".inv-grid .selected[data-index='0']").waitFor();
  await sleep(600);
  expect(await tooltip.isVisible()).toBe(false);
  await press(sword);
  await tooltip.waitFor();
  await press(renew);
  await tooltip.waitFor({ state: "hidden" });
  await sleep(600); // else the next tap would be the second one of a double tap
  expect(left()).toBe(9);
  await press(renew);
  await until(() => left() === 8);
});

test("a second tap at the same place takes a material back, and uses it on no other item", async () => {
  const { page, player } = hero;
  const { bag } = player().character;
  bag[0] = newItem("sword_l1", 1, { bonuses: [{ id: "str", value: 5 }] });
  bag[8] = newItem("enchant_change", 5); // below the sword
  player().changed();
  await page.keyboard.press("KeyI");
  const material = page.locator(".inv-grid [data-index='8'].filled");
  const place = await middleOf(material);
  const choice = page.locator(".inv-banner", { hasText: "hangi eşyaya?" });
  await tap(page, place);
  await choice.waitFor();
  await sleep(600); // else it would be a double tap
  await tap(page, place);
  await choice.waitFor({ state: "hidden" });
  expect(await page.locator(".dialog-yes").isVisible()).toBe(false);
  await page.keyboard.press("KeyI");
});

test("the back button closes what lies on top, one thing at a time", async () => {
  const { page, player } = hero;
  const back = () => page.keyboard.press("Escape"); // the app sends this key for it
  const bag = page.locator(".inventory");
  const chat = page.locator(".chat");
  const menu = page.locator(".hud-buttons");
  const question = page.locator(".dialog", { hasText: "zindanına götürüyor" });

  await tap(page, page.locator(".tc-menu"));
  await menu.waitFor();
  await back();
  await menu.waitFor({ state: "hidden" });
  await tap(page, page.locator(".tc-menu"));
  await tap(page, menu.locator("[data-btn=inventory]"));
  await bag.waitFor();

  // Linking an item leads into the chat, which a phone hides.
  const item = (await bag.locator(".item-slot.filled").last().boundingBox())!;
  const devtools = await page.context().newCDPSession(page);
  const finger = { x: item.x + item.width / 2, y: item.y + item.height / 2 };
  const entry = page.locator(".touch-menu button", { hasText: "Sohbete Bağla" });
  const lift = async () => {
    await devtools.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints: [finger] });
    await entry.waitFor();
    await devtools.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
  };
  await lift();
  await back();
  await entry.waitFor({ state: "hidden" });
  await lift();
  await until(async () => {
    if (await entry.isVisible()) await tap(page, entry);
    return chat.isVisible();
  });
  await page.keyboard.type("satılık");
  expect(await page.locator(".chat-input").inputValue()).toMatch(/^\[.+\] satılık$/);

  player().send("dungeonPrompt", { leader: "Ayşe", name: "Mahzen", ms: 600_000, fee: 0 });
  await question.waitFor();
  await page.waitForTimeout(600); // right after the question, "back" is meant for something else
  await back();
  await question.waitFor({ state: "hidden" });
  await back();
  await chat.waitFor({ state: "hidden" });
  expect(await bag.isVisible()).toBe(true);
  await back();
  await bag.waitFor({ state: "hidden" });
});

test("the browser's own back button does the same, and leads nobody out of the fight", async () => {
  const { page } = hero;
  const bag = page.locator(".inventory");
  await tap(page, page.locator(".tc-menu"));
  await tap(page, page.locator(".hud-buttons [data-btn=inventory]"));
  await bag.waitFor();
  await page.evaluate(() => {
    document.body.dataset.stays = "";
    history.back();
  });
  await bag.waitFor({ state: "hidden" });
  expect(await page.locator("[data-stays] .hud").isVisible()).toBe(true);
});

test("a thumb that goes on striking answers no question that comes up below it", async () => {
  const { page, player } = hero;
  const yes = page.locator(".dialog-yes");
  const ask = async () => {
    player().send("dungeonPrompt", { leader: "Ayşe", name: "Mahzen", ms: 600_000, fee: 0 });
    await yes.waitFor();
  };
  await ask();
  const place = (await yes.boundingBox())!;
  await page.waitForTimeout(600); // the question ignores an Escape that comes too soon
  await page.keyboard.press("Escape");
  await yes.waitFor({ state: "hidden" });

  const middle = { x: place.x + place.width / 2, y: place.y + place.height / 2 };
  const stop = await pressOn(page, middle, "finger");
  await ask();
  await page.waitForTimeout(1500);
  await stop();
  expect(await yes.isVisible()).toBe(true);
  await page.waitForTimeout(600);
  await tap(page, yes);
  await yes.waitFor({ state: "hidden" });
});

test("on the smallest phones, the stick's field gives way to the quick slots alone", async () => {
  const { page } = hero;
  await page.setViewportSize({ width: 640, height: 360 });
  const isSlot = await page.evaluate(() => {
    for (const slot of document.querySelectorAll(".quick-x")) slot.classList.remove("empty");
    document.querySelector(".onb-hint")?.remove(); // hides the slots
    const { x, y } = document.querySelector(".quick-x")!.getBoundingClientRect();
    const onSlotAndAbove = [20, -20].map((below) => document.elementFromPoint(x + 20, y + below)!);
    return onSlotAndAbove.map((hit) => hit.closest(".quick-x, .tc-stick-zone")?.matches(".quick-x"));
  });
  expect(isSlot).toEqual([true, false]);
  await page.setViewportSize(SIZES.phone.viewport);
});

test("the stick goes on while the other thumb strikes or turns the camera", async () => {
  const { page, player } = hero;
  const { direction } = player();
  const touch = await fingersOn(page);
  const letGo = async () => {
    await touch("touchEnd");
    await until(() => direction.x === 0 && direction.z === 0 && !player().attackHeld);
  };
  const push: Finger = [1, 150, 230];
  const pushStick = async () => {
    await touch("touchStart", [1, 150, 280]);
    await touch("touchMove", push);
    await until(() => direction.z > 0.9);
  };

  await pushStick();
  await touch("touchStart", push, await fingerOn(page.locator(".tc-attack"), 2));
  await until(() => player().attackHeld);
  expect(direction.z).toBeGreaterThan(0.9);
  await letGo();

  await pushStick();
  await touch("touchStart", push, [3, 400, 150]);
  await touch("touchMove", push, [3, 460, 150]);
  await touch("touchMove", push, [3, 520, 150]);
  await until(() => Math.abs(direction.x) > 0.3); // the way ahead has turned with the camera
  await letGo();
  await tap(page, page.locator(".tc-menu"));
  await page.locator(".hud-buttons").waitFor();
});

test("while one thumb steers, the other presses every button", async () => {
  const { page, player } = hero;
  const touch = await fingersOn(page);
  const push: Finger = [1, 150, 230];
  const press = async (part: Locator, slip = 0) => {
    const [id, x, y] = await fingerOn(part, 2);
    await touch("touchStart", push, [id, x, y]);
    if (slip > 0) await touch("touchMove", push, [id, x - slip, y]);
    await touch("touchEnd", [id, x - slip, y]);
  };
  const menu = page.locator(".hud-buttons");
  const bag = page.locator(".inventory");
  if (await menu.isVisible()) await tap(page, page.locator(".tc-menu"));
  await menu.waitFor({ state: "hidden" });

  const isWalking = () => Math.hypot(player().direction.x, player().direction.z) > 0.9;
  await touch("touchStart", [1, 150, 280]);
  await touch("touchMove", push);
  await until(isWalking);
  await press(page.locator(".tc-menu"), 80); // slips off the button, which cancels the press
  await press(page.locator(".tc-menu"));
  await menu.waitFor();
  await press(menu.locator("[data-btn=inventory]"));
  await bag.waitFor();
  player().send("tradeEvent", { kind: "request", id: 7, name: "Ayşe", ms: 600_000 });
  const request = page.locator(".friend-prompt", { hasText: "Ayşe" });
  await request.waitFor();
  await page.waitForTimeout(600); // a press at once would still belong to a fight
  await press(request.locator("button", { hasText: "Reddet" }));
  await request.waitFor({ state: "hidden" });
  await press(bag.locator(".pp-close"));
  await bag.waitFor({ state: "hidden" });
  expect(isWalking()).toBe(true);
  await touch("touchEnd");
});

test("a swipe that begins on a slider scrolls the window, and a pull sets it, also while the other thumb steers", async () => {
  const { page } = hero;
  const touch = await fingersOn(page);
  await tap(page, page.locator(".tc-menu"));
  await tap(page, page.locator(".tc-extra[data-id=options]"));
  const slider = page.locator(".options-window input[type=range]:visible").first();
  const push: Finger = [1, 150, 230];
  for (const [others, across] of [
    [[], -60],
    [[push], 30],
  ] as [Finger[], number][]) {
    const show = () => slider.evaluate((input) => input.scrollIntoView({ block: "center" }));
    await show();
    if (others.length > 0) await touch("touchStart", push);
    const pull = async (dx: number, dy: number) => {
      const [id, x, y] = await fingerOn(slider, 2);
      const at = (share: number): Finger => [id, x + 20 + dx * share, y + dy * share];
      await touch("touchStart", ...others, at(0));
      for (const share of [0.25, 0.5, 0.75, 1]) await touch("touchMove", ...others, at(share));
      await touch("touchEnd", at(1));
    };
    const before = await slider.inputValue();
    const { y } = (await slider.boundingBox())!;
    await pull(0, -90);
    await until(async () => (await slider.boundingBox())!.y !== y);
    await until(async () => (await slider.inputValue()) === before);
    await until(async () => {
      await show(); // the list glides on, and takes it out of sight
      await pull(across, 0);
      return (await slider.inputValue()) !== before;
    });
  }
  await touch("touchEnd");
});

/**
 * Runs in the page: repaints a name, and follows it from its canvas to the vertices. Returns the point just below it.
 */
function findName(name: string): Promise<{ x: number; y: number }> {
  const pen = CanvasRenderingContext2D.prototype;
  const gl = WebGL2RenderingContext.prototype;
  const { fillText } = pen;
  const { texSubImage2D, bufferData } = gl;
  const labelSize = 6 * 5; // six vertices of five floats each
  let brush: HTMLCanvasElement | null = null;
  /** Where it is in the atlas of all names. */
  let slot: { x: number; y: number } | null = null;
  return new Promise((found) => {
    pen.fillText = function (text, x, y) {
      if (text === name) brush = this.canvas;
      fillText.call(this, text, x, y);
    };
    gl.texSubImage2D = function (this: WebGL2RenderingContext, ...order: unknown[]) {
      const [, , x, y] = order as number[];
      if (brush && order.at(-1) === brush) slot ??= { x: x!, y: y! };
      Reflect.apply(texSubImage2D, this, order);
    } as typeof texSubImage2D;
    gl.bufferData = function (this: WebGL2RenderingContext, ...order: unknown[]) {
      Reflect.apply(bufferData, this, order);
      const vertices = order[1];
      if (!brush || !slot || !(vertices instanceof Float32Array)) return;
      for (let at = 0; at < vertices.length; at += labelSize) {
        if (vertices[at + 2] !== slot.x || vertices[at + 3] !== slot.y) continue;
        Object.assign(pen, { fillText });
        Object.assign(gl, { texSubImage2D, bufferData });
        const [x = 0, y = 0] = vertices.subarray(at);
        found({ x: (x + brush.width / 2) / devicePixelRatio, y: (y + brush.height) / devicePixelRatio });
        return;
      }
    } as typeof bufferData;
    for (const tag of document.querySelectorAll<HTMLElement>(".nametag"))
      if (tag.textContent?.includes(name)) tag.title = name;
  });
}
