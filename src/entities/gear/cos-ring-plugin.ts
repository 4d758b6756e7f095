/** Shader of a magic circle: rotating runes, parts of which dissolve and return. */
import type { Material } from "@babylonjs/core/Materials/material";
import type { MaterialDefines } from "@babylonjs/core/Materials/materialDefines";
import { MaterialPluginBase } from "@babylonjs/core/Materials/materialPluginBase";
import type { Texture } from "@babylonjs/core/Materials/Textures/texture";
import type { UniformBuffer } from "@babylonjs/core/Materials/uniformBuffer";
import { RegisterClass } from "@babylonjs/core/Misc/typeStore";
import type { CosRingLook } from "./looks/cosmetic-palettes";

/** The runes cover this share of the ring's radius. */
const COS_RING_DISC = 0.8;

export class CosRingPlugin extends MaterialPluginBase {
  angle = 0;
  /** Time of the animation, seconds. */
  time = 0;

  constructor(
    material: Material,
    private readonly look: CosRingLook,
    private readonly rune: Texture,
    private readonly rim: Texture,
    private readonly noise: Texture,
  ) {
    super(material, "CosRing", 230, { COSRING: false });
    this._enable(true);
  }

  override getClassName(): string {
    return "CosRingPlugin";
  }

  override prepareDefines(defines: MaterialDefines): void {
    defines.COSRING = true;
  }

  override isReadyForSubMesh(): boolean {
    return this.rune.isReady() && this.rim.isReady() && this.noise.isReady();
  }

  override getSamplers(samplers: string[]): void {
    samplers.push("tRingRune", "tRingRim", "tRingNoise");
  }

  override getUniforms(): { ubo: { name: string; size: number; type: string }[]; fragment: string } {
    const names = ["vRing", "vRingC1", "vRingC2", "vRingEdge"];
    return {
      ubo: names.map((name) => ({ name, size: 4, type: "vec4" })),
      fragment: `#ifdef COSRING\n${names.map((name) => `uniform vec4 ${name};`).join("\n")}\n#endif`,
    };
  }

  override bindForSubMesh(uniforms: UniformBuffer): void {
    const { c1, c2, edge, dissolve, noise } = this.look;
    uniforms.updateFloat4("vRing", this.angle, this.time, dissolve, noise === "electro" ? 1 : 0);
    uniforms.updateFloat4("vRingC1", c1[0], c1[1], c1[2], 0);
    uniforms.updateFloat4("vRingC2", c2[0], c2[1], c2[2], 0);
    uniforms.updateFloat4("vRingEdge", edge[0], edge[1], edge[2], 0);
    uniforms.setTexture("tRingRune", this.rune);
    uniforms.setTexture("tRingRim", this.rim);
    uniforms.setTexture("tRingNoise", this.noise);
  }

  override getCustomCode(shaderType: string): Record<string, string> | null {
    if (shaderType === "vertex") {
      return {
        CUSTOM_VERTEX_DEFINITIONS: "#ifdef COSRING\nvarying vec2 vRingAt;\n#endif",
        CUSTOM_VERTEX_MAIN_END: "#ifdef COSRING\nvRingAt = position.xz;\n#endif",
      };
    }
    return {
      CUSTOM_FRAGMENT_DEFINITIONS: `
        #ifdef COSRING
          varying vec2 vRingAt;
          uniform sampler2D tRingRune;
          uniform sampler2D tRingRim;
          uniform sampler2D tRingNoise;
          vec2 ringTurn(vec2 p, float a) { return vec2(p.x * cos(a) - p.y * sin(a), p.x * sin(a) + p.y * cos(a)); }
        #endif`,
      CUSTOM_FRAGMENT_BEFORE_FRAGCOLOR: `
        #ifdef COSRING
          float ringR = 2. * length(vRingAt);
          float ringT = vRing.y;
          vec2 runeAt = ringTurn(vRingAt, vRing.x) / ${COS_RING_DISC} + .5;
          vec2 runeIn = step(vec2(0.), runeAt) * step(runeAt, vec2(1.));
          float rune = texture2D(tRingRune, runeAt).r * runeIn.x * runeIn.y;
          float shape = max(rune, .9 * texture2D(tRingRim, ringTurn(vRingAt, -.6 * vRing.x) + .5).r);

          float grain = mix(1.1, 1.6, vRing.w);
          float nA = texture2D(tRingNoise, vRingAt * grain + vec2(.06, -.045) * ringT).r;
          float nB = texture2D(tRingNoise, ringTurn(vRingAt, 1.9) * grain * 1.7 - vec2(.035, .08) * ringT).r;
          float n = .6 * nA + .4 * nB;
          float th = vRing.z * (.28 + .2 * sin(.8 * ringT) + .08 * sin(2.3 * ringT + 1.7));
          float keep = smoothstep(th - .07, th + .09, n);
          float burn = smoothstep(th - .07, th + .02, n) * (1. - smoothstep(th + .02, th + .16, n));

          vec3 ringCol = mix(vRingC1.rgb, vRingC2.rgb, clamp(1.5 * n - .25 + .35 * shape, 0., 1.));
          float arcs = vRing.w * smoothstep(.62, .9, nA) * (1. - smoothstep(.55, 1., ringR)) * .55;
          float lit = shape * (.12 + .88 * keep) * (.86 + .14 * sin(2.4 * ringT));
          float halo = .16 * exp(-3.2 * ringR * ringR)
            + .1 * smoothstep(.55, .8, ringR) * (1. - smoothstep(.8, 1., ringR));
          vec3 ringRgb = ringCol * (1.25 * lit + halo) + vRingEdge.rgb * (.9 * burn * shape + arcs);
          float ringFade = 1. - smoothstep(.92, 1., ringR);
          // The lines darken the ground below them, so that they can be read on snow and sand.
          color = vec4(
            clamp(ringRgb * ringFade, 0., 1.),
            clamp(.5 * shape * (.3 + .7 * keep) + .5 * halo, 0., .6) * ringFade
          );
        #endif`,
    };
  }
}

RegisterClass("BABYLON.CosRingPlugin", CosRingPlugin);
