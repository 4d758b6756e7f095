/**
 * Loads each model file once and creates copies of it, which have their own skeleton and clips but share geometry and
 * materials. A file that fails to load counts as missing for a while, which gets longer at each failure. After that, it
 * can be requested again.
 */
import type { AnimationGroup } from "@babylonjs/core/Animations/animationGroup";
import type { AssetContainer } from "@babylonjs/core/assetContainer";
import type { Skeleton } from "@babylonjs/core/Bones/skeleton";
import { Material } from "@babylonjs/core/Materials/material";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import type { BaseTexture } from "@babylonjs/core/Materials/Textures/baseTexture";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Scene } from "@babylonjs/core/scene";
import { fitHands, hasHandsToFit } from "#entities/gear/finger-curl";
import { keepSurfacePlaces } from "#entities/gear/surface-places";
import type { Steps } from "#shared/steps";
import { attachRimLight } from "#world/materials/attach-plugins";
import type { ModelSource } from "#world/props/model-source";
import { freeVertices } from "#world/scene/free-cpu-geometry";
import { loadModelFile } from "#world/scene/load-model-file";
import { Clip, type ClipData, type Pose } from "./clip";
import { withoutArmature } from "./clip-names";
import { ClipSets } from "./clip-sets";
import {
  ACCESSORY_MESHES,
  CLIP_FILES,
  HORSE_MODELS,
  hasLowGearFile,
  lowFilePath,
  modelPath,
  nativeHeight,
  usesMonsterClips,
} from "./model-catalogue";
import { copyModel, type ModelCopy } from "./model-copy";
import { packClips } from "./packed-clips";
import { resolvePropPath } from "./prop-paths";
import { type RuneKind, type RuneVariant, runeStonePath } from "./rune-stones";

/** A copy of a model. It isn't pickable, and all its clips are stopped. */
export interface CharacterInstance {
  /** The caller may move, rotate and scale it. */
  readonly root: TransformNode;
  /** The clips by name. */
  readonly anims: ReadonlyMap<string, Clip>;
  /** Shared by all its clips. */
  readonly pose: Readonly<Pose>;
  readonly meshes: readonly AbstractMesh[];
  dispose(): void;
}

export interface RuneStone {
  readonly root: TransformNode;
  readonly base: AbstractMesh;
  /** The simpler meshes that are shown from farther away. */
  readonly levels: readonly AbstractMesh[];
  /** Not shared with other copies: dispose them together with the root. */
  readonly materials: readonly PBRMaterial[];
}

/** Scale of the hand slots in world space, relative to the body's. */
const HAND_SLOT_SCALE = 0.5;

/** How long a failed file counts as missing: doubles at each failure, from `first` to `longest`. */
const PAUSE_MS = { first: 10_000, longest: 300_000 };

const RUNE_LOD_METRES = { near: 22, far: 55 };

export class ModelCache implements ModelSource {
  lowDetail = false;
  /** The environment texture that metal gear reflects. */
  gearEnvironment: { texture: BaseTexture; intensity: number } | null = null;
  bodyLook = { receiveShadows: false, rim: false };

  private readonly files = new Map<string, Promise<AssetContainer | null>>();
  /** How often each file has failed to load. */
  private readonly failures = new Map<string, number>();
  /** Counts how often a missing file has become requestable again. */
  private forgotten = 0;
  /** Callbacks of `untilLoaded` that wait until a missing file may be requested again. */
  private waiting: (() => void)[] = [];
  private readonly chars = new Map<string, AssetContainer>();
  private readonly charLoads = new Map<string, Promise<boolean>>();
  private readonly gear = new Map<string, AssetContainer>();
  private readonly runes = new Map<string, AssetContainer>();
  private readonly props = new Map<string, AssetContainer>();
  private readonly clips = new ClipSets();
  /** Clips of bodies whose model file contains them. */
  private readonly ownClips = new Map<string, readonly ClipData[]>();
  private readonly natural = new Map<string, { height: number; minY: number }>();

  constructor(private readonly scene: Scene) {}

