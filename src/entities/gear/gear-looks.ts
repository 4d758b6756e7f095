/**
 * Keeps the weapon, the shield and the body of a player in step with what he wears. Models may arrive late: each slot
 * counts its changes, and a load that is no longer the newest is dropped.
 */
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Avatar } from "#entities/avatar/avatar";
import { FORGET_FAILURE_MS } from "#entities/models/model-cache";
import type { EntityContext } from "#entities/view/entity-context";
import { ownEntry } from "#shared/own-entry";
import type { ClassId } from "#shared/protocol/words";
import type { Rgb } from "#world/scene/rgb";
import type { GearGlows } from "./gear-glows";
import { armorLook, type BodyLook, lookChange } from "./looks/body-looks";
import { shieldLook } from "./looks/shield-looks";
import { type WeaponLook, weaponLook } from "./looks/weapon-looks";
import type { TintedMaterials } from "./tinted-materials";

const WHITE: Rgb = [1, 1, 1];

interface Slots {
  armorKey: string | null;
  weaponToken: number;
  shieldToken: number;
}

export class GearLooks {
  private readonly slots = new WeakMap<Avatar, Slots>();
  private readonly bodyLoads = new Set<string>();

  constructor(
    private readonly ctx: EntityContext,
    private readonly tints: TintedMaterials,
    private readonly glows: GearGlows,
  ) {}

  // Each frame for each player; they act when the item id differs from the last one. What loads stands in functions of
  // its own: their closures would cost memory in every frame.

  syncWeapon(avatar: Avatar, itemId: string, cls: ClassId): void {
    if (avatar.weaponKey !== itemId) this.changeWeapon(avatar, itemId, cls);
  }

  syncShield(avatar: Avatar, itemId: string, cls: ClassId): void {
    const key = cls === "warrior" ? itemId : "";
    if (avatar.shieldKey !== key) this.changeShield(avatar, key);
  }

  syncArmor(avatar: Avatar, itemId: string, cls: ClassId): void {
    const slots = this.slotsOf(avatar);
    if (slots.armorKey !== itemId) this.changeArmor(avatar, slots, itemId, cls);
  }

  /** Monsters get their weapon by it too. */
  swapHeld(avatar: Avatar, item: TransformNode | null, look: WeaponLook | null, itemId: string): void {
    this.glows.setWeaponLook(avatar, 0, false);
    avatar.setHeld(item, look);
    const holds = item !== null && avatar.held.right !== null;
    avatar.heldId = holds ? itemId : "";
    this.glows.setAura(avatar, "weapon", holds ? look?.aura : undefined);
    if (holds && look?.tint) this.tint(avatar.weapons, look.tint, look.glow ?? null);
  }

  private changeWeapon(avatar: Avatar, itemId: string, cls: ClassId): void {
    avatar.weaponKey = itemId;
    const slots = this.slotsOf(avatar);
    const token = ++slots.weaponToken;
    const look = weaponLook(this.modelOf(itemId), cls);
    if (!look || !avatar.hand) {
      this.swapHeld(avatar, null, null, "");
      return;
    }
    void this.ctx.models.loadGear(look.file).then(() => {
      if (avatar.disposed || slots.weaponToken !== token) return;
      const weapon = this.ctx.models.instantiateGear(look.file);
      this.swapHeld(avatar, weapon, look, itemId);
      if (weapon) return;
      setTimeout(() => {
        if (slots.weaponToken === token) avatar.weaponKey = null; // asks again in the next frame
      }, FORGET_FAILURE_MS);
    });
  }

  private changeShield(avatar: Avatar, itemId: string): void {
    avatar.shieldKey = itemId;
    const slots = this.slotsOf(avatar);
    const token = ++slots.shieldToken;
    const look = shieldLook(this.modelOf(itemId));
    if (!look) {
      avatar.setShield(null, null);
      return;
    }
    void this.ctx.models.loadGear(look.file).then(() => {
      if (avatar.disposed || slots.shieldToken !== token) return;
      const shield = this.ctx.models.instantiateGear(look.file);
      if (shield && (look.tint || look.glow)) {
        this.tint(shield.getChildMeshes(false), look.tint ?? WHITE, look.glow ?? null);
      }
      avatar.setShield(shield, look);
      if (shield) return;
      setTimeout(() => {
        if (slots.shieldToken === token) avatar.shieldKey = null;
      }, FORGET_FAILURE_MS);
    });
  }

  private changeArmor(avatar: Avatar, slots: Slots, itemId: string, cls: ClassId): void {
    slots.armorKey = itemId;
    const look = armorLook(this.modelOf(itemId), cls);
    const change = lookChange(avatar.bodyLook, look);
    if (change === "none") return;
    if (change === "swap") {
      if (!this.ctx.models.hasCharacter(look.body)) {
        slots.armorKey = null; // asks again in the next frame
        this.loadBody(look.body);
        return;
      }
      this.swapBody(avatar, look);
    }
    avatar.bodyLook = look;
    avatar.tintBody(look.tint, (material, tint) => this.tints.tintedMat(material, tint, look.glow ?? null));
    this.glows.setAura(avatar, "armor", look.aura);
  }

  private swapBody(avatar: Avatar, look: BodyLook): void {
    this.glows.setWeaponLook(avatar, 0, false);
    this.glows.setArmorGlow(avatar, 0);
    this.glows.clearCosGlow(avatar); // its second dagger is made anew, as the first one looks
    avatar.swapBody(look.body);
  }

  private loadBody(body: string): void {
    if (this.bodyLoads.has(body)) return;
    this.bodyLoads.add(body);
    void this.ctx.models.ensureCharacter(body).then((loaded) => {
      if (loaded) this.bodyLoads.delete(body);
      else setTimeout(() => this.bodyLoads.delete(body), FORGET_FAILURE_MS);
    });
  }

  private tint(meshes: readonly AbstractMesh[], tint: Rgb, glow: Rgb | null): void {
    for (const mesh of meshes) if (mesh.material) mesh.material = this.tints.tintedMat(mesh.material, tint, glow);
  }

  private modelOf(itemId: string): string {
    return ownEntry(this.ctx.map.items, itemId)?.model ?? "";
  }

  private slotsOf(avatar: Avatar): Slots {
    let slots = this.slots.get(avatar);
    if (!slots) {
      slots = { armorKey: null, weaponToken: 0, shieldToken: 0 };
      this.slots.set(avatar, slots);
    }
    return slots;
  }
}
