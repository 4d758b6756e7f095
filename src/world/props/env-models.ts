/** Great rocks, ruins and old trees that the layout strews over open land, with the looks that exist of each. */
import { envModelRadius } from "#shared/collision/model-shapes";
import { madeEntry, type PropEntry } from "./prop-entries";

type EnvLook = "snow" | "charred";

const ENV_MODELS: Readonly<Record<string, readonly EnvLook[]>> = {
  arch: [],
  crag_a: ["snow"],
  crag_b: ["charred"],
  crag_c: [],
  spire_a: ["snow"],
  spire_b: ["charred"],
  carved_col: [],
  pillar: [],
  rock_tall: [],
  layered_a: ["snow"],
  layered_b: [],
  layered_c: [],
  pillar_rock: [],
  redrock_s: [],
  lichen: ["snow"],
  rubble: [],
  redrock: ["charred"],
  helmet: [],
  dead_a: ["charred"],
  dead_b: [],
  dead_c: ["charred"],
  dead_d: [],
  deadfall: [],
  leafy_a: [],
  leafy_b: [],
};

const LOOKS: Readonly<Record<string, EnvLook>> = { buz: "snow", ates: "charred" };

export function envPropEntries(biome: string): [key: string, entry: PropEntry][] {
  const look = LOOKS[biome];
  return Object.entries(ENV_MODELS).map(([name, looks]) => {
    const model = envModelKey(name, look && looks.includes(look) ? look : null);
    const seat = 0.75 * envModelRadius(`env/${name}`, 1);
    return [
      `env/${name}`,
      madeEntry(
        ({ p, place }) => place(model, p.x, p.z, p.height, p.yaw, { y: -0.03 * p.height, seatR: seat * p.height }),
        [model],
      ),
    ];
  });
}

function envModelKey(name: string, look: EnvLook | null): string {
  return `ph/env_${name}${look ? `_${look}` : ""}`;
}