  /**
   * `characters`, `props`: keys. Missing files don't cause an error. `follow`: resolves when the next file may be
   * requested.
   */
  async loadAll(
    characters: readonly string[],
    props: readonly string[],
    progress: (done: number, total: number) => void,
    follow?: (load: Promise<unknown>) => Promise<void>,
  ): Promise<void> {
    const keys = [...new Set(characters)];
    const total = keys.length + props.length;
    let done = 0;
    const count = async (load: Promise<unknown>): Promise<void> => {
      await load;
      progress(++done, total);
    };
    const loads: Promise<void>[] = [];
    const begin = async (load: Promise<unknown>): Promise<void> => {
      loads.push(count(load));
      if (follow) await follow(load);
    };
    for (const key of keys) await begin(this.ensureCharacter(key));
    for (const key of props) await begin(this.loadProp(key));
    await Promise.all(loads);
  }

  /** Loads the model if necessary. False if its file is missing. */
  ensureCharacter(key: string): Promise<boolean> {
    let load = this.charLoads.get(key);
    if (!load) {
      load = this.loadCharacter(key);
      this.charLoads.set(key, load);
      // The next call tries again; `file` decides whether it is requested.
      void load.then((loaded) => loaded || this.charLoads.delete(key));
    }
    return load;
  }

  /**
   * Retries until `load` succeeds. Returns false if `isWanted` has become false. `missing`: called once, after the
   * first failure.
   */
  async untilLoaded(load: () => Promise<unknown>, isWanted: () => boolean, missing?: () => void): Promise<boolean> {
    for (let isFirst = true; isWanted(); isFirst = false) {
      const { forgotten } = this;
      if (await load()) return isWanted();
      if (isFirst && isWanted()) missing?.();
      // If a file has become requestable during this attempt, tries again at once.
      if (forgotten === this.forgotten) await new Promise<void>((ask) => this.waiting.push(ask));
    }
    return false;
  }

  hasCharacter(key: string): boolean {
    return this.chars.has(key);
  }

  /**
   * Creates a copy. Here and below, null means that the model isn't loaded. `style`: the clip set of a humanoid
   * monster.
   */
  character(key: string, height: number, style?: string): CharacterInstance | null {
    const model = this.chars.get(key);
    if (!model) return null;
    const copy = this.copy(model, `char_${key}`);
    const { root, meshes } = copy;

    const hidden = ACCESSORY_MESHES.get(key);
    for (const mesh of meshes) {
      if (hidden?.includes(mesh.name)) mesh.setEnabled(false);
      if (this.bodyLook.receiveShadows) mesh.receiveShadows = true;
      if (HORSE_MODELS.has(key)) mesh.alwaysSelectAsActiveMesh = true;
    }
    root.scaling.setAll(height / (nativeHeight(key) ?? this.measure(`char_${key}`, root).height));

    const pose = { changes: 0 };
    for (const skeleton of copy.skeletons) bendWithClips(skeleton, pose);
    const joints = root.getChildTransformNodes(false, (node) => !(node instanceof Mesh));
    // Joints last: if a mesh has the same name as a bone, the bone counts.
    const nodes = new Map([...meshes, ...joints].map((node) => [node.name, node]));
    const clips = [...(this.ownClips.get(key) ?? [])];
    const clipFile = CLIP_FILES.get(key);
    if (clipFile) {
      const set = usesMonsterClips(key) ? (style ?? "brute") : "";
      clips.push(...this.clips.meshyClipsFor(key, clipFile, set, nodes));
      fitSlots(root, nodes);
      fitHands(key, root, meshes);
    }
    const anims = new Map(clips.map((clip) => [clip.name, new Clip(clip, nodes, this.scene, pose)]));

    return {
      root,
      anims,
      pose,
      meshes: meshes.filter((mesh) => mesh.isEnabled(false)),
      dispose: () => {
        for (const clip of anims.values()) clip.dispose();
        copy.dispose();
      },
    };
  }

  /** For weapons, shields and loot. `path`: below "/assets/". */
  async loadGear(path: string): Promise<AssetContainer | null> {
    const file = this.lowDetail && hasLowGearFile(path) ? lowFilePath(path) : path;
    const model = await this.file(`/assets/${file}`);
    if (!model || this.gear.has(path)) return model;
    this.gear.set(path, model);
    model.meshes.forEach(keepSurfacePlaces);
    model.meshes.forEach(freeVertices);
    for (const material of model.materials) {
      if (!this.gearEnvironment || !(material instanceof PBRMaterial)) continue;
      material.reflectionTexture = this.gearEnvironment.texture;
      material.environmentIntensity = this.gearEnvironment.intensity;
    }
    return model;
  }

