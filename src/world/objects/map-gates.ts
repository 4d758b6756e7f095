/** Old portals that lead to other maps. The server decides who may pass. */
import { placeLabel } from "#platform/page/place-label";
import { groundDistance } from "#shared/ground-distance";
import "./map-gates.css";
import type { AssetContainer } from "@babylonjs/core/assetContainer";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import { CreatePlane } from "@babylonjs/core/Meshes/Builders/planeBuilder";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Scene } from "@babylonjs/core/scene";
import { appendEl } from "#platform/page/elements";
import type { Send } from "#platform/server/room-link";
import { gateLabel } from "#shared/layout/map-places";
import type { MapGateInfo } from "#shared/protocol/catalogue/map-info";
import type { Point } from "#shared/protocol/words";
import { groundHeight } from "#world/ground/ground-height";
import { legacyMaterialFrom } from "#world/materials/world-materials";
import { loadModelFile } from "#world/scene/load-model-file";
import { clickedMesh } from "./clicked-mesh";

export interface MapGatesOptions {
  scene: Scene;
  gates: readonly MapGateInfo[];
  /** Metres within which a gate can be used. */
  range: number;
  /** Where the name tags go. */
  labels: HTMLElement;
  /** Coarse models. */
  low: boolean;
  send: Send;
  pos(): Readonly<Point> | null;
  /** 1 while unknown. */
  level(): number;
  notice(text: string, kind: "info" | "error"): void;
  /** To the screen; false behind the camera. */
  project(x: number, height: number, z: number, out: { x: number; y: number }): boolean;
  /** Name of the key that uses things. */
  key(): string;
}

const GATE_MODEL_SCALE = 1.2;
/** Metres, before the scale. */
const GATE_PLANE = { width: 2.7, height: 4.3, middle: 2.75 };
/** Radius on which a gate looks for its lowest ground. */
const FOOT_RADIUS = 3;
/** Metres. */
const GATE_TAG_HEIGHT = 5.6;
const GATE_TAG_RANGE = 45;
const GATE_SWIRL_RANGE = 70;
/**
 * Highest place of a gate's name tag on the screen: near a gate its top is out of sight, and the tag stays below the
 * frames at the upper edge. In pixels; on small screens a share of their height.
 */
const TAG_TOP = { most: 150, share: 0.28 };
const SURFACE_TEXTURE = "/assets/portal/portal_surface.jpg";

export function gateFiles(low: boolean): [model: string, texture: string] {
  return [`/assets/portal/old_portal${low ? "_low" : ""}.glb`, SURFACE_TEXTURE];
}

interface Gate {
  info: MapGateInfo;
  swirl: Texture;
  tag: HTMLElement;
  hint: HTMLElement;
  hintText: string;
}

export class MapGates {
  private readonly gates: Gate[] = [];
  private readonly owners = new Map<AbstractMesh, Gate>();
  private readonly screen = { x: 0, y: 0 };

  constructor(private readonly options: MapGatesOptions) {
    if (options.gates.length === 0) return;
    void this.build();
    options.scene.onBeforeRenderObservable.add(() => this.frame(performance.now() / 1000));
  }

  /** Whether a gate is close enough to pass. */
  nearGate(): boolean {
    return this.near() !== null;
  }

  /** True when the key press was for a gate. */
  interact(): boolean {
    const gate = this.near();
    if (gate) this.pass(gate.info);
    return gate !== null;
  }

  /** True when a gate was clicked; page pixels. `within`: metres along the ground from the camera. */
  worldClick(x: number, y: number, within: number): boolean {
    const { scene, range, notice, pos } = this.options;
    if (this.gates.length === 0) return false;
    const mesh = clickedMesh(scene, x, y, within, (mesh) => this.owners.has(mesh));
    const gate = mesh && this.owners.get(mesh);
    if (!gate) return false;
    const own = pos();
    if (own && groundDistance(gate.info.x - own.x, gate.info.z - own.z) <= range) this.pass(gate.info);
    else notice("Geçide yaklaş", "info");
    return true;
  }

  private near(): Gate | null {
    const own = this.options.pos();
    let best = this.options.range;
    let nearest: Gate | null = null;
    if (!own) return null;
    for (const gate of this.gates) {
      const distance = groundDistance(gate.info.x - own.x, gate.info.z - own.z);
      if (distance > best || (nearest && distance === best)) continue;
      best = distance;
      nearest = gate;
    }
    return nearest;
  }

  private pass({ id, targetName, minLevel }: MapGateInfo): void {
    const { level, notice, send } = this.options;
    if (level() < minLevel) {
      notice(`Bu geçit için en az Sv. ${minLevel} olmalısın`, "error");
      return;
    }
    notice(`${targetName} yolu açılıyor…`, "info");
    send("mapGate", { gateId: id });
  }

