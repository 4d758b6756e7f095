/** Two thumbs on a phone: one walks, the other fights and looks around. */
import { beforeAll, expect, test } from "vitest";
import { enterWorld, until, type Visitor } from "./support/enter-world";
import { playGame } from "./support/game";

const game = playGame();

type Finger = [id: number, x: number, y: number];

let hero: Visitor;
beforeAll(async () => {
  hero = await enterWorld(game, "Parmak", { size: "phone" });
});

test("a tap on somebody opens their window and presses nothing in it", async () => {
  const { page } = hero;
  const name = (await page.getByText("Köy Bekçisi", { exact: true }).first().boundingBox())!;
  await page.touchscreen.tap(name.x + name.width / 2, name.y + name.height + 35);
  const dialog = page.locator(".quest-dialog:visible");
  await dialog.waitFor();
  await page.mouse.move(0, 0); // comes after all that the tap has set off
  expect(await dialog.innerText()).toMatch(/^Köy Bekçisi/);
  await dialog.locator(".dialog-no").tap();
});

test("the stick goes on while the other thumb strikes or turns the camera", async () => {
  const { page, player } = hero;
  const { direction } = player();
  const devtools = await page.context().newCDPSession(page);
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", ...fingers: Finger[]) =>
    devtools.send("Input.dispatchTouchEvent", { type, touchPoints: fingers.map(([id, x, y]) => ({ id, x, y })) });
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
  const attack = (await page.locator(".tc-attack").boundingBox())!;
  await touch("touchStart", push, [2, attack.x + attack.width / 2, attack.y + attack.height / 2]);
  await until(() => player().attackHeld);
  expect(direction.z).toBeGreaterThan(0.9);
  await letGo();

  await pushStick();
  await touch("touchStart", push, [3, 400, 150]);
  await touch("touchMove", push, [3, 460, 150]);
  await touch("touchMove", push, [3, 520, 150]);
  await until(() => Math.abs(direction.x) > 0.3); // the way ahead has turned with the camera
  await letGo();
});