  hasGear(path: string): boolean {
    return this.gear.has(path);
  }

  instantiateGear(path: string): TransformNode | null {
    const model = this.gear.get(path);
    return model ? this.copy(model, `gear_${path}`).root : null;
  }

  async loadRune(rune: RuneKind, variant: RuneVariant): Promise<boolean> {
    const model = await this.file(`/assets/${runeStonePath(rune, variant, this.lowDetail)}`);
    if (!model) return false;
    this.runes.set(`${rune}_${variant}`, model);
    model.meshes.forEach(freeVertices);
    return true;
  }

  instantiateRune(rune: RuneKind, variant: RuneVariant): RuneStone | null {
    const model = this.runes.get(`${rune}_${variant}`);
    if (!model) return null;
    const { root, meshes } = this.copy(model, `rune_${rune}_${variant}`, true);
    const stones = meshes.filter((mesh) => mesh.getTotalVertices() > 0).sort((a, b) => a.name.localeCompare(b.name));
    const [base, ...levels] = stones;
    if (!base) {
      root.dispose(false, true);
      return null;
    }
    levels.forEach((level, index) => {
      const near = index === 0 && levels.length > 1;
      base.addLODLevel(near ? RUNE_LOD_METRES.near : RUNE_LOD_METRES.far, level);
    });
    for (const mesh of stones) mesh.receiveShadows = false;
    const materials = new Set(stones.map((mesh) => mesh.material).filter((found) => found instanceof PBRMaterial));
    return { root, base, levels, materials: [...materials] };
  }

  hasProp(key: string): boolean {
    return this.props.has(key);
  }

  /** Creates a copy at height 0, scaled to `height`. */
  prop(key: string, x: number, z: number, height: number, yaw = 0): TransformNode | null {
    const model = this.props.get(key);
    if (!model) return null;
    const inner = this.copy(model, `prop_${key}_inner`).root;
    const size = this.measure(`prop_${key}`, inner);
    const scale = height / size.height;
    inner.scaling.setAll(scale);
    inner.position.y = -size.minY * scale;

    const outer = new TransformNode(`prop_${key}`, this.scene);
    inner.parent = outer;
    outer.position.set(x, 0, z);
    outer.rotation.y = yaw;
    return outer;
  }

  /** `halfX` and `halfZ`: half its width and depth when scaled to a height of 1 m. `height`: its original height. */
  propBounds(key: string): { halfX: number; halfZ: number; height: number } | null {
    const model = this.props.get(key);
    if (!model) return null;
    const probe = this.copy(model, `probe_${key}`).root;
    const { min, max } = probe.getHierarchyBoundingVectors(true);
    probe.dispose();
    const height = Math.max(0.01, max.y - min.y);
    return { halfX: (max.x - min.x) / 2 / height, halfZ: (max.z - min.z) / 2 / height, height };
  }

  /**
   * Frees all props except these. Call it when the land is built and needs no others. Textures that visible materials
   * use are kept; on low quality, those for gloss and bumps are not among them.
   */
  *keepProps(keys: readonly string[]): Steps<void> {
    const materials = new Set(this.scene.meshes.map(({ material }) => material));
    const shown = new Set([...materials].flatMap((material) => material?.getActiveTextures() ?? []));
    for (const [key, model] of this.props) {
      if (keys.includes(key)) continue;
      this.props.delete(key);
      for (const mesh of model.meshes) mesh.dispose();
      for (const texture of [...model.textures]) if (!shown.has(texture)) texture.dispose();
      yield;
    }
  }

