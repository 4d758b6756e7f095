/**
 * What a player suffers from, shown on the body: bubbles of poison, flames, drops, a ring that slows, a seal, stars.
 */
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import { CreateCylinder } from "@babylonjs/core/Meshes/Builders/cylinderBuilder";
import { CreatePolyhedron } from "@babylonjs/core/Meshes/Builders/polyhedronBuilder";
import { CreateSphere } from "@babylonjs/core/Meshes/Builders/sphereBuilder";
import { CreateTorus } from "@babylonjs/core/Meshes/Builders/torusBuilder";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Scene } from "@babylonjs/core/scene";
import { parseStatuses } from "#shared/character/statuses";
import type { PlayerState } from "#shared/protocol/room-state";
import type { StatusKind } from "#shared/protocol/words";
import { groundHeight } from "#world/ground/ground-height";
import type { Rgb } from "#world/scene/rgb";
import { asEffect, type BossMaterials, type BossPaint } from "./boss-materials";
import { StateMarks } from "./state-marks";

const STATUS_MARK_COLORS: Readonly<Record<StatusKind, Rgb>> = {
  poison: [0.35, 0.95, 0.2],
  burn: [1, 0.5, 0.1],
  bleed: [0.85, 0.05, 0.08],
  slow: [0.5, 0.85, 1],
  silence: [0.7, 0.4, 1],
};
const STATUS_MARK_PARTS: Readonly<Record<StatusKind, number>> = { poison: 6, burn: 6, bleed: 4, slow: 5, silence: 2 };

interface StatusLook {
  alpha: number;
  build(part: number, scene: Scene): Mesh;
  /** `a`: the part's share of a full turn, radians. `now`: page ms. */
  move(part: Mesh, index: number, a: number, now: number): void;
}

const pointed = (diameterBottom: number, height: number, tessellation: number) => ({
  diameterTop: 0,
  diameterBottom,
  height,
  tessellation,
});

const STATUS_LOOKS: Readonly<Record<StatusKind, StatusLook>> = {
  poison: {
    alpha: 0.95,
    build: (_part, scene) => CreateSphere("poisonBubble", { diameter: 0.16, segments: 6 }, scene),
    move(part, index, a, now) {
      const rise = (now / 1400 + index / 6) % 1;
      const turn = a + now / 900;
      const swell = Math.sin(Math.PI * rise);
      part.position.set(0.42 * Math.cos(turn), 0.3 + 1.9 * rise, 0.42 * Math.sin(turn));
      part.scaling.setAll(0.6 + 0.8 * swell);
      part.visibility = swell;
    },
  },
  burn: {
    alpha: 0.95,
    build: (_part, scene) => CreateCylinder("burnFlame", pointed(0.22, 0.5, 5), scene),
    move(part, index, a, now) {
      const rise = (now / 650 + index / 6) % 1;
      const width = 1 - 0.5 * rise;
      part.position.set(0.36 * Math.cos(a), 0.25 + 1.5 * rise, 0.36 * Math.sin(a));
      part.scaling.set(width, 0.7 + 0.9 * Math.abs(Math.sin(now / 90 + index)), width);
      part.visibility = 1 - rise;
    },
  },
  bleed: {
    alpha: 0.95,
    build: (_part, scene) =>
      CreateSphere("bleedDrop", { diameterX: 0.09, diameterY: 0.2, diameterZ: 0.09, segments: 6 }, scene),
    move(part, index, a, now) {
      const fall = (now / 1000 + 0.37 * index) % 1;
      part.position.set(0.3 * Math.cos(a), 1.35 - 1.3 * fall, 0.3 * Math.sin(a));
      part.visibility = fall < 0.85 ? 1 : (1 - fall) / 0.15;
    },
  },
  slow: {
    alpha: 0.75,
    build: (part, scene) =>
      part === 0
        ? CreateTorus("slowRing", { diameter: 1.5, thickness: 0.07, tessellation: 24 }, scene)
        : CreateCylinder("slowShard", pointed(0.16, 0.55, 4), scene),
    move(part, index, _a, now) {
      if (index === 0) {
        part.position.y = 0.1;
        part.rotation.y = now / 1200;
        part.visibility = 0.6 + 0.3 * Math.sin(now / 220);
        return;
      }
      const turn = (2 * Math.PI * (index - 1)) / 4 + now / 2400;
      part.position.set(0.7 * Math.cos(turn), 0.3, 0.7 * Math.sin(turn));
      part.visibility = 0.85;
    },
  },
  silence: {
    alpha: 0.95,
    build: (part, scene) =>
      part === 0
        ? CreateTorus("silenceRing", { diameter: 0.5, thickness: 0.05, tessellation: 20 }, scene)
        : CreateBox("silenceBar", { width: 0.52, height: 0.06, depth: 0.06 }, scene),
    move(part, index, _a, now) {
      part.position.y = 0.8 + 0.05 * Math.sin(now / 200);
      part.visibility = 0.8 + 0.2 * Math.sin(now / 150);
      if (index === 0) part.rotation.x = Math.PI / 2;
      else {
        part.rotation.z = Math.PI / 4;
        part.rotation.y = now / 500;
      }
    },
  },
};