  private frame(seconds: number): void {
    const own = this.options.pos();
    if (!own) return;
    const level = this.options.level();
    for (let k = 0; k < this.gates.length; k++) {
      const gate = this.gates[k]!;
      const distance = groundDistance(gate.info.x - own.x, gate.info.z - own.z);
      if (distance < GATE_SWIRL_RANGE) {
        gate.swirl.wAng = seconds * 0.6;
        gate.swirl.uOffset = Math.sin(seconds * 0.4) * 0.05;
      }
      this.moveTag(gate, distance);
      this.writeHint(gate, distance, level);
    }
  }

  private moveTag(gate: Gate, distance: number): void {
    const { info, tag } = gate;
    const shown = distance < GATE_TAG_RANGE && this.options.project(info.x, GATE_TAG_HEIGHT, info.z, this.screen);
    if (tag.hidden === shown) tag.hidden = !shown;
    if (!shown) return;
    const top = Math.min(TAG_TOP.most, innerHeight * TAG_TOP.share);
    if (distance <= this.options.range) this.screen.y = Math.max(top, this.screen.y);
    placeLabel(tag, this.screen);
  }

  private writeHint(gate: Gate, distance: number, level: number): void {
    const { minLevel } = gate.info;
    const locked = level < minLevel;
    const text = locked
      ? `Sv. ${minLevel} gerekli`
      : distance <= this.options.range
        ? `[${this.options.key()}] Geç`
        : "";
    if (text === gate.hintText) return;
    gate.hintText = text;
    gate.hint.textContent = text;
    gate.hint.hidden = text === "";
    gate.tag.classList.toggle("locked", locked);
  }

  private async build(): Promise<void> {
    const { scene, low, gates } = this.options;
    const [path] = gateFiles(low);
    let model: AssetContainer | null = null;
    try {
      model = await loadModelFile(path, scene);
    } catch (error) {
      console.warn("Geçit modeli yüklenemedi:", path, error);
    }
    if (scene.isDisposed) return;
    const surface = buildSurface(scene);
    for (const info of gates) this.gates.push(this.buildGate(info, model, surface));
  }

  private buildGate(info: MapGateInfo, model: AssetContainer | null, surface: StandardMaterial): Gate {
    const { scene, labels, low } = this.options;
    const { id, x, z, yaw } = info;
    const root = new TransformNode(`gate_${id}`, scene);
    root.position.set(x, lowestGround(x, z), z);
    root.rotation.y = yaw;
    root.scaling.setAll(GATE_MODEL_SCALE);

    const swirl = new Texture(SURFACE_TEXTURE, scene);
    swirl.getAlphaFromRGB = true;
    const material = surface.clone(`gate-surface-${id}`);
    material.emissiveTexture = material.opacityTexture = swirl;
    const { width, height, middle } = GATE_PLANE;
    const plane = CreatePlane(`gate-plane-${id}`, { width, height }, scene);
    plane.position.y = middle;
    plane.parent = root;
    plane.material = material;

    const tag = appendEl("div", "nametag npc gate-tag", labels);
    tag.hidden = true;
    appendEl("span", "nametag-name", tag, gateLabel(info));
    const hint = appendEl("span", "gate-hint", tag);
    hint.hidden = true;

    const gate: Gate = { info, swirl, tag, hint, hintText: "" };
    this.owners.set(plane, gate);
    if (model) {
      const turn = new TransformNode(`gate_turn_${id}`, scene);
      turn.parent = root;
      turn.rotation.y = Math.PI / 2;
      const copy = model.instantiateModelsToScene((name) => `${name}_${id}`, false, { doNotInstantiate: true });
      for (const node of copy.rootNodes) node.parent = turn;
      for (const mesh of turn.getChildMeshes(false)) {
        mesh.isPickable = true;
        mesh.receiveShadows = false;
        if (low && mesh.material instanceof PBRMaterial) mesh.material = legacyMaterialFrom(scene, mesh.material);
        this.owners.set(mesh, gate);
      }
    }
    return gate;
  }
}

function buildSurface(scene: Scene): StandardMaterial {
  const material = new StandardMaterial("gate-surface", scene);
  material.disableLighting = true;
  material.diffuseColor = material.specularColor = Color3.Black();
  material.emissiveColor = new Color3(0.55, 0.85, 1.25);
  material.alpha = 0.92;
  material.backFaceCulling = false;
  return material;
}

function lowestGround(x: number, z: number): number {
  let lowest = groundHeight(x, z);
  for (let k = 0; k < 8; k++) {
    const angle = (k * Math.PI) / 4;
    lowest = Math.min(lowest, groundHeight(x + FOOT_RADIUS * Math.cos(angle), z + FOOT_RADIUS * Math.sin(angle)));
  }
  return lowest;
}
