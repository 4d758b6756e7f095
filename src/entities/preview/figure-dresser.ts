/** Builds a character with everything that it wears, as it looks in the world. */

import { Color3 } from "@babylonjs/core/Maths/math.color";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { Scene } from "@babylonjs/core/scene";
import { BUILTIN_WEAPON_PATTERN, type Hands, HeldItems, handsOf } from "#entities/avatar/held-items";
import { armorLook, defaultBody } from "#entities/gear/looks/body-looks";
import { weaponPlusGlow } from "#entities/gear/looks/plus-glow";
import { shieldLook } from "#entities/gear/looks/shield-looks";
import { weaponLook } from "#entities/gear/looks/weapon-looks";
import { TintedMaterials } from "#entities/gear/tinted-materials";
import { CLIP_FALLBACKS } from "#entities/models/clip-names";
import { type CharacterInstance, ModelCache } from "#entities/models/model-cache";
import { classOf } from "#shared/character/classes";
import { ownEntry } from "#shared/own-entry";
import type { CharacterLook, ItemDef } from "#shared/protocol/items";
import type { Rgb } from "#world/scene/rgb";

const HEIGHT = 1.8;
/** The time (seconds) at which the pulsing glow of the highest upgrades is brightest. The preview shows it there. */
const GLOW_PEAK = 1 / 1.8;
const GLOW_SHARE = 0.6;

interface Figure {
  character: CharacterInstance;
  held: HeldItems;
  hands: Hands;
}

export class FigureDresser {
  /** False if a part of the look has failed to load. */
  isComplete = true;
  /** The step that the latest call of `dress` has reached. */
  stage = "";
  private readonly models: ModelCache;
  private readonly materials = new TintedMaterials();
  private figure: Figure | null = null;
  /** Number of the latest call of `dress`. Race: an earlier call that is still loading must not change the scene. */
  private order = 0;

  constructor(
    scene: Scene,
    private readonly items: Readonly<Record<string, ItemDef>>,
    /** Called after each step that changes the look. */
    private readonly onChange: () => void,
  ) {
    this.models = new ModelCache(scene);
  }

  /** Shows a character with this look. The old one stays until the new one is ready. */
  async dress(look: CharacterLook | null): Promise<void> {
    const order = ++this.order;
    this.isComplete = true;
    if (!look) {
      this.clear();
      this.onChange();
      return;
    }
    const cls = classOf(look.cls);
    const bodyLook = armorLook(this.model(look.costumeId || look.armorId), cls);
    this.stage = `load ${bodyLook.body}`;
    const body = (await this.comes(this.models.ensureCharacter(bodyLook.body))) ? bodyLook.body : defaultBody(cls);
    const isLoaded = await this.models.ensureCharacter(body);
    const isLatest = order === this.order;
    if (isLatest) this.stage = `loaded ${isLoaded}`;
    if (!isLoaded || !isLatest) return;
    const character = this.models.character(body, HEIGHT);
    if (!character) return;

    this.clear();
    if (body === bodyLook.body) this.paint(character.meshes, bodyLook.tint, bodyLook.glow);
    const idle = CLIP_FALLBACKS.idle.find((name) => character.anims.has(name));
    if (idle) character.anims.get(idle)?.play(true);
    const figure = { character, held: new HeldItems(cls), hands: handsOf(character.root, body) };
    this.figure = figure;
    this.onChange();
    await Promise.all([this.giveWeapon(figure, look), cls === "warrior" && this.giveShield(figure, look)]);
  }

  /** `model`: whether a character is visible. `held`: the number of its held items. */
  get info(): { model: boolean; held: number } {
    return { model: this.figure !== null, held: this.figure?.held.count ?? 0 };
  }

  private async giveWeapon(figure: Figure, look: CharacterLook): Promise<void> {
    const weapon = weaponLook(this.model(look.weaponLookId || look.weaponId), look.cls);
    if (!weapon || !(await this.comes(this.models.loadGear(weapon.file))) || this.figure !== figure) return;
    const { held, hands, character } = figure;
    held.setWeapon(this.models.instantiateGear(weapon.file), weapon, hands);
    if (!held.right) return;
    for (const mesh of character.meshes) if (BUILTIN_WEAPON_PATTERN.test(mesh.name)) mesh.setEnabled(false);
    this.paint(held.meshes, weapon.tint, withPlusGlow(weapon.glow, look.weaponPlus));
    this.onChange();
  }

  private async giveShield(figure: Figure, look: CharacterLook): Promise<void> {
    const shield = shieldLook(this.model(look.shieldId));
    if (!shield || !(await this.comes(this.models.loadGear(shield.file))) || this.figure !== figure) return;
    const node = this.models.instantiateGear(shield.file);
    if (node) this.paint(node.getChildMeshes(false), shield.tint, shield.glow);
    figure.held.setShield(node, shield, figure.hands);
    this.onChange();
  }

  private async comes(load: Promise<unknown>): Promise<boolean> {
    const isThere = Boolean(await load);
    if (!isThere) this.isComplete = false;
    return isThere;
  }

  /** Model of an item; "" if the item isn't in the catalogue. */
  private model(itemId: string): string {
    return ownEntry(this.items, itemId)?.model ?? "";
  }

  private paint(meshes: readonly AbstractMesh[], tint: Rgb | null, glow: Rgb | null = null): void {
    if (!tint && !glow) return;
    for (const mesh of meshes) if (mesh.material) mesh.material = this.materials.tintedMat(mesh.material, tint, glow);
  }

  private clear(): void {
    if (!this.figure) return;
    const { held, hands, character } = this.figure;
    held.setWeapon(null, null, hands);
    held.setShield(null, null, hands);
    character.dispose();
    this.figure = null;
  }
}

function withPlusGlow(own: Rgb | undefined, plus: number): Rgb | null {
  const glow = weaponPlusGlow(plus, GLOW_PEAK, new Color3()).scale(GLOW_SHARE);
  if (own) glow.addInPlace(new Color3(...own));
  return glow.r + glow.g + glow.b > 0 ? [glow.r, glow.g, glow.b] : null;
}
