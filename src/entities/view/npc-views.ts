/** Shows the NPCs. They aren't part of the room's state: `add-townsfolk.ts` places them when the map is built. */

import type { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { wrapAngle } from "#control/movement/angles";
import { Avatar } from "#entities/avatar/avatar";
import type { TintedMaterials } from "#entities/gear/tinted-materials";
import { isNpcModel, NPC_HEIGHT } from "#entities/models/model-catalogue";
import type { GroundRings } from "#entities/monsters/ground-rings";
import { GROUND_SHADE_SCALE } from "#entities/monsters/ground-shades";
import { appendEl } from "#platform/page/elements";
import { groundDistance } from "#shared/ground-distance";
import type { Rgb } from "#world/scene/rgb";
import type { EntityContext } from "./entity-context";
import type { SelfPose } from "./entity-entry";
import { EntityMap } from "./entity-map";

/** Colours of the stand-ins that are shown while a model is missing. `npc` is the smith. */
const NPC_ROLE_COLORS = {
  stable: [0.5, 0.4, 0.28],
  npc: [0.6, 0.45, 0.25],
  teleporter: [0.3, 0.55, 0.9],
  quest: [0.35, 0.6, 0.3],
  merchant: [0.85, 0.65, 0.3],
  crafter: [0.55, 0.75, 0.4],
  market: [0.55, 0.35, 0.7],
  dungeon: [0.35, 0.3, 0.3],
  storage: [0.4, 0.5, 0.75],
  scholar: [0.45, 0.7, 0.6],
} as const satisfies Record<string, Rgb>;

export type NpcRole = keyof typeof NPC_ROLE_COLORS;

export function isNpcRole(id: string): id is NpcRole {
  return Object.hasOwn(NPC_ROLE_COLORS, id);
}

/** The quest marker above an NPC: `ready` is shown as "?", the others as "!". */
export type NpcMarker = "available" | "locked" | "ready";

export interface NpcOptions {
  /** Default: `npc`. */
  id?: NpcRole;
  /** Default: "Demirci". */
  label?: string;
  /** Model key; default `npc`. */
  model?: string;
  tint?: Rgb;
  /** Scale along x, y and z. */
  scale?: readonly [number, number, number];
}

const SMITH_TINT: Rgb = [0.62, 0.5, 0.42];
const OTHER_MODEL_HEIGHT = 1.9;

interface Life {
  id: NpcRole;
  /** Facing while no player is near. */
  home: number;
  rig: { scaling: Vector3; base: Vector3 };
  phase: number;
}

export class NpcViews {
  private readonly npcLife = new EntityMap<Life>();
  private readonly markers = new Map<NpcRole, { marker: NpcMarker; element: HTMLElement }>();

  constructor(
    private readonly ctx: EntityContext,
    private readonly tints: TintedMaterials,
    private readonly rings: GroundRings,
  ) {}

  /** Replaces an earlier NPC with the same role. */
  addNpc(x: number, z: number, facing: number, options: NpcOptions = {}): void {
    const { id = "npc", label = "Demirci", model = "npc", scale } = options;
    const { scene, models, shadows, labels, npcs } = this.ctx;
    npcs.get(id)?.avatar.dispose();
    this.markers.delete(id);

    const rigged = isNpcModel(model);
    const body = { model, height: rigged ? NPC_HEIGHT : OTHER_MODEL_HEIGHT, color: NPC_ROLE_COLORS[id] };
    const avatar = new Avatar(scene, models, shadows, labels, body, "npc");
    avatar.tag.setText(label);
    const tint = options.tint ?? (id === "npc" && model === "npc" ? SMITH_TINT : null);
    if (tint) avatar.tintBody(tint, (material, color) => this.tints.tintedMat(material, color));
    if (scale) {
      avatar.root.scaling.set(...scale);
      avatar.stretch = scale[1];
    }
    if (!rigged) this.rings.setGroundShade(avatar, avatar.height * GROUND_SHADE_SCALE.person);
    avatar.place(x, z, facing);
    npcs.set(id, { id, avatar, model, placeAnew: () => this.addNpc(x, z, facing, options) });

    if (rigged && avatar.rig) {
      const { scaling } = avatar.rig;
      const phase = (1.7 * x + 0.9 * z) % 6.28;
      this.npcLife.set(id, { id, home: facing, rig: { scaling, base: scaling.clone() }, phase });
    } else this.npcLife.delete(id);
  }

  /** Call it when a model has loaded: rebuilds the NPCs that were waiting for it. */
  remake(model: string): void {
    for (const npc of [...this.ctx.npcs.list]) {
      if (npc.model !== model || npc.avatar.hasModel) continue;
      const marker = this.npcMarker(npc.id);
      npc.placeAnew();
      this.setNpcMarker(npc.id, marker);
    }
  }

  /** @frame Lets the NPCs breathe, and turn to the own player when he comes near. */
  npcIdle(now: number, dt: number, self: SelfPose | null): void {
    for (const { id, home, rig, phase } of this.npcLife.list) {
      const avatar = this.ctx.npcs.get(id)?.avatar;
      if (!avatar?.root.isEnabled(false)) continue;
      const breath = Math.sin((1.65 * now) / 1000 + phase);
      const { x, y, z } = rig.base;
      rig.scaling.set(x * (1 + 0.0035 * breath), y * (1 + 0.007 * breath), z * (1 + 0.0035 * breath));

      const distance = self ? groundDistance(self.x - avatar.x, self.z - avatar.z) : Number.POSITIVE_INFINITY;
      const near = self !== null && distance > 0.3 && distance < 5;
      const wanted = near ? Math.atan2(self.z - avatar.z, self.x - avatar.x) : home;
      const turn = wrapAngle(wanted - avatar.facing);
      if (Math.abs(turn) > 0.01) avatar.place(avatar.x, avatar.z, avatar.facing + turn * Math.min(1, 1.6 * dt));
    }
  }

  setNpcMarker(role: NpcRole, marker: NpcMarker | null): void {
    const avatar = this.ctx.npcs.get(role)?.avatar;
    const shown = this.markers.get(role);
    if (!avatar || (shown?.marker ?? null) === marker) return;
    shown?.element.remove();
    this.markers.delete(role);
    if (!marker) return;
    const element = appendEl("span", `quest-mark ${marker}`, null, marker === "ready" ? "?" : "!");
    element.dataset.marker = marker;
    avatar.label.prepend(element);
    this.markers.set(role, { marker, element });
  }

  npcMarker(role: NpcRole): NpcMarker | null {
    return this.markers.get(role)?.marker ?? null;
  }
}
