/** The rotating ring under the selected monster or player. */

import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { DynamicTexture } from "@babylonjs/core/Materials/Textures/dynamicTexture";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { CreateGround } from "@babylonjs/core/Meshes/Builders/groundBuilder";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { Scene } from "@babylonjs/core/scene";
import type { EntityId } from "#shared/protocol/words";
import { attachTerrainDrape } from "#world/materials/terrain-drape";
import type { EntityContext } from "./entity-context";

const MONSTER_COLOR = new Color3(1, 0.3, 0.2);
const PLAYER_COLOR = new Color3(1, 0.86, 0.5);
const SIZE = 256;
const RADIUS = 102.4;

export class TargetRing {
  private targetId: EntityId | null = null;
  private ring: { mesh: Mesh; material: StandardMaterial } | null = null;

  constructor(private readonly ctx: EntityContext) {}

  /** @frame `id`: a monster or a player. */
  setTarget(id: EntityId | null): void {
    this.targetId = id;
  }

  get shown(): boolean {
    return this.ring?.mesh.isEnabled(false) ?? false;
  }

  /** @frame Call it after the outlines are updated, and before the avatars. */
  update(now: number): void {
    const id = this.targetId;
    const monster = id === null ? undefined : this.ctx.monsters.get(id);
    const target = monster ?? (id === null ? undefined : this.ctx.players.get(id));
    if (!target || target.state.dead || !target.avatar.root.isEnabled(false)) {
      if (this.ring?.mesh.isEnabled(false)) this.ring.mesh.setEnabled(false);
      return;
    }
    this.ring ??= buildRing(this.ctx.scene);
    const { mesh, material } = this.ring;
    const beat = Math.sin(now / 260);
    const size = Math.max(1.9, target.avatar.height * 1.3) * (1 + 0.035 * beat);
    const { x, y, z } = target.avatar.root.position;
    mesh.position.set(x, y + 0.1, z);
    mesh.rotation.y = now / 1400;
    mesh.scaling.set(size, 1, size);
    material.emissiveColor = monster ? MONSTER_COLOR : PLAYER_COLOR;
    material.alpha = 0.8 + 0.15 * beat;
    if (!mesh.isEnabled(false)) mesh.setEnabled(true);
  }

  dispose(): void {
    this.ring?.mesh.dispose(false, true);
    this.ring = null;
  }
}

function buildRing(scene: Scene): { mesh: Mesh; material: StandardMaterial } {
  const texture = new DynamicTexture("targetRingTex", SIZE, scene, true);
  texture.hasAlpha = true;
  texture.wrapU = texture.wrapV = Texture.CLAMP_ADDRESSMODE;
  paintRing(texture.getContext() as CanvasRenderingContext2D);
  texture.update();

  const material = new StandardMaterial("targetRingMat", scene);
  material.diffuseColor = material.specularColor = new Color3(0, 0, 0);
  material.disableLighting = true;
  material.opacityTexture = texture;
  material.backFaceCulling = false;
  material.disableDepthWrite = true;
  material.fogEnabled = false;
  material.zOffset = -4;
  attachTerrainDrape(material);

  const mesh = CreateGround("targetRing", { width: 1, height: 1, subdivisions: 6 }, scene);
  mesh.material = material;
  mesh.isPickable = false;
  mesh.receiveShadows = false;
  mesh.alwaysSelectAsActiveMesh = true;
  mesh.setEnabled(false);
  return { mesh, material };
}

function paintRing(pen: CanvasRenderingContext2D): void {
  const middle = SIZE / 2;
  pen.translate(middle, middle);
  const band = pen.createRadialGradient(0, 0, 76.8, 0, 0, middle);
  band.addColorStop(0, "rgba(255, 255, 255, 0)");
  band.addColorStop(0.7, "rgba(255, 255, 255, 0.22)");
  band.addColorStop(1, "rgba(255, 255, 255, 0)");
  pen.fillStyle = band;
  pen.fillRect(-middle, -middle, SIZE, SIZE);

  pen.strokeStyle = pen.fillStyle = "#fff";
  pen.lineCap = "round";
  pen.lineWidth = 9;
  for (let quarter = 0; quarter < 4; quarter++) {
    const from = (quarter * Math.PI) / 2 + 0.22;
    pen.beginPath();
    pen.arc(0, 0, RADIUS, from, from + Math.PI / 2 - 0.44);
    pen.stroke();
  }
  pen.globalAlpha = 0.75;
  pen.lineWidth = 3;
  pen.beginPath();
  pen.arc(0, 0, 84.48, 0, Math.PI * 2);
  pen.stroke();

  pen.globalAlpha = 1;
  for (let quarter = 0; quarter < 4; quarter++) {
    pen.save();
    pen.rotate((quarter * Math.PI) / 2);
    pen.translate(RADIUS, 0);
    pen.beginPath();
    pen.moveTo(-16, 0);
    pen.lineTo(4, -9);
    pen.lineTo(4, 9);
    pen.fill();
    pen.restore();
  }
}
