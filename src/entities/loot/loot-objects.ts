/** Builds the visible object of a drop. Models that aren't loaded yet appear later. */
import type { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import type { Material } from "@babylonjs/core/Materials/material";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Scene } from "@babylonjs/core/scene";
import { TintedMaterials } from "#entities/gear/tinted-materials";
import type { ModelCache } from "#entities/models/model-cache";
import type { ClassId } from "#shared/protocol/words";
import { GOLD_MOUNDS, type GoldPile } from "./gold-pile";
import type { LootShape } from "./loot-looks";
import type { LootMaterials } from "./loot-materials";
import type { LootMeshes } from "./loot-meshes";

const LOOT_CHEST_MODEL = "fantasy-props/chest.glb";
const CHEST_LOOT_HEIGHT = 0.7;
const RING_LOOT_SCALE = 0.24;
/** Widths of drops that have a model file, metres. */
const MODEL_LOOT_WIDTHS = { book: 0.34, rune: 0.24 };
const HAND_SCALE = 0.55;
const FLAT = Math.PI / 2;

export class LootObjects {
  /**
   * Scale of the hands of a class, or of another class if no player of this one is there. Weapons get the same scale.
   */
  handScale: (cls: ClassId) => number | null = () => null;
  low = false;
  private readonly tints = new TintedMaterials();

  constructor(
    private readonly scene: Scene,
    private readonly models: ModelCache,
    private readonly meshes: LootMeshes,
    private readonly materials: LootMaterials,
    private readonly shadows: ShadowGenerator | null,
  ) {
    void models.loadGear(LOOT_CHEST_MODEL);
  }

  /** `random`: for the rotation of bottles. `wanted`: whether the drop still exists when its model has loaded. */
  build(shape: LootShape, cls: ClassId, body: TransformNode, random: () => number, wanted: () => boolean): void {
    switch (shape.kind) {
      case "chest":
        void this.place(LOOT_CHEST_MODEL, body, wanted, (chest) => stand(chest, CHEST_LOOT_HEIGHT));
        return;
      case "weapon":
        void this.place(shape.file, body, wanted, (weapon) => {
          this.recolor(weapon, (material) => this.tints.tintedMat(material, shape.tint));
          weapon.rotation.x = FLAT;
          const node = this.wrap(weapon, "lootWeapon");
          node.scaling.setAll(shape.scale * (this.handScale(cls) ?? HAND_SCALE));
          node.rotation.z = 0.06;
          return stand(node);
        });
        return;
      case "ring":
        void this.place(shape.file, body, wanted, (ring) => {
          this.recolor(ring, (material) => this.materials.ringMat(material, shape.tint));
          ring.scaling.setAll(RING_LOOT_SCALE);
          ring.rotation.z = FLAT - 0.35;
          return stand(ring);
        });
        return;
      case "book":
      case "rune":
        void this.place(shape.file, body, wanted, (model) => {
          this.recolor(model, (material) => this.materials.glowing(material, shape.glow));
          model.rotation.x = -FLAT;
          const node = this.wrap(model, "lootModel");
          const { min, max } = node.getHierarchyBoundingVectors(true);
          node.scaling.setAll(MODEL_LOOT_WIDTHS[shape.kind] / Math.max(1e-4, max.x - min.x, max.z - min.z));
          return stand(node);
        });
        return;
      case "potion": {
        const potion = this.meshes.group(this.meshes.potionSource(shape.color), body);
        potion.scaling.setAll((0.75 + shape.size * 0.35) * 0.55);
        potion.rotation.z = (random() - 0.5) * 0.12;
        this.shadowCast(potion);
        return;
      }
      case "satchel":
        this.shadowCast(this.meshes.group(this.meshes.satchelSource(shape.color), body));
        return;
      default: {
        const thing = this.meshes.group(this.meshes[`${shape.kind}Source`](shape.color), body);
        if (shape.kind === "pouch" || shape.kind === "ore") thing.scaling.setAll(0.6);
        this.shadowCast(thing);
      }
    }
  }

  /** Returns the coins in the order of `coins`. */
  buildGold({ tier, coins, pouch }: GoldPile, body: TransformNode): AbstractMesh[] {
    const source = this.meshes.coinSource(this.low);
    const shown = coins.map((place) => {
      const coin = this.meshes.instance(source, body);
      coin.position.set(place.x, place.y, place.z);
      coin.rotation.set(place.rx, place.ry, place.rz);
      return coin;
    });
    if (tier !== "few" && !this.low) {
      const { radius, height } = GOLD_MOUNDS[tier];
      const mound = this.meshes.instance(this.meshes.goldMoundSource(), body);
      mound.scaling.set(radius * 1.75, height * 1.5, radius * 1.75);
    }
    if (pouch) {
      const sack = this.meshes.group(this.meshes.sack(), body);
      sack.position.set(pouch.x, 0, pouch.z);
      sack.rotation.set(0, pouch.yaw, 0.22);
      sack.scaling.setAll(0.42);
      this.shadowCast(sack);
    }
    return shown;
  }

  private async place(
    file: string,
    body: TransformNode,
    wanted: () => boolean,
    prepare: (model: TransformNode) => TransformNode,
  ): Promise<void> {
    const { models, meshes } = this;
    if (!models.hasGear(file)) {
      const showBox = () => {
        if (file === LOOT_CHEST_MODEL) this.shadowCast(meshes.group(meshes.fallbackChestSource(), body));
      };
      if (!(await models.untilLoaded(() => models.loadGear(file), wanted, showBox))) return;
      for (const box of body.getChildren()) box.dispose();
    }
    const node = prepare(models.instantiateGear(file)!);
    node.parent = body;
    this.shadowCast(node);
  }

  private wrap(model: TransformNode, name: string): TransformNode {
    const node = new TransformNode(name, this.scene);
    model.parent = node;
    return node;
  }

  private recolor(model: TransformNode, change: (material: Material) => Material): void {
    for (const mesh of model.getChildMeshes(false)) if (mesh.material) mesh.material = change(mesh.material);
  }

  private shadowCast(node: TransformNode): void {
    for (const mesh of node.getChildMeshes(false)) {
      if (!mesh.isAnInstance) mesh.receiveShadows = true;
      if (!this.low) this.shadows?.addShadowCaster(mesh, false);
    }
  }
}

/**
 * Centres the node on the origin and puts its lowest point on the ground. `height`: if given, scales it to that height.
 */
function stand(node: TransformNode, height?: number): TransformNode {
  let { min, max } = node.getHierarchyBoundingVectors(true);
  if (height !== undefined && max.y - min.y > 1e-4) {
    node.scaling.scaleInPlace(height / (max.y - min.y));
    ({ min, max } = node.getHierarchyBoundingVectors(true));
  }
  node.position.set(-(min.x + max.x) / 2, -min.y, -(min.z + max.z) / 2);
  return node;
}
