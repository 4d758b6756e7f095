/**
 * The colour grade of a land, and the post-processing passes that the quality allows.
 * @engine Colours, bloom or shade are wrong on high and ultra when this no longer fits.
 */
import type { ArcRotateCamera } from "@babylonjs/core/Cameras/arcRotateCamera";
import { Constants } from "@babylonjs/core/Engines/constants";
import { ColorCurves } from "@babylonjs/core/Materials/colorCurves";
import { ImageProcessingConfiguration } from "@babylonjs/core/Materials/imageProcessingConfiguration";
import { DefaultRenderingPipeline } from "@babylonjs/core/PostProcesses/RenderPipeline/Pipelines/defaultRenderingPipeline";
import { SSAO2RenderingPipeline } from "@babylonjs/core/PostProcesses/RenderPipeline/Pipelines/ssao2RenderingPipeline";
import type { Scene } from "@babylonjs/core/scene";
import type { Quality } from "#shared/protocol/words";
import { graphicsPreset, type MaterialSet, type PostPreset } from "./graphics-presets";
import { PBR_MULTIPLIERS, type ThemeLook } from "./map-themes";

const TONE_MAPPING: Readonly<Record<MaterialSet, number>> = {
  legacy: ImageProcessingConfiguration.TONEMAPPING_ACES,
  pbr: ImageProcessingConfiguration.TONEMAPPING_KHR_PBR_NEUTRAL,
};
const SSAO_TUNING = { base: 0.2, maxZ: 90 };

export class PostProcessing {
  private quality: Quality | null = null;
  private pipeline: DefaultRenderingPipeline | null = null;
  private ssao: SSAO2RenderingPipeline | null = null;

  /** The materials stay those of the first quality until the page is loaded again. */
  constructor(
    private readonly scene: Scene,
    private readonly camera: ArcRotateCamera,
    private readonly look: ThemeLook,
    quality: Quality,
    private readonly materials: MaterialSet,
  ) {
    const { grade, split } = look;
    const processing = scene.imageProcessingConfiguration;
    processing.exposure = grade.exposure * (materials === "pbr" ? PBR_MULTIPLIERS.exposure : 1);
    processing.contrast = grade.contrast;
    processing.toneMappingEnabled = true;
    processing.toneMappingType = TONE_MAPPING[materials];
    const curves = new ColorCurves();
    curves.globalSaturation = grade.saturation;
    curves.shadowsHue = split.shadowsHue;
    curves.shadowsDensity = split.shadowsDensity;
    curves.highlightsHue = split.highlightsHue;
    curves.highlightsDensity = split.highlightsDensity;
    processing.colorCurves = curves;
    processing.colorCurvesEnabled =
      grade.saturation !== 0 || split.shadowsDensity !== 0 || split.highlightsDensity !== 0;
    processing.vignetteWeight = grade.vignette;
    processing.vignetteCameraFov = 0.8;
    this.setQuality(quality);
  }

  setQuality(quality: Quality): void {
    if (quality === this.quality) return;
    this.quality = quality;
    const { post } = graphicsPreset(quality);
    const processing = this.scene.imageProcessingConfiguration;
    processing.vignetteEnabled = post.vignette && this.look.grade.vignette > 0;
    this.dispose();
    if (!post.pipeline) {
      processing.applyByPostProcess = false;
      return;
    }
    const webgl2 = this.scene.getEngine().version >= 2;
    // before the other passes: it darkens the frame that they grade
    if (post.ssao && webgl2) this.ssao = this.buildSsao(post.ssao);
    this.pipeline = this.buildPipeline(post, webgl2);
  }

  get passes(): number {
    return this.passNames.length;
  }

  /** In the order in which they run. */
  get passNames(): string[] {
    return this.camera._postProcesses.flatMap((pass) => pass?.name ?? []);
  }

  get hasSsao(): boolean {
    return this.ssao !== null;
  }

  dispose(): void {
    this.ssao?.dispose(false);
    this.pipeline?.dispose();
    this.ssao = this.pipeline = null;
  }

  private buildPipeline(post: PostPreset, webgl2: boolean): DefaultRenderingPipeline {
    const { bloom } = this.look;
    const wideRange = this.scene.getEngine().getCaps().textureFloatRender;
    const pipeline = new DefaultRenderingPipeline("gfx", wideRange, this.scene, [this.camera]);
    pipeline.samples = webgl2 ? post.msaa : 1;
    pipeline.fxaaEnabled = post.fxaa;
    pipeline.bloomEnabled = post.bloom && bloom.weight > 0;
    pipeline.bloomScale = 0.5;
    pipeline.bloomKernel = 64;
    pipeline.bloomWeight = bloom.weight;
    pipeline.bloomThreshold = bloom.threshold * (this.materials === "pbr" ? PBR_MULTIPLIERS.bloomThreshold : 1);
    pipeline.imageProcessingEnabled = true;
    pipeline.depthOfFieldEnabled = false;
    pipeline.chromaticAberrationEnabled = false;
    pipeline.grainEnabled = false;
    pipeline.sharpenEnabled = post.sharpen > 0;
    if (pipeline.sharpenEnabled) {
      pipeline.sharpen.edgeAmount = post.sharpen;
      pipeline.sharpen.colorAmount = 1;
    }
    return pipeline;
  }

  private buildSsao(settings: NonNullable<PostPreset["ssao"]>): SSAO2RenderingPipeline | null {
    if (!SSAO2RenderingPipeline.IsSupported) return null;
    try {
      const ratios = { ssaoRatio: settings.ratio, blurRatio: settings.blurRatio };
      // it draws the whole frame before grading: with eight bits a colour, dark areas would show steps
      const { textureHalfFloatRender } = this.scene.getEngine().getCaps();
      const type = textureHalfFloatRender ? Constants.TEXTURETYPE_HALF_FLOAT : Constants.TEXTURETYPE_UNSIGNED_BYTE;
      const ssao = new SSAO2RenderingPipeline("ssao", this.scene, ratios, [this.camera], false, type);
      ssao.samples = settings.samples;
      ssao.totalStrength = settings.strength;
      ssao.radius = settings.radius;
      ssao.base = SSAO_TUNING.base;
      ssao.maxZ = SSAO_TUNING.maxZ;
      ssao.expensiveBlur = true;
      return ssao;
    } catch (error) {
      console.warn("SSAO kapalı (desteklenmiyor):", error);
      return null;
    }
  }
}
