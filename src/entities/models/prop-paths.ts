/** Converts the key of a static model (tree, rock, building, furniture) into its file path below "/assets/". */

const PROP_PREFIXES: Readonly<Record<string, string>> = {
  on: "ostravine-nature/",
  os: "ostravine-simple-nature/",
  ov: "ostravine-medieval-village/",
  hx: "torvex-medieval-hexagon/decoration/nature/",
  hl: "highlands/",
};

const HALLOWEEN_PROPS = /^(tree_pine_|tree_dead_|grave|crypt|coffin|skull|bone_|ribcage|shrine|pillar|lantern_|arch)/;

export function resolvePropPath(key: string, low: boolean): string {
  const [, prefix = "", name = ""] = /^([a-z]+)\/(.*)$/s.exec(key) ?? [];
  const detail = low && !name.endsWith("_low") ? "_low" : "";
  if (prefix === "env") return `envpack/env_${name}${detail}.glb`;
  if (prefix === "ph" && name.startsWith("env_")) return `envpack/${name}${name.endsWith("_bb") ? "" : detail}.glb`;
  if (prefix === "ph") return `polyhaven/${name}${detail}.glb`;
  if (prefix === "fp") return `fantasy-props/${name}${detail}.glb`;
  if (Object.hasOwn(PROP_PREFIXES, prefix))
    return `${PROP_PREFIXES[prefix]}${name}.${prefix === "hx" ? "gltf" : "glb"}`;
  if (/^[A-Z]/.test(key)) return `ostravine-environment/${key}.glb`;
  if (HALLOWEEN_PROPS.test(key)) return `torvex-halloween-bits/${key}.gltf`;
  return `torvex-medieval/${key}.gltf`;
}
