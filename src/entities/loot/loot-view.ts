/** Shows the drops on the ground: they fall, glow according to their value, and fly to the player who picks them up. */
import type { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import type { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Scene } from "@babylonjs/core/scene";
import type { ModelCache } from "#entities/models/model-cache";
import type { WorldPoint } from "#fx/locate";
import type { EffectQuality } from "#platform/settings/settings-store";
import { hexToRgb } from "#shared/items/item-colors";
import type { ItemDef } from "#shared/protocol/items";
import type { ClassId, RareTier, Rarity } from "#shared/protocol/words";
import { smoothstep } from "#shared/random/noise";
import type { Rng } from "#shared/random/rng";
import type { Rgb } from "#world/scene/rgb";
import { goldPileLayout, lootRandom } from "./gold-pile";
import { LootBursts } from "./loot-bursts";
import { dropHeight, LANDING_SECONDS, type PickupFlight, pickupFlight } from "./loot-curves";
import { type LootFx, lootFx, lootShape } from "./loot-looks";
import { LootMaterials } from "./loot-materials";
import { LootMeshes } from "./loot-meshes";
import { LootObjects } from "./loot-objects";

export interface LootSpec {
  /** Also the random seed of its look. */
  id: string;
  itemId: string;
  rarity: Rarity | "";
  gold: number;
  isChest: boolean;
  special: boolean;
  /** Null for chests and gold. */
  rareTier: RareTier | null;
  /** Colour of its label, "#rrggbb". */
  hex: string;
  item: ItemDef | undefined;
}

export interface LootVisual {
  readonly root: TransformNode;
}

interface LootGlint {
  mesh: AbstractMesh;
  /** Seconds between two flashes. */
  period: number;
  offset: number;
  size: number;
}

interface LyingLoot extends LootVisual {
  readonly body: TransformNode;
  readonly fx: LootFx;
  readonly color: Rgb;
  readonly phase: number;
  beam: AbstractMesh | null;
  ring: AbstractMesh | null;
  glints: LootGlint[];
  coins: { mesh: AbstractMesh; x: number; z: number }[];
  /** Seconds since it began to fall. */
  age: number;
  bouncing: boolean;
  /** The sparks of its landing are still to come. */
  sparkleDue: boolean;
  gone: boolean;
}

interface LootFlight {
  loot: LyingLoot;
  seconds: number;
  from: Vector3;
  target: (out: WorldPoint) => boolean;
  color: Rgb;
  sparks: number;
}

/** Age in seconds of drops that were there before the player came: they don't fall. */
const LONG_AGO = 10;
const SETTLED_SECONDS = LANDING_SECONDS + 0.5;
const GOLD_LIGHT: Rgb = [1, 0.82, 0.35];
const GOLD_GLINTS = { few: 1, heap: 2, hoard: 3 };
const GLINT_PERIOD = { min: 2.2, span: 2.4 };
/** A glint is visible for this share of its period. */
const GLINT_SHARE = 0.12;

export class LootView {
  private readonly materials: LootMaterials;
  private readonly meshes: LootMeshes;
  private readonly objects: LootObjects;
  private readonly bursts: LootBursts;
  private readonly lying = new Set<LyingLoot>();
  private readonly flights: LootFlight[] = [];
  private readonly flight: PickupFlight = { share: 0, lift: 0, scale: 1, done: false };
  private readonly goal: WorldPoint = { x: 0, y: 0, z: 0 };

  constructor(
    private readonly scene: Scene,
    models: ModelCache,
    private readonly shadows: ShadowGenerator | null,
  ) {
    this.materials = new LootMaterials(scene, models);
    this.meshes = new LootMeshes(scene, this.materials);
    this.objects = new LootObjects(scene, models, this.meshes, this.materials, shadows);
    this.bursts = new LootBursts(scene, this.materials.starTex);
  }

  /** Number of drops on the ground. */
  get count(): number {
    return this.lying.size;
  }

  /** See `LootObjects.handScale`. */
  set handScale(of: (cls: ClassId) => number | null) {
    this.objects.handScale = of;
  }

  setQuality(quality: EffectQuality): void {
    const low = quality === "low";
    if (this.objects.low === low) return;
    this.objects.low = low;
    for (const { beam, glints } of this.lying) {
      beam?.setEnabled(!low);
      for (const { mesh } of glints) mesh.setEnabled(!low);
    }
  }

  /** The caller has to position the root. `fresh`: the drop falls. */
  build(spec: LootSpec, fresh: boolean): LootVisual {
    const random = lootRandom(spec.id);
    const root = new TransformNode(`drop_${spec.id}`, this.scene);
    const body = new TransformNode(`lootBody_${spec.id}`, this.scene);
    body.parent = root;
    const fx = lootFx(spec);
    const loot: LyingLoot = {
      root,
      body,
      fx,
      color: hexToRgb(spec.hex),
      phase: 2 * Math.PI * random(),
      beam: null,
      ring: null,
      glints: [],
      coins: [],
      age: fresh ? 0 : LONG_AGO,
      bouncing: fresh,
      sparkleDue: fresh && fx.sparkle > 0,
      gone: false,
    };
    body.rotation.y = 2 * Math.PI * random();
    if (fresh) body.position.y = dropHeight(0);

    if (spec.gold > 0) this.buildGold(loot, spec, random);
    else {
      const shape = spec.isChest ? ({ kind: "chest" } as const) : lootShape(spec.itemId, spec.item);
      const cls = spec.item?.cls === "assassin" ? "assassin" : "warrior";
      this.objects.build(shape, cls, body, random, () => !loot.gone);
    }
    this.light(loot, spec.isChest, random);
    this.lying.add(loot);
    return loot;
  }

  /** @frame */
  update(now: number, dt: number): void {
    const seconds = now / 1000;
    for (const loot of this.lying) if (loot.root.isEnabled(false)) this.animate(loot, seconds, dt);
    for (let i = this.flights.length - 1; i >= 0; i--) {
      if (this.fly(this.flights[i]!, dt)) this.flights.splice(i, 1);
    }
  }

  /**
   * Lets the drop fly to the player who took it. `target`: writes the player's position, and returns false if he is
   * gone.
   */
  pickup(visual: LootVisual, target: (out: WorldPoint) => boolean, gold: boolean): void {
    const loot = visual as LyingLoot;
    if (loot.gone) return;
    loot.gone = true;
    this.lying.delete(loot);
    for (const mesh of loot.root.getChildMeshes(false)) this.shadows?.removeShadowCaster(mesh, false);
    loot.beam?.dispose();
    loot.ring?.dispose();
    for (const { mesh } of loot.glints) mesh.dispose();
    const color = gold ? GOLD_LIGHT : loot.color;
    this.flights.push({ loot, seconds: 0, from: loot.root.position.clone(), target, color, sparks: gold ? 14 : 10 });
  }

  remove(visual: LootVisual): void {
    const loot = visual as LyingLoot;
    if (loot.gone) return;
    loot.gone = true;
    this.lying.delete(loot);
    loot.root.dispose();
  }

  dispose(): void {
    for (const loot of this.lying) this.remove(loot);
    for (const { loot } of this.flights.splice(0)) loot.root.dispose();
    this.bursts.dispose();
    this.meshes.dispose();
    this.materials.dispose();
  }

  private buildGold(loot: LyingLoot, { id, gold }: LootSpec, random: Rng): void {
    const pile = goldPileLayout(gold, id, this.objects.low);
    const coins = this.objects.buildGold(pile, loot.body);
    loot.coins = coins.map((mesh) => ({ mesh, x: mesh.position.x, z: mesh.position.z }));
    for (let i = 0; i < GOLD_GLINTS[pile.tier]; i++) {
      const { x, y, z } = coins[Math.floor(random() * coins.length)]!.position;
      this.addGlint(loot, x, y + 0.005, z, pile.tier === "hoard" ? 0.2 : 0.15, random);
    }
  }

  private light(loot: LyingLoot, isChest: boolean, random: Rng): void {
    const { fx, root, color } = loot;
    if (fx.ring) {
      loot.ring = this.meshes.instance(this.meshes.ringSource(color, fx.ring.alpha), root);
      loot.ring.position.y = 0.035;
      loot.ring.scaling.setAll(fx.ring.size);
    }
    if (!fx.beam) return;
    const beam = this.meshes.instance(this.meshes.beamSource(color, fx.beam.alpha), root);
    beam.scaling.set(fx.beam.width, loot.bouncing ? 0 : fx.beam.height, 1);
    beam.billboardMode = TransformNode.BILLBOARDMODE_Y;
    beam.setEnabled(!this.objects.low);
    loot.beam = beam;
    if (!isChest) this.addGlint(loot, 0, 0.18, 0, 0.5, random);
  }

  private addGlint(loot: LyingLoot, x: number, y: number, z: number, size: number, random: Rng): void {
    const mesh = this.meshes.instance(this.meshes.glintSource(), loot.body);
    mesh.position.set(x, y, z);
    mesh.billboardMode = TransformNode.BILLBOARDMODE_ALL;
    mesh.setEnabled(false);
    loot.glints.push({ mesh, period: GLINT_PERIOD.min + GLINT_PERIOD.span * random(), offset: random(), size });
  }

  private animate(loot: LyingLoot, seconds: number, dt: number): void {
    const { fx, ring, beam, phase } = loot;
    if (loot.age < SETTLED_SECONDS) this.animateLanding(loot, dt);
    else if (beam && fx.beam && !this.objects.low) {
      beam.scaling.y = fx.beam.height * (0.94 + 0.06 * Math.sin(seconds * 1.7 + phase));
    }
    if (ring && fx.ring) ring.scaling.setAll(fx.ring.size * (1 + 0.05 * Math.sin(seconds * 2.1 + phase)));
    if (this.objects.low) return;
    for (const glint of loot.glints) {
      const part = (seconds / glint.period + glint.offset) % 1;
      const size = part < GLINT_SHARE ? Math.sin((part / GLINT_SHARE) * Math.PI) ** 2 * glint.size : 0;
      const shown = size > 0.005;
      if (glint.mesh.isEnabled(false) !== shown) glint.mesh.setEnabled(shown);
      if (!shown) continue;
      glint.mesh.scaling.setAll(size);
      glint.mesh.rotation.z = part * 3;
    }
  }

  private animateLanding(loot: LyingLoot, dt: number): void {
    const { body, fx, beam } = loot;
    loot.age += dt;
    if (loot.bouncing) {
      const landed = loot.age >= LANDING_SECONDS;
      const sway = Math.max(0, 1 - loot.age / LANDING_SECONDS);
      body.position.y = dropHeight(loot.age);
      body.rotation.x = Math.sin(loot.age * 17) * 0.35 * sway;
      body.rotation.z = Math.cos(loot.age * 13) * 0.3 * sway;
      const spread = 0.3 + 0.7 * smoothstep(0, LANDING_SECONDS, loot.age);
      for (const { mesh, x, z } of loot.coins) {
        mesh.position.x = x * spread;
        mesh.position.z = z * spread;
      }
      if (loot.sparkleDue && loot.age > 0.1 && body.position.y <= 0.001) {
        loot.sparkleDue = false;
        if (!this.objects.low) this.bursts.burst(loot.root.position, loot.color, fx.sparkle, 0.15);
      }
      if (landed) loot.bouncing = false;
    }
    if (beam && fx.beam) beam.scaling.y = fx.beam.height * smoothstep(0.3, 0.75, loot.age);
  }

  /** Returns true when the flight has ended. */
  private fly(flying: LootFlight, dt: number): boolean {
    const { loot, from, target, color, sparks } = flying;
    const { flight, goal } = this;
    const { root } = loot;
    flying.seconds += dt;
    pickupFlight(flying.seconds, flight);
    if (target(goal)) {
      root.position.set(
        from.x + (goal.x - from.x) * flight.share,
        from.y + (goal.y - from.y) * flight.share + flight.lift,
        from.z + (goal.z - from.z) * flight.share,
      );
    }
    root.scaling.setAll(Math.max(0.05, flight.scale));
    if (!flight.done) return false;
    if (!this.objects.low) this.bursts.burst(root.position, color, sparks, 0.6);
    root.dispose();
    return true;
  }
}
