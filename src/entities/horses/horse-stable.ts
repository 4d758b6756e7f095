/** Creates horses of every coat. All horses with the same coat share a material. */
import type { Material } from "@babylonjs/core/Materials/material";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import type { Scene } from "@babylonjs/core/scene";
import type { CharacterInstance, ModelCache } from "#entities/models/model-cache";
import { HORSE_MODELS } from "#entities/models/model-catalogue";
import { copyMaterial } from "#world/materials/copy-material";
import { type CoatLook, coatLook, coatTexturePath } from "./horse-coats";

export class HorseStable {
  /** Materials of the coats, by texture. */
  private readonly coats = new Map<string, Material>();
  /** Original materials of the model files, by model key. */
  private readonly shipped = new Map<string, Material>();
  /** What each horse wears, or will as soon as the picture has come. */
  private readonly worn = new WeakMap<CharacterInstance, Material>();

  constructor(
    private readonly models: ModelCache,
    private readonly scene: Scene,
    private readonly lowDetail: () => boolean = () => false,
  ) {}

  /** For tests: how many coat materials exist. */
  get count(): number {
    return this.coats.size;
  }

  /** Model key of the coat. Here and below, an unknown coat counts as the brown one. */
  modelOf(coat: string): string {
    return coatLook(coat).model;
  }

  /** Null if the model isn't loaded yet. */
  make(coat: string, scale = 1): CharacterInstance | null {
    const { model } = coatLook(coat);
    const horse = this.models.character(model, HORSE_MODELS.get(model)!.height * scale);
    if (!horse) return null;
    for (const mesh of horse.meshes) mesh.receiveShadows = true;
    this.dress(horse, coat);
    return horse;
  }

  dress(horse: CharacterInstance, coat: string): void {
    const look = coatLook(coat);
    const dressed = horse.meshes.filter((mesh) => mesh.material);
    const shipped = this.shipped.get(look.model) ?? dressed[0]?.material;
    if (!shipped) return;
    this.shipped.set(look.model, shipped);
    const material = this.material(look, shipped);
    this.worn.set(horse, material);
    const wear = (worn: Material) => {
      for (const mesh of dressed) mesh.material = worn;
    };
    const texture = material === shipped ? null : ((material as PBRMaterial).albedoTexture as Texture);
    if (!texture || texture.isReady()) {
      wear(material);
      return;
    }
    // Without its texture, the horse would be invisible, and its rider would sit in the air.
    wear(shipped);
    texture.onLoadObservable.addOnce(() => {
      if (this.worn.get(horse) === material) wear(material);
    });
  }

  private material(look: CoatLook, shipped: Material): Material {
    if (look.tex === HORSE_MODELS.get(look.model)?.ownTex || !(shipped instanceof PBRMaterial)) return shipped;
    let coat = this.coats.get(look.tex);
    if (!coat) {
      coat = this.paint(look, shipped);
      this.coats.set(look.tex, coat);
    }
    return coat;
  }

  private paint(look: CoatLook, shipped: PBRMaterial): Material {
    const texture = new Texture(coatTexturePath(look, this.lowDetail()), this.scene, false, false);
    return copyMaterial(shipped, `horseLook_${look.tex}`, (coat) => {
      coat.albedoTexture = texture;
      if (!look.ember) return;
      coat.emissiveTexture = texture;
      coat.emissiveColor.set(0.16, 0.06, 0.02);
    });
  }
}
