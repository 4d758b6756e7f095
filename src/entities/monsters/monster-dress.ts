/** Gives a monster its materials and its weapon, or replaces its body by a rune stone. */
import type { Material } from "@babylonjs/core/Materials/material";
import type { Avatar } from "#entities/avatar/avatar";
import type { GearLooks } from "#entities/gear/gear-looks";
import { weaponLook } from "#entities/gear/looks/weapon-looks";
import { forgetPlain, rememberPlain, type TintedMaterials } from "#entities/gear/tinted-materials";
import { type RuneKind, runeStonePlacement } from "#entities/models/rune-stones";
import type { EntityContext } from "#entities/view/entity-context";
import { keepShaderInDepthPass } from "#world/materials/frozen-materials";
import type { Rgb } from "#world/scene/rgb";
import { CreatureMaterials } from "./creature-materials";
import { stoneMistColor } from "./death-style";
import type { MonsterLook } from "./monster-looks";

const WHITE: Rgb = [1, 1, 1];

export class MonsterDress {
  private readonly materials: CreatureMaterials;
  private readonly mistColors = new Map<string, Rgb>();

  constructor(
    private readonly ctx: EntityContext,
    private readonly tints: TintedMaterials,
    private readonly gear: GearLooks,
  ) {
    this.materials = new CreatureMaterials(ctx.models, tints);
  }

  dressMonster(avatar: Avatar, look: MonsterLook): void {
    const { skin, ghost, tint } = look;
    if (skin) avatar.tintBody(tint ?? WHITE, (material) => this.materials.skinnedMat(material, skin));
    else if (ghost === undefined) {
      avatar.tintBody(tint ?? WHITE, (material, color) => this.materials.creatureMat(material, color));
    } else {
      if (tint) avatar.tintBody(tint, (material, color) => this.ghostly(material, color));
      avatar.setGhost(ghost);
    }
    void this.arm(avatar, look);
  }

  async dressStone(avatar: Avatar, rune: RuneKind, x: number, z: number): Promise<void> {
    const { map, models } = this.ctx;
    const face = map.dungeon ? { x, z: z - 10 } : map.teleporter;
    const { variant, yaw } = runeStonePlacement(x, z, face);
    const hasCome = await models.untilLoaded(
      () => models.loadRune(rune, variant),
      () => !avatar.disposed,
      () => avatar.showStandIn(),
    );
    const stone = hasCome ? models.instantiateRune(rune, variant) : null;
    if (stone) avatar.setRuneStone(stone, yaw, (0.37 * x + 0.61 * z) % (2 * Math.PI));
  }

  /** @frame `stoneMistColor`, cached by monster type. */
  mistColor(type: string, mistColor: string | undefined, lookColor: Rgb): Rgb {
    let color = this.mistColors.get(type);
    if (!color) {
      color = stoneMistColor(mistColor, lookColor);
      this.mistColors.set(type, color);
    }
    return color;
  }

  /**
   * Material of a ghost. It uses a depth pre-pass, so that the far side of the transparent body doesn't shine through.
   */
  private ghostly(material: Material, tint: Rgb): Material {
    const copy = this.tints.tintedMat(material, tint);
    if (copy.needDepthPrePass) return copy;
    copy.needDepthPrePass = true;
    if (tint !== WHITE) rememberPlain(copy, this.ghostly(material, WHITE));
    else forgetPlain(copy);
    keepShaderInDepthPass(copy);
    return copy;
  }

  private async arm(avatar: Avatar, monster: MonsterLook): Promise<void> {
    const { weapon = "", weaponTint, weaponScale = 1 } = monster;
    const plain = weaponLook(weapon);
    if (!plain || !avatar.hand) return;
    const look = { ...plain, tint: weaponTint ?? plain.tint, scale: plain.scale * weaponScale };
    const { models } = this.ctx;
    const hasCome = await models.untilLoaded(
      () => models.loadGear(look.file),
      () => !avatar.disposed,
    );
    if (hasCome) this.gear.swapHeld(avatar, models.instantiateGear(look.file), look, weapon);
  }
}
