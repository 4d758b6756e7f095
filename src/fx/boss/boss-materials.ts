/** The paints of boss fights: made once each, shared by every mark. */
import type { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { Scene } from "@babylonjs/core/scene";
import { effectMaterial, type FxBlend } from "#fx/effect-material";
import type { ParticleTextures } from "#world/particles/particle-textures";
import type { Rgb } from "#world/scene/rgb";

export interface BossPaint {
  color: Rgb;
  alpha: number;
  blend: FxBlend;
  /** A higher one lies over the lower ones on the same ground. */
  layer: number;
  texture?: string;
}

/**
 * `alphaIndex` of marks on the ground, to which the layer is added. So a mark is drawn after the ground's own soils and
 * paths, and its parts, which are equally far from the camera, in the order of their layers.
 */
export const ON_GROUND = 20;

export class BossMaterials {
  private readonly materials = new Map<string, StandardMaterial>();
  /** Materials that are mixed with the frame behind them, and their intended opacities. */
  private readonly laidOver: { material: StandardMaterial; alpha: number }[] = [];
  private linear = false;

  constructor(
    readonly scene: Scene,
    private readonly textures: ParticleTextures,
  ) {}

  get(name: string, { color, alpha, blend, layer, texture }: BossPaint): StandardMaterial {
    let material = this.materials.get(name);
    if (!material) {
      const loaded = texture ? this.textures.get(texture) : null;
      material = effectMaterial(this.scene, `bossFx_${name}`, color, blend, loaded);
      material.alpha = alpha;
      material.zOffset = -2 * layer;
      if (blend === "mix") {
        this.laidOver.push({ material, alpha });
        material.alpha = this.linearAlpha(alpha);
      }
      this.materials.set(name, material);
    }
    return material;
  }

  /** @frame Blending in linear light makes a dark mark fainter than it was meant to be. */
  syncBlend(): void {
    const linear = this.scene.imageProcessingConfiguration.applyByPostProcess;
    if (linear === this.linear) return;
    this.linear = linear;
    for (const { material, alpha } of this.laidOver) material.alpha = this.linearAlpha(alpha);
  }

  private linearAlpha(alpha: number): number {
    return this.linear ? 1 - (1 - alpha) ** 2.2 : alpha;
  }
}

/** Nobody can click on an effect, and it throws no shadow. */
export function asEffect<M extends AbstractMesh>(mesh: M, material: StandardMaterial): M {
  mesh.material = material;
  mesh.isPickable = false;
  mesh.receiveShadows = false;
  mesh.alwaysSelectAsActiveMesh = true;
  return mesh;
}
