import { expect, test } from "vitest";
import { CooldownTracker } from "./cooldown-tracker";

test("the answer moves a cooldown to where the server has it, or takes it back", () => {
  const cooldowns = new CooldownTracker();
  cooldowns.start("slash", 0, 5000);
  cooldowns.start("roar", 50, 8000);
  cooldowns.confirm("slash", 0, 200);
  cooldowns.reject("roar", 50);
  expect(cooldowns.isCooling("roar", 221)).toBe(false);
  // The answer took 200 ms, so the cooldown counts from 100 ms.
  expect(cooldowns.remainingMs("slash", 200)).toBe(4900);
  expect(cooldowns.fraction("slash", 2600)).toBeCloseTo(0.5);
  expect(cooldowns.isCooling("slash", 5100)).toBe(false);
});

test("a refusal takes back only what its own request began", () => {
  const cooldowns = new CooldownTracker();
  cooldowns.start("potion", 200, 4000);
  cooldowns.start("potion", 220, 4000); // started by the server
  cooldowns.reject("potion", 200);
  expect(cooldowns.isCooling("potion", 4210)).toBe(true);
});
