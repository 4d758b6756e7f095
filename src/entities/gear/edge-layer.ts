/**
 * Draws glowing meshes a second time into a texture, blurs it and adds it to the frame. Objects in front have to hide
 * the outlines. For that, the layer uses the depth buffer of the frame. If it can't, because the frame is drawn
 * directly to the screen, everything in view is drawn again.
 * @engine Glowing outlines are missing or cover what stands in front when this no longer fits.
 */
import { Constants } from "@babylonjs/core/Engines/constants";
import type { RenderTargetWrapper } from "@babylonjs/core/Engines/renderTargetWrapper";
import type { WebGLRenderTargetWrapper } from "@babylonjs/core/Engines/WebGL/webGLRenderTargetWrapper";
import { HighlightLayer } from "@babylonjs/core/Layers/highlightLayer";
import type { Effect } from "@babylonjs/core/Materials/effect";
import { ShaderMaterial } from "@babylonjs/core/Materials/shaderMaterial";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { SubMesh } from "@babylonjs/core/Meshes/subMesh";
import type { Scene } from "@babylonjs/core/scene";
import type { DrawList } from "#entities/crowd/draw-list";
import { INSTANCE_EDGE } from "#entities/crowd/instance-buffer";
import { ShapePass } from "#entities/crowd/shape-pass";
import { cacheReadiness } from "#world/scene/readiness-cache";

const CROWD_VERTEX = `
  precision highp float;
  attribute vec3 position;
  attribute vec4 ${INSTANCE_EDGE};
  #include<bonesDeclaration>
  #include<bakedVertexAnimationDeclaration>
  #include<instancesDeclaration>
  uniform mat4 viewProjection;
  varying vec4 vEdge;
  void main(void) {
    #include<instancesVertex>
    #include<bakedVertexAnimation>
    gl_Position = viewProjection * (finalWorld * vec4(position, 1.));
    gl_Position.z -= 1e-5 * gl_Position.w; // else z-fighting with the same mesh in the frame
    vEdge = ${INSTANCE_EDGE};
  }`;
const CROWD_FRAGMENT = `
  precision highp float;
  varying vec4 vEdge;
  void main(void) {
    gl_FragColor = vEdge;
  }`;

const MERGE_VERTEX = `
  attribute vec2 position;
  varying vec2 vUV;
  void main(void) {
    vUV = position * .5 + .5;
    gl_Position = vec4(position, 0., 1.);
  }`;
/** Adds the glow around the meshes, but not on them. */
const MERGE_FRAGMENT = `
  varying vec2 vUV;
  uniform sampler2D textureSampler;
  uniform sampler2D glowingSampler;
  void main(void) {
    if (texture2D(glowingSampler, vUV).a > .5) discard;
    vec4 edge = texture2D(textureSampler, vUV);
    float alpha = smoothstep(0., .1, edge.a);
    gl_FragColor = vec4(edge.rgb * alpha, alpha);
  }`;

/** Meshes that never hide a body: flat things on the ground, low plants, and the sky. */
const HIDES_NOBODY = /^(cover_|grass_|ground[A-Z]|eliteRing|bossRing|sky|veinGlint|real_(fern|flowers|env_))/;

/** A private method of the engine's effect layers. */
interface OutlineDrawer {
  _renderSubMesh(part: SubMesh, isTransparent?: boolean): void;
}

export class EdgeLayer extends HighlightLayer {
  /** The render target whose depth buffer the layer uses; null while it uses its own. */
  private target: RenderTargetWrapper | null = null;
  /** Material for instanced meshes, where each instance glows in its own colour. */
  private readonly crowdMaterial: ShaderMaterial;

