import { DYES, dye, hide, type Paint } from "../../kit/paint/dyes";
import { noise } from "../../kit/paint/solid-noise";
import { along } from "../../kit/rig/weights";
import { ball, cut, egg, limb, rope } from "../../kit/sculpt/shapes";
import { smoothstep, type Vec3 } from "../../kit/vector";
import { ramp } from "../flesh";
import type { BodyPlan } from "../quadruped";
import { chick, owl } from "./birds";
import { dragonet } from "./dragonet";
import { frolic } from "./pet-clips";
import { critter, EYE, ear, fur, type Pet, SMALL, small, walk } from "./pet-kit";

// ---- fox

const foxPlan = small([
  [0, 0.29, -0.22],
  [0, 0.3, -0.33],
  [0, 0.33, -0.44],
  [0, 0.4, -0.54],
]);
function foxCoat(): Paint {
  const red = fur("#6a230c", "#d4692a", "#ffb26a");
  const white = ramp(red, fur("#a88a6c", "#f2e2c8", "#fffaf0"));
  const dark = ramp(red, fur("#1e100e", "#43241c", "#7c4c38"));
  return {
    ...red,
    over: (x, y, z) => {
      const rag = 0.014 * noise(x * 50, y * 50, z * 50);
      if (z < -0.2) return white(smoothstep(-0.43, -0.47, z + rag));
      const foot = smoothstep(0.15, 0.1, y + rag);
      if (foot > 0) return dark(foot);
      const tip = smoothstep(0.62, 0.65, y);
      if (tip > 0) return dark(tip);
      const cheek = z > 0.2 ? smoothstep(0.455, 0.435, y + rag - Math.abs(x) * 0.28) : 0;
      const breast =
        z > 0.1 ? smoothstep(0.13, 0.17, z + rag) * smoothstep(0.4, 0.38, y) * smoothstep(0.085, 0.06, Math.abs(x)) : 0;
      return white(Math.max(cheek, breast));
    },
  };
}
const fox: Pet = {
  plan: foxPlan,
  clips: frolic({ leg: 0.25, walk, tail: [4, 12], tailBones: 3 }),
  make: () =>
    critter({
      name: "fox",
      plan: foxPlan,
      girth: { ...SMALL, tail: [0.05, 0.045, 0.08, 0.088, 0.012] },
      height: 0.68,
      coat: foxCoat(),
      iris: dye("#6a3208", "#e09a30", "#ffe08a"),
      nose: [0, 0.438, 0.412],
      noseDye: EYE,
      shape: (clay, both) => {
        clay.add(limb([0, 0.44, 0.29], [0, 0.425, 0.395], 0.052, 0.022), clay.head, 0.035);
        both((s) => {
          clay.add(ear(s, [0.07, 0.535, 0.2], [0.105, 0.68, 0.185], 0.048), clay.head, 0.015);
          clay.add(
            rope(
              [
                [0.08 * s, 0.43, 0.24],
                [0.14 * s, 0.415, 0.225],
                [0.178 * s, 0.425, 0.19],
              ],
              [0.045, 0.03, 0.005],
            ),
            clay.head,
            0.018,
          );
        });
      },
    }),
};

// ---- cat

const catPlan = small([
  [0, 0.3, -0.21],
  [0, 0.36, -0.3],
  [0, 0.46, -0.34],
  [0, 0.57, -0.31],
  [0, 0.63, -0.24],
]);
function catCoat(): Paint {
  const white = fur("#a08468", "#efe0c6", "#fffaee");
  const ginger = ramp(white, fur("#8a4416", "#dc8c3c", "#ffc680"));
  const black = ramp(white, fur("#1e1412", "#43302a", "#7c6050"));
  return {
    ...white,
    over: (x, y, z) => {
      const patch = noise(x * 7 + 2.2, y * 7 + 0.4, z * 7 + 1.1);
      const edge = 0.1 * noise(x * 40, y * 40, z * 40);
      if (z < -0.23) return black(0.9 * smoothstep(0, 0.3, Math.sin(z * 30 + y * 60)));
      if (z > 0.24 && Math.abs(x) < 0.055 - (y - 0.44) * 0.55) return null;
      if (y > 0.45 && z > 0.08)
        return x > 0
          ? ginger(smoothstep(0.46, 0.49, y + edge * 0.2))
          : black(smoothstep(0.49, 0.52, y + edge * 0.2) * 0.9);
      if (y < 0.16) return null;
      return patch + edge > 0.12 ? ginger(1) : patch + edge < -0.3 ? black(0.9) : null;
    },
  };
}
const cat: Pet = {
  plan: catPlan,
  clips: frolic({ leg: 0.25, walk, tail: [0, 8], tailBones: 4 }),
  make: () =>
    critter({
      name: "cat",
      plan: catPlan,
      girth: { ...SMALL, waist: [0.088, 0.088], tail: [0.045, 0.03, 0.029, 0.029, 0.029, 0.024] },
      height: 0.655,
      coat: catCoat(),
      iris: dye("#0c4a40", "#35b48c", "#b0f0c0"),
      nose: [0, 0.448, 0.345],
      noseDye: dye("#7c3430", "#d88078", "#ffc0b0"),
      shape: (clay, both) => {
        both((s) => {
          clay.add(egg([0.026 * s, 0.43, 0.315], [0.034, 0.026, 0.028]), clay.head, 0.014);
          clay.add(ear(s, [0.072, 0.54, 0.21], [0.1, 0.65, 0.205], 0.042), clay.head, 0.012);
          clay.add(limb([0.09 * s, 0.44, 0.24], [0.145 * s, 0.425, 0.225], 0.035, 0.006), clay.head, 0.02);
        });
      },
      extras: (put) => {
        // A collar with a bead against the evil eye.
        put(
          rope(
            [0, 1, 2, 3, 4, 5, 6, 7, 8].map(
              (i): Vec3 => [
                0.092 * Math.sin((i * Math.PI) / 4),
                0.355 + 0.02 * -Math.cos((i * Math.PI) / 4),
                0.165 + 0.092 * Math.cos((i * Math.PI) / 4),
              ],
            ),
            Array(9).fill(0.011),
          ),
          hide(DYES.madder),
          "neck_1",
        );
        put(
          ball([0, 0.318, 0.272], 0.021),
          hide(DYES.cobalt, {
            rough: 0.15,
            brush: 0.3,
            over: (x, y, z) =>
              Math.hypot(x, y - 0.318) < 0.006 && z > 0.27
                ? hide(EYE, { brush: 0 })
                : Math.hypot(x, y - 0.318) < 0.012 && z > 0.27
                  ? hide(DYES.bone, { brush: 0 })
                  : null,
          }),
          "neck_1",
        );
      },
    }),
};

