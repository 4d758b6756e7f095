// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { wirePointer } from "./pointer-actions";

const canvas = vi.hoisted(() => {
  const element = document.createElement("canvas");
  element.id = "game";
  document.body.append(element);
  return element;
});

const wolf = { state: { dead: false } };
let underPointer: string | null;
const wolfAt = { x: 0, y: 0 };
const start = vi.fn();

const press = (pointerType = "mouse") =>
  canvas.dispatchEvent(new PointerEvent("pointerdown", { pointerType, bubbles: true, button: 0, buttons: 1 }));
const nothing = () => false;

beforeEach(() => {
  vi.clearAllMocks();
  input.axes = { right: 0, forward: 0 };
  wolf.state.dead = false;
});

const entities = {
  monsters: new Map([["wolf", wolf]]),
  monsterAtScreen: (x: number) => (x === wolfAt.x ? underPointer : null),
  monsterScreen: () => ({ ...wolfAt }),
  pickAtScreen: () => null,
  bodyDistance: () => Number.POSITIVE_INFINITY,
};
const parts = {
  entities,
  gates: null,
  mail: { worldClick: nothing },
  dungeon: { worldClick: nothing },
  ui: { worldClick: nothing },
  target: { select: vi.fn() },
  movement: { cancelAutopilot: vi.fn(), setAutoRun: vi.fn() },
};
const session = { position: { x: 0, z: 0 }, me: () => ({ dead: false }) };
const autopilot = { state: "idle", targetId: null, start };
const input = { axes: { right: 0, forward: 0 } };
const tap = wirePointer(session as never, { input } as never, parts as never, autopilot as never, vi.fn());

test.each([
  { monster: "stands", second: "wolf", dead: false, chases: 1 },
  { monster: "walks away from the pointer", second: null, dead: false, chases: 1 },
  { monster: "falls", second: null, dead: true, chases: 0 },
])("a double click on a monster that $monster meanwhile", ({ second, dead, chases }) => {
  underPointer = "wolf";
  press();
  wolf.state.dead = dead;
  underPointer = second;
  press();
  canvas.dispatchEvent(new MouseEvent("dblclick", { button: 0 }));
  expect(start).toHaveBeenCalledTimes(chases);
});

test.each([
  { who: "runs ahead", right: 0, forward: 1, chases: 1 },
  { who: "runs ahead and aside", right: 1, forward: 1, chases: 1 },
  { who: "backs away", right: 0, forward: -1, chases: 0 },
  { who: "steps aside", right: -1, forward: 0, chases: 0 },
])("quick clicks of a player who $who", ({ right, forward, chases }) => {
  underPointer = "wolf";
  input.axes = { right, forward };
  press();
  press();
  canvas.dispatchEvent(new MouseEvent("dblclick", { button: 0 }));
  expect(start).toHaveBeenCalledTimes(chases);
});

test("a tap on a monster counts, though it has left the finger because the player runs", () => {
  underPointer = "wolf";
  press("touch");
  wolfAt.x = 40;
  tap(0, 0);
  expect(start).toHaveBeenCalledWith("wolf", expect.anything());
});
