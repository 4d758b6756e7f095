/**
 * Materials of the ground. A photo is put on when it has come: the engine draws nothing while a material waits for one.
 * Until then the layer shows its tint, and its painted texture where the photo fails.
 */
import type { Material } from "@babylonjs/core/Materials/material";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import type { Scene } from "@babylonjs/core/scene";
import type { Quality } from "#shared/protocol/words";
import { attachCloudShade } from "#world/materials/attach-plugins";
import { LavaPlugin } from "#world/materials/plugins/lava-plugin";
import { type GroundLayer, layerFolder } from "#world/materials/texture-sets";
import { graphicsPreset } from "#world/scene/graphics-presets";
import { PBR_MULTIPLIERS } from "#world/scene/map-themes";
import { edgeFadeTexture, glossTexture, macroTexture, noiseTexture, type PaintedGround } from "./ground-textures";

export interface GroundSurface {
  name: string;
  /** Null for painted ground. */
  layer: GroundLayer | null;
  painted: PaintedGround;
  /** Transparent at its rims. */
  fades: boolean;
  roughness: number;
}

type LayerMaterial = PBRMaterial | StandardMaterial;

/** Smoother layers get a roughness that changes from place to place. */
const GLOSS_BELOW = 0.8;
const GROUND_NORMAL_LEVEL = 0.6;
const PBR_GLOW_COLOR = new Color3(2.6, 1.1, 0.5);

let warned = false;

export class GroundMaterials {
  private readonly pbr: boolean;
  private anisotropy: number;
  private readonly photos = new Map<string, Promise<Texture | null>>();
  private readonly normalMaps = new Map<string, Promise<Texture | null>>();
  private readonly failedNormalMaps = new Set<string>();
  private readonly made = new Map<string, Texture>();
  private readonly layers: { material: LayerMaterial; normal: string }[] = [];

  constructor(
    private readonly scene: Scene,
    quality: Quality,
  ) {
    const { materials, anisotropy } = graphicsPreset(quality).world;
    this.pbr = materials === "pbr";
    this.anisotropy = anisotropy;
  }

  layerMaterial(surface: GroundSurface): Material {
    const material = this.pbr ? this.pbrLayerMaterial(surface) : this.legacyLayerMaterial(surface);
    if (surface.fades) {
      material.opacityTexture = this.shared("edge", () => edgeFadeTexture(this.scene));
    }
    const { layer } = surface;
    if (layer?.normal) this.layers.push({ material, normal: layerFolder(layer) + layer.normal });
    return material;
  }

  /** Sharpness at a distance and normal maps; all else stays as it was built. */
  applyGroundQuality(quality: Quality): void {
    const { anisotropy, groundNormals } = graphicsPreset(quality).world;
    this.anisotropy = anisotropy;
    for (const loading of [...this.photos.values(), ...this.normalMaps.values()]) {
      void loading.then((texture) => {
        if (texture) texture.anisotropicFilteringLevel = anisotropy;
      });
    }
    if (groundNormals) {
      for (const { normal } of this.layers) this.loadNormalMap(normal);
      return;
    }
    for (const { material } of this.layers) material.bumpTexture = null;
    for (const map of this.normalMaps.values()) void map.then((texture) => texture?.dispose());
    this.normalMaps.clear();
  }

  private pbrLayerMaterial({ name, layer, painted, fades, roughness }: GroundSurface): PBRMaterial {
    const material = new PBRMaterial(name, this.scene);
    const level = PBR_MULTIPLIERS.albedo;
    const paint = (): void => {
      material.albedoColor = new Color3(level, level, level);
      material.albedoTexture = this.paintedTexture(painted);
    };
    if (layer) {
      material.albedoColor = new Color3(...layer.tint).scale(level);
      void this.groundTexture(layerFolder(layer) + layer.color).then((photo) => {
        if (photo) material.albedoTexture = photo;
        else paint();
      });
      this.addGlow(material, layer);
    } else paint();

    const tile = layer?.tile ?? 5;
    material.lightmapTexture = this.shared(`variation${tile}`, () => macroTexture(this.scene, tile));
    material.useLightmapAsShadowmap = true;
    material.metallic = 0;
    material.roughness = roughness;
    if (roughness < GLOSS_BELOW) {
      material.metallic = 1; // is multiplied by the texture's blue, which is 0
      material.roughness = Math.min(1, 2 * roughness);
      material.metallicTexture = this.shared(`gloss${tile}`, () => glossTexture(this.scene, tile));
      material.useRoughnessFromMetallicTextureGreen = true;
      material.useRoughnessFromMetallicTextureAlpha = false;
      material.useMetallnessFromMetallicTextureBlue = true;
    }
    // else reflections draw the rims that have just been faded out
    material.useRadianceOverAlpha = material.useSpecularOverAlpha = !fades;
    attachCloudShade(material);
    return material;
  }

