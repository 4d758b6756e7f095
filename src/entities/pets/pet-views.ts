/** The pets that follow their owners. */
import type { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import type { Material } from "@babylonjs/core/Materials/material";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import type { ScreenPoint } from "#control/camera/screen-point";
import { facingToYaw } from "#control/movement/angles";
import type { LabelLayer } from "#entities/labels/label-layer";
import type { CharacterInstance, ModelCache } from "#entities/models/model-cache";
import type { Pose } from "#fx/locate";
import { clamp } from "#shared/clamp";
import { hexToRgb } from "#shared/items/item-colors";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { PetSpecies } from "#shared/protocol/catalogue/pets";
import type { EntityId } from "#shared/protocol/words";
import { groundHeight } from "#world/ground/ground-height";
import { copyMaterial } from "#world/materials/copy-material";
import { advancePetFollow, makePetFollow, PET_FOLLOW, type PetFollowState, petHopTo } from "./pet-follow";

interface PetView {
  species: string;
  follow: PetFollowState;
  height: number;
  /** Null until the model is loaded. */
  body: CharacterInstance | null;
  clip: string;
  /** Seconds until the pet starts or stops looking around. */
  idleSwap: number;
  casts: boolean;
  label: HTMLElement;
  labelText: string;
}

export type PetPose = Pick<PetFollowState, "x" | "z" | "y" | "facing" | "mode"> &
  Pick<PetView, "species" | "clip"> & { visible: boolean };

const DEFAULT_HEIGHT = 0.35;
const LABEL_GAP = 0.12;
/** Font size of the name: this many pixels per metre of the pet's height. */
const PET_LABEL_SCALE = 28;
const PET_LABEL_MIN_PX = 9;
const PET_LABEL_MAX_PX = 12;

export class PetViews {
  private readonly pets = new Map<EntityId, PetView>();
  private readonly tinted = new Map<string, Material>();

  constructor(
    private readonly models: ModelCache,
    private readonly map: MapInfo,
    private readonly shadows: ShadowGenerator,
    private readonly labels: HTMLElement,
  ) {}

  /** @frame Call it for each player. `species`: "" removes the pet. `speed`: m/s. `dt`: seconds. */
  update(
    playerId: EntityId,
    species: string,
    name: string,
    owner: Readonly<Pose>,
    ownerSpeed: number,
    dt: number,
    visible: boolean,
    casts: boolean,
  ): void {
    const def = ownEntry(this.map.pets?.species ?? {}, species);
    let pet = this.pets.get(playerId);
    if (pet && (!def || pet.species !== species)) {
      this.remove(playerId);
      pet = undefined;
    }
    if (!def) return;
    const distance = this.map.pets?.followDistance ?? PET_FOLLOW.dist;
    if (!pet) {
      pet = this.create(species, def, makePetFollow(owner, distance));
      this.pets.set(playerId, pet);
      void this.load(playerId, pet, def);
    }
    const text = name.trim() || def.name;
    if (pet.labelText !== text) {
      pet.labelText = text;
      pet.label.textContent = text;
    }
    const { follow, body } = pet;
    advancePetFollow(follow, owner, ownerSpeed, dt, distance);
    if (!body) return;
    if (body.root.isEnabled(false) !== visible) body.root.setEnabled(visible);
    if (!visible) return;
    body.root.position.set(follow.x, groundHeight(follow.x, follow.z) + follow.y, follow.z);
    body.root.rotation.y = facingToYaw(follow.facing);
    animate(pet, body, dt);
    this.castShadow(pet, body, casts);
  }

  /** @frame */
  placeLabels(
    project: (x: number, height: number, z: number, out: ScreenPoint) => boolean,
    out: ScreenPoint,
    labels: LabelLayer,
  ): void {
    for (const pet of this.pets.values()) {
      const { x, y, z } = pet.follow;
      const shown = pet.body?.root.isEnabled(false) && project(x, y + pet.height + LABEL_GAP, z, out);
      if (shown) labels.place(pet.label, out.x, out.y);
    }
  }

  get count(): number {
    return this.pets.size;
  }

  pose(playerId: EntityId): PetPose | null {
    const pet = this.pets.get(playerId);
    if (!pet) return null;
    const { x, z, y, facing, mode } = pet.follow;
    return {
      species: pet.species,
      x,
      z,
      y,
      facing,
      mode,
      clip: pet.clip,
      visible: pet.body?.root.isEnabled() ?? false,
    };
  }

  /** Sends the pet to this place, from which it fetches gold. */
  fetch(playerId: EntityId, x: number, z: number): void {
    const pet = this.pets.get(playerId);
    if (pet) petHopTo(pet.follow, x, z);
  }

  remove(playerId: EntityId): void {
    const pet = this.pets.get(playerId);
    if (!pet) return;
    this.pets.delete(playerId);
    pet.label.remove();
    pet.body?.dispose();
  }

  private create(species: string, def: PetSpecies, follow: PetFollowState): PetView {
    const height = def.height ?? DEFAULT_HEIGHT;
    const label = document.createElement("div");
    label.className = "nametag pet";
    label.style.visibility = "hidden";
    label.style.fontSize = `${Math.round(clamp(height * PET_LABEL_SCALE, PET_LABEL_MIN_PX, PET_LABEL_MAX_PX))}px`;
    this.labels.append(label);
    return {
      species,
      follow,
      height,
      body: null,
      clip: "",
      idleSwap: 3,
      casts: false,
      label,
      labelText: "",
    };
  }

  private async load(playerId: EntityId, pet: PetView, def: PetSpecies): Promise<void> {
    const key = `pet_${def.model ?? pet.species}`;
    const isThere = () => this.pets.get(playerId) === pet;
    if (!(await this.models.untilLoaded(() => this.models.ensureCharacter(key), isThere))) return;
    pet.body = this.models.character(key, pet.height);
    for (const mesh of pet.body?.meshes ?? []) {
      mesh.alwaysSelectAsActiveMesh = true;
      if (def.tint && mesh.material) mesh.material = this.tint(mesh.material, pet.species, def.tint);
    }
  }

  private tint(material: Material, species: string, hex: string): Material {
    const key = `${material.uniqueId}|${species}`;
    let copy = this.tinted.get(key);
    if (!copy) {
      copy = copyMaterial(material, `${material.name}_${species}`);
      if (copy instanceof PBRMaterial) {
        copy.albedoColor.set(...hexToRgb(hex));
        copy.emissiveColor.set(0.07, 0.02, 0.005);
      }
      this.tinted.set(key, copy);
    }
    return copy;
  }

  private castShadow(pet: PetView, body: CharacterInstance, on: boolean): void {
    if (pet.casts === on) return;
    pet.casts = on;
    for (const mesh of body.meshes) {
      if (on) this.shadows.addShadowCaster(mesh, false);
      else this.shadows.removeShadowCaster(mesh, false);
    }
  }
}

function animate(pet: PetView, body: CharacterInstance, dt: number): void {
  const { mode } = pet.follow;
  if (mode === "hop") {
    play(pet, body, body.anims.has("Jump") ? "Jump" : "Walk", false, 1.4);
    return;
  }
  if (mode === "walk") {
    play(pet, body, "Walk", true, 1.3);
    return;
  }
  pet.idleSwap -= dt;
  if (pet.idleSwap <= 0) {
    const looksAround = pet.clip === "Idle" && body.anims.has("Idle2");
    pet.idleSwap = looksAround ? 2.5 : 5 + Math.random() * 4;
    play(pet, body, looksAround ? "Idle2" : "Idle", true, 1);
  } else if (pet.clip !== "Idle" && pet.clip !== "Idle2") play(pet, body, "Idle", true, 1);
}

function play(pet: PetView, body: CharacterInstance, name: string, loop: boolean, speed: number): void {
  const clip = body.anims.get(name) ?? body.anims.get("Walk") ?? body.anims.get("Idle");
  // A long hop takes longer than its clip, which then starts again.
  if (pet.clip === name && clip?.isPlaying !== false) return;
  pet.clip = name;
  for (const other of body.anims.values()) if (other !== clip) other.stop();
  clip?.play(loop, speed);
}