  /**
   * `list`: returns the meshes to draw. `knowsHidden`: the layer has the frame's depth buffer, so the glowing meshes
   * are enough; otherwise all that may stand in front of them are needed as well.
   */
  constructor(scene: Scene, crowd: DrawList, list: (knowsHidden: boolean) => AbstractMesh[]) {
    super("gearEdge", scene, {
      mainTextureRatio: 1,
      blurTextureSizeRatio: 0.5,
      blurHorizontalSize: 16,
      blurVerticalSize: 16,
      alphaBlendingMode: Constants.ALPHA_ADD,
      isStroke: true,
    });
    this.crowdMaterial = new ShaderMaterial(
      "crowdEdge",
      scene,
      { vertexSource: CROWD_VERTEX, fragmentSource: CROWD_FRAGMENT },
      { attributes: ["position", INSTANCE_EDGE], uniforms: ["world", "viewProjection"] },
    );
    const { _thinEffectLayer: drawer } = this;
    drawer._isSubMeshReady = cacheReadiness(drawer._isSubMeshReady.bind(drawer));
    this.drawCrowdAtOnce(drawer as unknown as OutlineDrawer, crowd);
    // The engine would mark glowing meshes in the stencil buffer, which doesn't work for single instances.
    drawer._shouldRenderMesh = (mesh) => !HIDES_NOBODY.test(mesh.name);
    drawer.needStencil = () => false;
    drawer._numInternalDraws = () => 1;
    drawer._createMergeEffect = () => this.mergeEffect();
    drawer._internalCompose = (effect) => this.merge(effect);
    drawer.objectRenderer.getCustomRenderList = () => list(this.target !== null);
    this.onSizeChangedObservable.add(() => this.returnDepth());
  }

  addCrowd(mesh: AbstractMesh): void {
    mesh.setMaterialForRenderPass(this._thinEffectLayer.objectRenderer.renderPassId, this.crowdMaterial);
  }

  /** Called by the engine after the scene is drawn. */
  override render(): void {
    const target = this._engine._currentRenderTarget;
    if (target !== this.target) {
      this.returnDepth();
      if (target && this.canShare(target)) this.borrowDepth(target);
    } else if (target) this.drawGlowing(target);
    super.render();
  }

  override dispose(): void {
    this.returnDepth();
    this.crowdMaterial.dispose();
    super.dispose();
  }

  protected override _createMainTexture(): void {
    super._createMainTexture();
    const { _mainTexture: texture } = this;
    const isDue = texture._shouldRender.bind(texture);
    // Skipped while the layer uses the frame's depth: the engine would draw this texture before the scene.
    texture._shouldRender = () => this.target === null && isDue();
    texture.onClearObservable.clear();
    texture.onClearObservable.add((engine) => {
      const ownDepth = this.target === null;
      engine.clear(this.neutralColor, true, ownDepth, ownDepth);
    });
  }

  private drawCrowdAtOnce(drawer: OutlineDrawer, crowd: DrawList): void {
    const drawWhole = drawer._renderSubMesh.bind(drawer);
    const shapes = new ShapePass(drawWhole);
    drawer._renderSubMesh = (part, isTransparent) => {
      if (part.getMesh() !== crowd) {
        drawWhole(part, isTransparent);
        return;
      }
      shapes.begin();
      for (let i = 0; i < crowd.entries.length; i++) {
        const { mesh, hasEdges } = crowd.entries[i]!;
        if (mesh.isVisible && (hasEdges || this.target === null)) shapes.draw(mesh);
      }
    };
  }

  private canShare({ isMulti, samples, width, height }: RenderTargetWrapper): boolean {
    const own = this._mainTexture.renderTarget!;
    return !isMulti && samples === own.samples && width === own.width && height === own.height;
  }

  private borrowDepth(target: RenderTargetWrapper): void {
    target.shareDepth(this._mainTexture.renderTarget!);
    this._engine.bindFramebuffer(target); // `shareDepth` has unbound it
    this.target = target;
  }

  /** Detaches the frame's depth buffer, which would otherwise be disposed together with the layer's texture. */
  private returnDepth(): void {
    if (!this.target) return;
    this.target = null;
    (this._mainTexture.renderTarget as WebGLRenderTargetWrapper)._depthStencilBuffer = null;
  }

  private drawGlowing(target: RenderTargetWrapper): void {
    const { _engine: engine } = this;
    engine.setDepthBuffer(true);
    this._mainTexture.render();
    engine.bindFramebuffer(target);
    engine.setDepthBuffer(false);
  }

  private mergeEffect(): Effect {
    const shaders = { vertexSource: MERGE_VERTEX, fragmentSource: MERGE_FRAGMENT };
    return this._engine.createEffect(shaders, ["position"], [], ["textureSampler", "glowingSampler"]);
  }

  private merge(effect: Effect): void {
    this._thinEffectLayer.bindTexturesForCompose(effect);
    effect.setTexture("glowingSampler", this._mainTexture);
    this._engine.drawElementsType(Constants.MATERIAL_TriangleFillMode, 0, 6);
  }
}