interface StatusMark {
  kind: StatusKind;
  root: TransformNode;
  parts: Mesh[];
}

interface Suffering {
  /** The status text that the marks stand for. */
  text: string;
  marks: StatusMark[];
}

export function statusMarks(materials: BossMaterials): StateMarks<PlayerState, Suffering> {
  return new StateMarks<PlayerState, Suffering>({
    wanted: ({ status, dead }) => Boolean(status) && !dead,
    build: () => ({ text: "", marks: [] }),
    place(suffering, { x, z, height }, now, { status }) {
      if (status !== suffering.text) follow(suffering, status, materials);
      if (suffering.marks.length === 0) return;
      const y = groundHeight(x, z);
      for (const { kind, root, parts } of suffering.marks) {
        root.position.set(x, kind === "silence" ? y + height : y, z); // that one hangs above the head
        for (let n = 0; n < parts.length; n++) {
          STATUS_LOOKS[kind].move(parts[n]!, n, (2 * Math.PI * n) / parts.length, now);
        }
      }
    },
    remove({ marks }) {
      for (const { root } of marks) root.dispose();
    },
  });
}

/** Adds and removes marks as the kinds of ailments change; more of the same poison changes nothing. */
function follow(suffering: Suffering, status: string, materials: BossMaterials): void {
  const kinds = Object.keys(parseStatuses(status)) as StatusKind[];
  for (const { kind, root } of suffering.marks) if (!kinds.includes(kind)) root.dispose();
  suffering.marks = kinds.map(
    (kind) => suffering.marks.find((mark) => mark.kind === kind) ?? buildMark(kind, materials),
  );
  suffering.text = status;
}

function buildMark(kind: StatusKind, materials: BossMaterials): StatusMark {
  const { alpha, build } = STATUS_LOOKS[kind];
  const color = STATUS_MARK_COLORS[kind];
  const material = materials.get(`status_${kind}`, { color, alpha, blend: "add", layer: 7 });
  const root = new TransformNode(`status_${kind}`, materials.scene);
  return {
    kind,
    root,
    parts: Array.from({ length: STATUS_MARK_PARTS[kind] }, (_, part) => {
      const mesh = asEffect(build(part, materials.scene), material);
      mesh.parent = root;
      return mesh;
    }),
  };
}

const STARS = 4;
const STAR: BossPaint = { color: [1, 0.86, 0.2], alpha: 1, blend: "add", layer: 7 };

/** Circle over the head of who is stunned. */
export function stunStars(materials: BossMaterials): StateMarks<PlayerState, TransformNode> {
  return new StateMarks<PlayerState, TransformNode>({
    wanted: ({ stunned, dead }) => stunned && !dead,
    build() {
      const ring = new TransformNode("stunStars", materials.scene);
      for (let n = 0; n < STARS; n++) {
        const star = CreatePolyhedron("stunStar", { type: 1, size: 0.09 }, materials.scene);
        asEffect(star, materials.get("stun_star", STAR)).parent = ring;
        const turn = (2 * Math.PI * n) / STARS;
        star.position.set(0.42 * Math.cos(turn), 0, 0.42 * Math.sin(turn));
      }
      return ring;
    },
    place(ring, { x, z, height }, now) {
      ring.position.set(x, groundHeight(x, z) + height + 0.65 + 0.06 * Math.sin(now / 160), z);
      ring.rotation.y = now / 260;
    },
    remove: (ring) => ring.dispose(),
  });
}
