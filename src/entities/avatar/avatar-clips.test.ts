import { Animation } from "@babylonjs/core/Animations/animation";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Quaternion, Vector3 } from "@babylonjs/core/Maths/math.vector";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import { Scene } from "@babylonjs/core/scene";
import { beforeEach, expect, test } from "vitest";
import { Clip } from "#entities/models/clip";
import type { CharacterInstance } from "#entities/models/model-cache";
import { AvatarClips } from "./avatar-clips";

const PLAYER_CLIPS = ["Idle", "Running_A", "Death_A", "Hit_A", "1H_Melee_Attack_Chop", "2H_Melee_Attack_Spin", "Cheer"];

let scene: Scene;
let body: CharacterInstance;
let clips: AvatarClips;
let now = 0;

/** A body with hips, a leg and a spine. Every clip lasts a second and turns all three. */
function buildBody(names: readonly string[]): CharacterInstance {
  const root = new TransformNode("char", scene);
  const bones = ["pelvis", "thigh_l", "spine_01"].map((name) => {
    const bone = new TransformNode(name, scene);
    bone.rotationQuaternion = new Quaternion();
    bone.parent = root;
    return bone;
  });
  const nodes = new Map(bones.map((bone) => [bone.name, bone]));
  const anims = new Map<string, Clip>();
  for (const name of names) {
    const tracks = bones.map((bone) => {
      const animation = new Animation(name, "rotationQuaternion", 60, Animation.ANIMATIONTYPE_QUATERNION);
      animation.setKeys([
        { frame: 0, value: Quaternion.Identity() },
        { frame: 60, value: Quaternion.RotationAxis(Vector3.UpReadOnly, 1) },
      ]);
      return { bone: bone.name, animation };
    });
    anims.set(name, new Clip({ name, from: 0, to: 60, tracks }, nodes, scene));
  }
  return { root, anims, pose: { changes: 0 }, meshes: [], dispose: () => root.dispose() };
}

const playing = (): string[] => [...body.anims.values()].filter((clip) => clip.isPlaying).map((clip) => clip.name);
/** The bones that the clip moves at this moment. */
const moved = (name: string): string[] => {
  const clip = body.anims.get(name)!;
  return clip.tracks.filter(({ node }) => clip.bones?.has(node) ?? true).map(({ node }) => node.name);
};

function pass(ms: number, state: "idle" | "move" | "dead"): void {
  for (const end = now + ms; now < end; ) {
    now += 16;
    clips.request(state, now);
    scene.animate();
  }
}

beforeEach(() => {
  scene = new Scene(new NullEngine());
  scene.useConstantAnimationDeltaTime = true;
  body = buildBody(PLAYER_CLIPS);
  clips = new AvatarClips("warrior");
  clips.setModel(body);
  now = 1000;
});

test("stands at once, runs, stands again", () => {
  expect(playing()).toEqual(["Idle"]);
  pass(100, "move");
  expect(playing()).toEqual(["Running_A"]);
  pass(100, "idle");
  expect(playing()).toEqual(["Idle"]);
});

test("strikes above while the legs keep running, and runs on afterwards", () => {
  pass(100, "move");
  clips.skill("warrior_warcry", now, 1000);
  pass(100, "move");
  expect(moved("Cheer")).toEqual(["spine_01"]);
  expect(moved("Running_A")).toEqual(["pelvis", "thigh_l"]);
  pass(100, "idle");
  expect(playing()).toEqual(["Cheer"]);
  expect(moved("Cheer")).toHaveLength(3);
  pass(100, "move");
  pass(900, "move");
  expect(playing()).toEqual(["Running_A"]);
  expect(moved("Running_A")).toHaveLength(3);
});

test("a skill that was refused ends at once, and what was begun after it goes on", () => {
  clips.skill("warrior_warcry", now, 1000);
  pass(100, "idle");
  clips.endSkill(now);
  pass(50, "idle");
  expect(playing()).toEqual(["Idle"]);
  clips.hit(now);
  clips.endSkill(now);
  pass(50, "idle");
  expect(playing()).toEqual(["Hit_A"]);
});

