import { Color3 } from "@babylonjs/core/Maths/math.color";
import { expect, test } from "vitest";
import { DEFAULT_GRIP, ZERO_GRIP } from "#entities/gear/weapon-grips";
import { armorLook, lookChange, softenTint } from "./body-looks";
import { parseGearName } from "./gear-styles";
import { armorPlusGlow, weaponPlusGlow } from "./plus-glow";
import { shieldLook } from "./shield-looks";
import { weaponLook } from "./weapon-looks";

test.each([
  {
    rule: "a look of the class's own",
    look: weaponLook("look_alev", "mage"),
    has: { file: "mage-staffs/eldergrove_ember.glb", scale: 3.3, tint: [1.9, 0.62, 0.18], grip: DEFAULT_GRIP },
  },
  {
    rule: "the same look for another class",
    look: weaponLook("look_alev", "warrior"),
    has: { file: "trevo-fantasy-weapons/crystal_greatsword.glb", scale: 2.35 },
  },
  {
    rule: "a rare one keeps its grip and turns white for lack of a tint",
    look: weaponLook("sword_l30_v", "warrior"),
    has: { grip: ZERO_GRIP, tint: [1, 1, 1], glow: [0.14, 0.01, 0.11] },
  },
  {
    rule: "a mythic one",
    look: weaponLook("sword_l90_m", "warrior"),
    has: {
      scale: 2.55,
      tint: [1.55, 0.72, 0.3],
      aura: [
        [1, 0.85, 0.3],
        [1, 0.25, 0.15],
      ],
    },
  },
  {
    rule: "a rare shield",
    look: shieldLook("shield_l50_n"),
    has: { scale: 1.02, tint: [0.8, 1, 1.35], glow: [0, 0.09, 0.08] },
  },
])("$rule", ({ look, has }) => {
  expect(look).toMatchObject(has);
});

test("names without a look", () => {
  expect(weaponLook("sword_l80_m", "warrior")).toBeNull();
  expect(weaponLook("look_halka", "mage")).toBeNull();
  expect(shieldLook("helmet_l50")).toBeNull();
  for (const name of ["helmet_l25", "helmet_l10_m", "helmet_l010", "constructor"])
    expect(parseGearName(name)).toBeNull();
  expect(armorLook("constructor", "assassin")).toEqual({ body: "maLvl1", tint: null });
});

test("bodies", () => {
  expect(armorLook("armor_l70", "warrior")).toEqual({ body: "mwLvl80", tint: null });
  expect(armorLook("cloak_l40_n", "assassin")).toEqual({
    body: "maLvl30",
    tint: softenTint([1.15, 0.95, 0.62], 0.8),
    glow: [0, 0.035, 0.03],
  });
  expect(armorLook("costume_gece", "mage").body).toBe("mgLvl23");
});

test("only another body has to be swapped", () => {
  const plain = armorLook("armor_l30", "warrior");
  expect(lookChange(plain, armorLook("armor_l40", "warrior"))).toBe("tint");
  expect(lookChange(plain, armorLook("armor_l50", "warrior"))).toBe("swap");
  expect(lookChange(armorLook("armor_l30_n", "warrior"), { ...armorLook("armor_l30_n", "warrior") })).toBe("none");
});

test.each([
  { glow: weaponPlusGlow(7, 3, new Color3()), rgb: [0.6192, 0.43, 0.129] },
  { glow: weaponPlusGlow(8, 3, new Color3()), rgb: [0.72, 0.5, 0.15] },
  { glow: armorPlusGlow(5, 3, new Color3()), rgb: [0.252, 0.18, 0.06] },
  { glow: weaponPlusGlow(9, 1 / 1.8, new Color3()), rgb: [1.1, 0.946, 0.462] },
  { glow: armorPlusGlow(9, 1 / 1.8, new Color3()), rgb: [0.85, 0.731, 0.357] },
  { glow: weaponPlusGlow(3, 3, new Color3(1, 1, 1)), rgb: [0, 0, 0] },
])("upgrade glow $rgb", ({ glow, rgb }) => {
  expect(glow.asArray().map((channel) => Number(channel.toFixed(4)))).toEqual(rgb);
});