  private async loadCharacter(key: string): Promise<boolean> {
    const path = modelPath(key, this.lowDetail);
    if (!path) return false;
    const clipFile = CLIP_FILES.get(key);
    const [model, clips] = await Promise.all([
      this.file(`/assets/${path}`),
      clipFile ? this.file(`/assets/${clipFile}`) : null,
    ]);
    if (clipFile && clips) this.clips.addFile(clipFile, clips);
    if (!model || (clipFile && !clips)) return false; // without clips, the body would stand there with its arms spread
    // A file without vertices would be invisible.
    if (!model.meshes.some((mesh) => mesh.getTotalVertices() > 0)) return false;
    this.chars.set(key, model);
    // Where a file marks a material as opaque, the alpha of vertex colours must not count. The mark itself is removed,
    // or ghosts and fading horses could not become transparent.
    for (const mesh of model.meshes) {
      if (mesh.material?.transparencyMode === Material.MATERIAL_OPAQUE) mesh.hasVertexAlpha = false;
    }
    for (const material of model.materials) {
      if (material.transparencyMode === Material.MATERIAL_OPAQUE) material.transparencyMode = null;
    }
    this.ownClips.set(key, model.animationGroups.map(clipOf));
    if (this.bodyLook.rim) for (const material of model.materials) attachRimLight(material);
    if (!hasHandsToFit(key)) model.meshes.forEach(freeVertices);
    return true;
  }

  private async loadProp(key: string): Promise<void> {
    const model = await this.file(`/assets/${resolvePropPath(key, this.lowDetail)}`);
    if (model) this.props.set(key, model);
  }

  private file(path: string): Promise<AssetContainer | null> {
    let file = this.files.get(path);
    if (!file) {
      file = this.load(path);
      this.files.set(path, file);
      void file.then((model) => model || this.forgetLater(path));
    }
    return file;
  }

  private forgetLater(path: string): void {
    const failures = this.failures.get(path) ?? 0;
    this.failures.set(path, failures + 1);
    const forget = () => {
      this.files.delete(path);
      this.forgotten++;
      const { waiting } = this;
      this.waiting = [];
      for (const ask of waiting) ask();
    };
    setTimeout(forget, Math.min(PAUSE_MS.first * 2 ** failures, PAUSE_MS.longest));
  }

  private async load(path: string): Promise<AssetContainer | null> {
    try {
      const model = await loadModelFile(path, this.scene);
      if (!model) return null;
      for (const group of model.animationGroups) group.stop(); // the loader has started the first one
      packClips(model);
      return model;
    } catch (error) {
      if (!this.failures.has(path)) console.warn("Model yüklenemedi:", path, error);
      return null;
    }
  }

  private copy(model: AssetContainer, name: string, ownMaterials = false): ModelCopy {
    const copy = copyModel(model, name, this.scene, ownMaterials);
    for (const mesh of copy.meshes) mesh.isPickable = false;
    return copy;
  }

  private measure(name: string, node: TransformNode): { height: number; minY: number } {
    let size = this.natural.get(name);
    if (!size) {
      const { min, max } = node.getHierarchyBoundingVectors(true);
      size = { height: Math.max(0.01, max.y - min.y), minY: min.y };
      this.natural.set(name, size);
    }
    return size;
  }
}

function clipOf({ name, from, to, targetedAnimations }: AnimationGroup): ClipData {
  const tracks = targetedAnimations.map(({ target, animation }) => ({
    bone: (target as TransformNode).name,
    animation,
  }));
  return { name: withoutArmature(name), from, to, tracks };
}

/**
 * Updates the skeleton only after a clip has moved the bones. The engine would do it in every frame, even for guards
 * and tethered horses, which never move.
 */
function bendWithClips(skeleton: Skeleton, pose: Pose): void {
  const prepare = skeleton.prepare.bind(skeleton);
  let shown = -1;
  skeleton.prepare = (always) => {
    if (shown === pose.changes && !always) return;
    shown = pose.changes;
    prepare(true);
  };
}

/**
 * Gives the hand slots the same scale on all bodies, whatever scale their bones have, so that held items are equally
 * large.
 */
function fitSlots(root: TransformNode, nodes: ReadonlyMap<string, TransformNode>): void {
  for (const name of ["handslot.r", "handslot.l"]) {
    const slot = nodes.get(name);
    if (!slot) continue;
    refreshWorldMatrix(slot);
    const current = Math.abs(slot.absoluteScaling.y) || 1; // may be negative, because the loader mirrors models
    slot.scaling.scaleInPlace((HAND_SLOT_SCALE * root.scaling.y) / current);
  }
}

function refreshWorldMatrix(node: TransformNode): void {
  if (node.parent instanceof TransformNode) refreshWorldMatrix(node.parent);
  node.computeWorldMatrix(true);
}