test("more important actions are not interrupted, equal ones are", () => {
  expect(clips.skill(null, now, 1000)).toBe(true);
  expect(clips.attack(now, 700)).toBe(false);
  expect(clips.hit(now)).toBe(false);
  expect(clips.skill("warrior_warcry", now, 1000)).toBe(true);
  expect(playing()).toEqual(["Cheer"]);
  pass(1100, "idle");
  expect(playing()).toEqual(["Idle"]);
  expect(clips.hit(now)).toBe(true);
});

test.each([
  { rule: "a quick attacker speeds his clip up", intervalMs: 500, ms: 500 },
  { rule: "a slow one does not slow it down", intervalMs: 2000, ms: 1000 / 0.8625 },
])("$rule", ({ intervalMs, ms }) => {
  // This body has a clip only for the third swing.
  clips.attack(now, intervalMs);
  clips.attack(now, intervalMs);
  expect(clips.attack(now, intervalMs)).toBe(true);
  expect(clips.actionMs(now)).toBeCloseTo(ms);
});

test("a looping emote lasts until somebody moves, also in new clothes", () => {
  expect(clips.emote(["Emote_Dance", "Cheer"], true, now)).toBe("Cheer");
  pass(3000, "idle");
  body = buildBody(PLAYER_CLIPS);
  clips.setModel(body);
  pass(3000, "idle");
  expect(playing()).toEqual(["Cheer"]);
  pass(50, "move");
  expect(playing()).toEqual(["Running_A"]);
});

test("a player who dies falls once and stays down; nothing moves him any more", () => {
  pass(50, "move");
  clips.skill(null, now, 1000);
  pass(500, "dead");
  expect(playing()).toEqual(["Death_A"]);
  pass(1000, "dead");
  expect(playing()).toEqual([]);
  const spine = body.root.getChildTransformNodes(false)[2]!;
  expect(spine.rotationQuaternion!.toEulerAngles().y).toBeCloseTo(1, 1);
  expect(clips.skill(null, now, 1000)).toBe(false);
  pass(100, "idle");
  expect(playing()).toEqual(["Idle"]);
});

test("whoever was dead before he came into view lies there", () => {
  clips.request("dead", now);
  const spine = body.root.getChildTransformNodes(false)[2]!;
  expect(spine.rotationQuaternion!.toEulerAngles().y).toBeCloseTo(1);
});

test("a new body goes on with the attack", () => {
  clips.skill("warrior_warcry", now, 1000);
  pass(200, "idle");
  body = buildBody(PLAYER_CLIPS);
  clips.setModel(body);
  expect(playing()).toEqual(["Cheer"]);
  pass(1000, "idle");
  expect(playing()).toEqual(["Idle"]);
});

test("far monsters stand in their pose at once, then move in steps and keep their time", () => {
  clips = new AvatarClips("monster");
  body = buildBody(PLAYER_CLIPS);
  clips.setModel(body);
  const spine = body.root.getChildTransformNodes(false)[2]!;
  let changes = 0;
  let last = spine.rotationQuaternion!.y;
  for (let frame = 0; frame < 40; frame++) {
    now += 16;
    clips.request("idle", now);
    clips.setAnimLod(4);
    scene.animate();
    const { y } = spine.rotationQuaternion!;
    if (y !== last) changes++;
    last = y;
    if (frame === 0) expect(changes).toBe(1);
  }
  expect([10, 11]).toContain(changes);
  expect(spine.rotationQuaternion!.toEulerAngles().y).toBeGreaterThan(0.5);
  clips.setAnimLod(1);
  expect(playing()).toEqual(["Idle"]);
});

test("a held pose stays whatever is asked for, until it is let go", () => {
  expect(clips.hold("Cheer", 0.5)).toBe(true);
  const spine = body.root.getChildTransformNodes(false)[2]!;
  pass(500, "move");
  expect(clips.attack(now, 0)).toBe(false);
  expect(spine.rotationQuaternion!.toEulerAngles().y).toBeCloseTo(0.5);
  clips.hold(null);
  pass(100, "move");
  expect(clips.clipAt(now)).toBe("Running_A");
});
