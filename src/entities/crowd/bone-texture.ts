/** The bones of everybody in the crowd, in one texture with a row for each body: one upload instead of hundreds. */
import { BakedVertexAnimationManager } from "@babylonjs/core/BakedVertexAnimation/bakedVertexAnimationManager";
import { Constants } from "@babylonjs/core/Engines/constants";
import type { Engine } from "@babylonjs/core/Engines/engine";
import { ShaderStore } from "@babylonjs/core/Engines/shaderStore";
import { RawTexture } from "@babylonjs/core/Materials/Textures/rawTexture";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { bakedVertexAnimationDeclaration } from "@babylonjs/core/Shaders/ShadersInclude/bakedVertexAnimationDeclaration";
import type { Scene } from "@babylonjs/core/scene";

// Phones may round what they read from a texture that asks for no precision, and the bodies would tremble.
const { name, shader } = bakedVertexAnimationDeclaration;
ShaderStore.IncludesShadersStore[name] = shader.replace("uniform sampler2D", "uniform highp sampler2D");

/** Dragons and scorpions have the most. */
const MOST_BONES = 40;
const ROW_SIZE = MOST_BONES * 16;
const FIRST_ROWS = 128;

/** The bones of a body, as the shaders read them. */
export interface Pose {
  readonly matrices: Float32Array;
  /** Goes up with each change. */
  readonly changes: number;
}

export class BoneTexture {
  /** What the shaders of the engine read bones with; each instance of a mesh names its row. */
  readonly reader: BakedVertexAnimationManager;
  private rows = 0;
  private values = new Float32Array(0);
  /** Whose bones are in each row, and from which of their changes: many stand still. */
  private readonly owners: Pose[] = [];
  private readonly versions: number[] = [];
  private changed = false;

  constructor(private readonly scene: Scene) {
    this.reader = new BakedVertexAnimationManager(scene);
    this.grow(FIRST_ROWS);
  }

  /** @frame Before the others. */
  begin(): void {
    this.rows = 0;
  }

  /** @frame The row in which the matrices are found; -1 where they do not fit. */
  add(pose: Pose): number {
    const { matrices, changes } = pose;
    if (matrices.length > ROW_SIZE + 16) return -1; // the engine adds one that no vertex asks for
    if ((this.rows + 1) * ROW_SIZE > this.values.length) this.grow(this.rows * 2);
    const row = this.rows++;
    if (this.owners[row] === pose && this.versions[row] === changes) return row;
    this.owners[row] = pose;
    this.versions[row] = changes;
    this.changed = true;
    this.values.set(matrices.length > ROW_SIZE ? matrices.subarray(0, ROW_SIZE) : matrices, row * ROW_SIZE);
    return row;
  }

  /** @frame After the others. */
  end(): void {
    const texture = this.reader.texture?.getInternalTexture();
    this.owners.length = this.versions.length = this.rows; // else they would keep whoever has gone
    if (!this.changed || !texture) return;
    this.changed = false;
    (this.scene.getEngine() as Engine).updateTextureData(texture, this.values, 0, 0, ROW_SIZE / 4, this.rows);
  }

  dispose(): void {
    this.reader.dispose(true);
  }

  private grow(rows: number): void {
    const values = new Float32Array(rows * ROW_SIZE);
    values.set(this.values);
    this.values = values;
    this.reader.texture?.dispose();
    this.reader.texture = RawTexture.CreateRGBATexture(
      values,
      ROW_SIZE / 4,
      rows,
      this.scene,
      false,
      false,
      Texture.NEAREST_SAMPLINGMODE,
      Constants.TEXTURETYPE_FLOAT,
    );
  }
}
