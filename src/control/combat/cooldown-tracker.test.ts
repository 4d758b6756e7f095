import { expect, test } from "vitest";
import { CooldownTracker } from "./cooldown-tracker";

test("answers settle the skills in the order of sending", () => {
  const cooldowns = new CooldownTracker();
  cooldowns.start("slash", 0, 5000);
  cooldowns.start("roar", 50, 8000);
  expect(cooldowns.confirm(200)).toBe("slash");
  expect(cooldowns.reject(220)).toBe("roar");
  expect(cooldowns.isCooling("roar", 221)).toBe(false);
  // half of the 200 ms on the way
  expect(cooldowns.remainingMs("slash", 200)).toBe(4900);
  expect(cooldowns.fraction("slash", 2600)).toBeCloseTo(0.5);
  expect(cooldowns.isCooling("slash", 5100)).toBe(false);
});

test("an answer that comes too late frees nobody else's skill", () => {
  const cooldowns = new CooldownTracker();
  cooldowns.start("slash", 0, 9000);
  cooldowns.start("roar", 2000, 9000);
  expect(cooldowns.reject(3500)).toBe("roar");
  expect(cooldowns.isCooling("slash", 3500)).toBe(true);
  expect(cooldowns.reject(3600)).toBeNull();
});

test("what the server cast by itself waits for no answer", () => {
  const cooldowns = new CooldownTracker();
  cooldowns.extend("auto", 0, 4000);
  cooldowns.start("slash", 10, 4000);
  expect(cooldowns.reject(100)).toBe("slash");
  expect(cooldowns.isCooling("auto", 100)).toBe(true);
  cooldowns.start("potion", 200, 4000);
  cooldowns.extend("potion", 220, 4000);
  expect(cooldowns.reject(240)).toBe("potion");
  expect(cooldowns.isCooling("potion", 4210)).toBe(true);
});