  private legacyLayerMaterial({ name, layer, painted }: GroundSurface): StandardMaterial {
    const material = new StandardMaterial(name, this.scene);
    material.specularColor = new Color3(0.04, 0.04, 0.04);
    const paint = (): void => {
      material.diffuseColor = Color3.White();
      material.diffuseTexture = this.paintedTexture(painted);
    };
    if (layer) {
      material.diffuseColor = new Color3(...layer.tint);
      void this.groundTexture(layerFolder(layer) + layer.color).then((photo) => {
        if (photo) material.diffuseTexture = photo;
        else paint();
      });
      this.addGlow(material, layer);
    } else paint();
    const tile = layer?.tile ?? 5;
    material.ambientTexture = this.shared(`variation${tile}`, () => macroTexture(this.scene, tile));
    return material;
  }

  /** The colour comes with the texture: alone it would make all of the ground glow. */
  private addGlow(material: LayerMaterial, layer: GroundLayer): void {
    if (!layer.emission) return;
    if (material instanceof StandardMaterial) new LavaPlugin(material);
    void this.groundTexture(layerFolder(layer) + layer.emission).then((photo) => {
      if (!photo) return;
      material.emissiveTexture = photo;
      // else standard materials multiply the glow by the ground's texture, which is black in the glowing cracks
      if (material instanceof StandardMaterial) material.useEmissiveAsIllumination = true;
      else material.emissiveColor = PBR_GLOW_COLOR;
    });
  }

  /** One texture for each address; null when it fails. */
  private groundTexture(url: string): Promise<Texture | null> {
    let photo = this.photos.get(url);
    if (!photo) {
      photo = this.load(url).catch((error: unknown) => {
        if (!warned) console.warn("Zemin dokusu yüklenemedi, düz zemin kullanılıyor:", url, error);
        warned = true;
        return null;
      });
      this.photos.set(url, photo);
    }
    return photo;
  }

  private loadNormalMap(url: string): void {
    if (this.normalMaps.has(url) || this.failedNormalMaps.has(url)) return;
    const map = this.load(url).catch(() => {
      this.failedNormalMaps.add(url);
      return null;
    });
    this.normalMaps.set(url, map);
    void map.then((texture) => {
      if (!texture || this.normalMaps.get(url) !== map) return; // or the quality was lowered meanwhile
      texture.level = GROUND_NORMAL_LEVEL;
      texture.gammaSpace = false;
      for (const { material, normal } of this.layers) if (normal === url) material.bumpTexture = texture;
    });
  }

  private load(url: string): Promise<Texture> {
    return new Promise((resolve, reject) => {
      const loaded = (): void => {
        texture.anisotropicFilteringLevel = this.anisotropy;
        resolve(texture);
      };
      const failed = (message?: string, error?: unknown): void => {
        texture.dispose();
        reject(error ?? message);
      };
      const mode = Texture.TRILINEAR_SAMPLINGMODE;
      const texture = new Texture(url, this.scene, false, true, mode, loaded, failed);
    });
  }

  private paintedTexture(painted: PaintedGround): Texture {
    return this.shared(painted.name, () => noiseTexture(this.scene, painted));
  }

  private shared(key: string, make: () => Texture): Texture {
    let texture = this.made.get(key);
    if (!texture) {
      texture = make();
      this.made.set(key, texture);
    }
    return texture;
  }
}