// ---- rabbit

const rabbitPlan: BodyPlan = {
  ...small([
    [0, 0.27, -0.23],
    [0, 0.29, -0.27],
  ]),
  more: ([1, -1] as const).flatMap((s) => [
    { name: s > 0 ? "ear_l" : "ear_r", parent: "head", joint: [0.045 * s, 0.55, 0.19] as Vec3 },
    {
      name: s > 0 ? "eartip_l" : "eartip_r",
      parent: s > 0 ? "ear_l" : "ear_r",
      joint: [0.065 * s, 0.68, 0.16] as Vec3,
    },
  ]),
};
function rabbitCoat(): Paint {
  const sand = fur("#6a4a34", "#b98f68", "#ecd0a4");
  const white = ramp(sand, fur("#a89078", "#f2e6d0", "#fffcf4"));
  const pink = ramp(sand, fur("#8a4038", "#dc948a", "#ffccbc"));
  return {
    ...sand,
    over: (x, y, z) => {
      if (y > 0.56) return Math.abs(Math.abs(x) - 0.062) < 0.018 && z > 0.165 - (y - 0.56) * 0.1 ? pink(0.8) : null;
      if (z < -0.22) return white(1);
      const rag = 0.015 * noise(x * 45, y * 45, z * 45);
      const muzzle = z > 0.28 ? smoothstep(0.055, 0.035, Math.hypot(x, y - 0.425) + rag) : 0;
      return white(
        Math.max(muzzle, smoothstep(0.22, 0.17, y + rag), z > 0.12 ? smoothstep(0.39, 0.34, y + rag) * 0.8 : 0),
      );
    },
  };
}
const rabbit: Pet = {
  plan: rabbitPlan,
  clips: frolic({
    leg: 0.25,
    walk,
    tail: [0, 8],
    tailBones: 1,
    hops: true,
    more: (clip, t) => {
      const back = clip === "Walk" || clip === "Jump" ? -34 * Math.sin(Math.PI * t) : 4 * Math.sin(t * Math.PI * 4);
      const flick = clip === "Idle" ? 24 * Math.sin(Math.PI * smoothstep(0.52, 0.6, t)) : 0;
      return {
        ear_l: [back, 0, -6 - flick],
        ear_r: [back * 0.85, 0, 6],
        eartip_l: [back * 0.8, 0, -flick],
        eartip_r: [back * 0.8 + 12, 0, 8],
      };
    },
  }),
  make: () =>
    critter({
      name: "rabbit",
      plan: rabbitPlan,
      girth: {
        ...SMALL,
        hips: [0.125, 0.13],
        waist: [0.108, 0.108],
        tail: [0.05, 0.055, 0.055],
        hind: [0.095, 0.055, 0.034, 0.031],
      },
      height: 0.85,
      coat: rabbitCoat(),
      nose: [0, 0.452, 0.342],
      noseDye: dye("#7c3430", "#d88078", "#ffc0b0"),
      eyes: { at: [0.078, 0.48, 0.292], size: 0.031 },
      shape: (clay, both) => {
        both((s) => {
          const carry = along(
            clay.skeleton,
            ["head", s > 0 ? "ear_l" : "ear_r", s > 0 ? "eartip_l" : "eartip_r"],
            0.03,
          );
          clay.add(
            cut(
              rope(
                [
                  [0.045 * s, 0.53, 0.195],
                  [0.066 * s, 0.66, 0.17],
                  [0.072 * s, 0.78, 0.145],
                  [0.066 * s, 0.85, 0.14],
                ],
                [0.03, 0.041, 0.036, 0.008],
              ),
              egg([0.064 * s, 0.69, 0.2], [0.021, 0.11, 0.022]),
              0.006,
            ),
            carry,
            0.012,
          );
          clay.add(egg([0.024 * s, 0.43, 0.312], [0.032, 0.026, 0.028]), clay.head, 0.014);
          clay.add(egg([0.065 * s, 0.425, 0.255], [0.05, 0.045, 0.05]), clay.head, 0.02);
        });
      },
      extras: (put) => {
        for (const s of [1, -1])
          put(limb([0.0065 * s, 0.418, 0.333], [0.0065 * s, 0.398, 0.33], 0.0075), hide(DYES.bone));
      },
    }),
};

/** By species, as the client names them. */
export const PETS: Readonly<Record<string, Pet>> = {
  civciv: chick,
  tavsan: rabbit,
  tilki: fox,
  kedi: cat,
  baykus: owl,
  ejder: dragonet,
};
