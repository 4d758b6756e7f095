import "#testing/models-from-disk"; // before whatever loads models
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Scene } from "@babylonjs/core/scene";
import { afterAll, expect, test, vi } from "vitest";
import { BodySkin } from "#entities/models/body-skin";
import { ModelCache } from "#entities/models/model-cache";
import { mulberry32 } from "#shared/random/rng";

const FILE = "assets/creatures/hound_low.glb";
/** Bytes before the JSON text of a model file; the last eight hold the text's length and kind. */
const HEAD = 20;

const folder = mkdtempSync(join(tmpdir(), "broken-"));
afterAll(() => rmSync(folder, { recursive: true }));

test("a body of whose file anything is missing or wrong moves as well as it can, or is missing itself", async () => {
  vi.stubEnv("ASSETS_DIR", folder);
  vi.spyOn(console, "warn").mockImplementation(() => {});
  mkdirSync(dirname(join(folder, FILE)), { recursive: true });
  const whole = readFileSync(join("assets", FILE));
  const end = HEAD + whole.readUInt32LE(12);
  const random = mulberry32(5);
  let shown = 0;
  for (let run = 0; run < 400; run++) {
    const model = JSON.parse(whole.toString("utf8", HEAD, end));
    const change = spoil(model, random);
    const text = Buffer.alloc(end - HEAD + 100, " "); // a number may have grown
    text.write(JSON.stringify(model));
    const head = Buffer.from(whole.subarray(0, HEAD));
    head.writeUInt32LE(whole.length + 100, 8);
    head.writeUInt32LE(text.length, 12);
    writeFileSync(join(folder, FILE), Buffer.concat([head, text, whole.subarray(end)]));

    const scene = new Scene(new NullEngine());
    const models = new ModelCache(scene);
    models.lowDetail = true;
    await models.ensureCharacter("cHound");
    const move = () => {
      const body = models.character("cHound", 1);
      if (!body) return;
      const skin = new BodySkin(body.root, body.meshes, body.anims.values());
      skin.hold([]);
      for (const clip of body.anims.values()) {
        clip.hold(0.5);
        skin.update(true, true, true);
      }
      shown++;
    };
    expect(move, change).not.toThrow();
    scene.getEngine().dispose();
  }
  expect(shown).toBeGreaterThan(100);
});

/** Takes something out of a model's text, or makes a number 0 or larger. Tells what. */
function spoil(model: Record<string, unknown>, random: () => number): string {
  const kinds = Object.keys(model); // chosen first, because there are far more accessors than scenes
  const kind = kinds[Math.floor(random() * kinds.length)]!;
  const spots: [Record<string, unknown>, string, string][] = [[model, kind, `/${kind}`]];
  const gather = (part: Record<string, unknown>, path: string) => {
    for (const [key, value] of Object.entries(part)) {
      spots.push([part, key, `${path}/${key}`]);
      if (typeof value === "object" && value) gather(value as Record<string, unknown>, `${path}/${key}`);
    }
  };
  gather(model[kind] as Record<string, unknown>, `/${kind}`);
  const [part, key, path] = spots[Math.floor(random() * spots.length)]!;
  const value = part[key];
  if (typeof value === "number" && random() < 0.7) part[key] = random() < 0.5 ? 0 : value + 1;
  else if (Array.isArray(part)) part.splice(Number(key), 1);
  else delete part[key];
  return `${path}: ${JSON.stringify(value)?.slice(0, 50)} became ${JSON.stringify(part[key])?.slice(0, 50)}`;
}
