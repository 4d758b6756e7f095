import { expect, test } from "vitest";
import { ColliderGrid } from "#shared/collision/collider-grid";
import { moveDirection, predictSelfMove } from "./self-movement";
import { WalkedPath } from "./walked-path";

const at = (x: number, z: number) => ({ x, z });

test.each([
  { keys: "forward", right: 0, forward: 1, x: 0, z: 1 },
  { keys: "right", right: 1, forward: 0, x: 1, z: 0 },
  { keys: "back and left", right: -1, forward: -1, x: -Math.SQRT1_2, z: -Math.SQRT1_2 },
  { keys: "none", right: 0, forward: 0, x: 0, z: 0 },
])("$keys, seen from the south", ({ right, forward, x, z }) => {
  const direction = moveDirection(-Math.PI / 2, right, forward, at(9, 9));
  expect(direction.x).toBeCloseTo(x);
  expect(direction.z).toBeCloseTo(z);
});

const someone = (grid = new ColliderGrid([], 50)) => ({ position: at(0, 0), path: new WalkedPath(), grid });

test.each([
  { what: "standing closes the gap fast", step: at(0, 0), server: at(1, 0), x: 0.8, z: 0 },
  { what: "walking closes it gently", step: at(0, 0.5), server: at(1, 0), x: 0.25, z: 0.5 },
  { what: "a long way off is a jump", step: at(0, 0.5), server: at(0, 3.1), x: 0, z: 3.1 },
])("$what", ({ step, server, x, z }) => {
  const place = someone();
  predictSelfMove(place, step, server, 100, 0.1);
  expect(place.position.x).toBeCloseTo(x);
  expect(place.position.z).toBeCloseTo(z);
});

test("nobody walks through a rock or off the map", () => {
  const rock = { kind: "circle", x: 2, z: 0, r: 1 } as const;
  const place = someone(new ColliderGrid([rock], 10));
  const { position } = place;
  position.z = 0.05;
  for (let now = 16; now < 3200; now += 16) {
    predictSelfMove(place, at(0.1, 0), { ...position }, now, 0.016);
    expect(Math.hypot(position.x - rock.x, position.z - rock.z)).toBeGreaterThan(1.39);
  }
  expect(position.x).toBeGreaterThan(3);
  expect(position.x).toBeLessThanOrEqual(10);
});
