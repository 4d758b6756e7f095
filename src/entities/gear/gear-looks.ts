/**
 * Shows the weapon, the shield and the armour that a player wears. Race: models may load late, after the player has
 * changed the item again. So each slot counts its changes, and only the latest load is used.
 */
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Avatar } from "#entities/avatar/avatar";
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

  // @frame Call these for each player. They do something only if the item id has changed. Loading is done in separate
  // functions, because their closures would otherwise be allocated in every frame.

  syncWeapon(avatar: Avatar, itemId: string, cls: ClassId): void {
    if (avatar.weaponKey !== itemId) void this.changeWeapon(avatar, itemId, cls);
  }

  syncShield(avatar: Avatar, itemId: string, cls: ClassId): void {
    const key = cls === "warrior" ? itemId : "";
    if (avatar.shieldKey !== key) void this.changeShield(avatar, key);
  }

  syncArmor(avatar: Avatar, itemId: string, cls: ClassId): void {
    const slots = this.slotsOf(avatar);
    if (slots.armorKey !== itemId) this.changeArmor(avatar, slots, itemId, cls);
  }

  /** Puts an item into the hand. Also used for monsters. */
  swapHeld(avatar: Avatar, item: TransformNode | null, look: WeaponLook | null, itemId: string): void {
    this.glows.setWeaponLook(avatar, 0, false);
    avatar.setHeld(item, look);
    const holds = item !== null && avatar.held.right !== null;
    avatar.heldId = holds ? itemId : "";
    this.glows.setAura(avatar, "weapon", holds ? look?.aura : undefined);
    if (holds && look?.tint) this.tint(avatar.weapons, look.tint, look.glow ?? null);
  }

  private async changeWeapon(avatar: Avatar, itemId: string, cls: ClassId): Promise<void> {
    avatar.weaponKey = itemId;
    const slots = this.slotsOf(avatar);
    const token = ++slots.weaponToken;
    const look = weaponLook(this.modelOf(itemId), cls);
    if (!look || !avatar.hand) {
      this.swapHeld(avatar, null, null, "");
      return;
    }
    const { models } = this.ctx;
    const hasCome = await models.untilLoaded(
      () => models.loadGear(look.file),
      () => !avatar.disposed && slots.weaponToken === token,
      () => this.swapHeld(avatar, null, null, ""),
    );
    if (hasCome) this.swapHeld(avatar, models.instantiateGear(look.file), look, itemId);
  }

  private async changeShield(avatar: Avatar, itemId: string): Promise<void> {
    avatar.shieldKey = itemId;
    const slots = this.slotsOf(avatar);
    const token = ++slots.shieldToken;
    const look = shieldLook(this.modelOf(itemId));
    if (!look) {
      avatar.setShield(null, null);
      return;
    }
    const { models } = this.ctx;
    const hasCome = await models.untilLoaded(
      () => models.loadGear(look.file),
      () => !avatar.disposed && slots.shieldToken === token,
      () => avatar.setShield(null, null),
    );
    const shield = hasCome ? models.instantiateGear(look.file) : null;
    if (!shield) return;
    if (look.tint || look.glow) this.tint(shield.getChildMeshes(false), look.tint ?? WHITE, look.glow ?? null);
    avatar.setShield(shield, look);
  }

  private changeArmor(avatar: Avatar, slots: Slots, itemId: string, cls: ClassId): void {
    slots.armorKey = itemId;
    const look = armorLook(this.modelOf(itemId), cls);
    const change = lookChange(avatar.bodyLook, look);
    if (change === "none") return;
    if (change === "swap") {
      if (!this.ctx.models.hasCharacter(look.body)) {
        slots.armorKey = null; // so that the next frame tries again
        void this.loadBody(look.body);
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
    this.glows.clearCosGlow(avatar); // else the new second dagger would copy the glow's materials from the first one
    avatar.swapBody(look.body);
  }

  private async loadBody(body: string): Promise<void> {
    if (this.bodyLoads.has(body)) return;
    this.bodyLoads.add(body);
    const { ctx } = this;
    await ctx.models.untilLoaded(
      () => ctx.models.ensureCharacter(body),
      () => !ctx.disposed,
      () => console.warn(`body model "${body}" unavailable; keeping the current look`),
    );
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
