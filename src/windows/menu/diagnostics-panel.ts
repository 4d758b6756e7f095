/** The engine's counters as text, for those who look for what slows the game down. */

import type { AbstractEngine } from "@babylonjs/core/Engines/abstractEngine";
import { EngineStore } from "@babylonjs/core/Engines/engineStore";
import { SceneInstrumentation } from "@babylonjs/core/Instrumentation/sceneInstrumentation";
import { Observable } from "@babylonjs/core/Misc/observable";
import type { Scene } from "@babylonjs/core/scene";
import { playingClips } from "#entities/models/clip";
import { appendEl } from "#platform/page/elements";

export interface DiagnosticsOptions {
  engine: AbstractEngine;
  scene: Scene;
  place(): Place;
}

interface Place {
  map: string;
  /** 0 on a map without channels. */
  channel: number;
}

export interface DiagnosticsCounts {
  fps: number;
  frameMs: number;
  drawCalls: number;
  activeMeshes: number;
  meshes: number;
  materials: number;
  textures: number;
  gpuTextures: number;
  particlesRunning: number;
  particleSystems: number;
  particles: number;
  skeletons: number;
  animations: number;
  engines: number;
  observers: number;
  dom: number;
  /** Null where the browser does not tell. */
  heapMb: number | null;
}

const REFRESH_MS = 500;

export class DiagnosticsPanel {
  private readonly el: HTMLElement;
  /** Measures only while the panel is open. */
  private instrumentation: SceneInstrumentation | null = null;
  private refreshedAt = Number.NEGATIVE_INFINITY;

  constructor(
    host: HTMLElement,
    private readonly options: DiagnosticsOptions,
  ) {
    this.el = appendEl("div", "diag-panel", host);
    this.el.ariaHidden = "true";
    this.el.hidden = true;
  }

  get isOpen(): boolean {
    return !this.el.hidden;
  }

  toggle(): void {
    this.el.hidden = !this.el.hidden;
    this.instrumentation?.dispose();
    this.instrumentation = null;
    if (!this.isOpen) return;
    this.instrumentation = new SceneInstrumentation(this.options.scene);
    this.instrumentation.captureFrameTime = true;
    this.refreshedAt = Number.NEGATIVE_INFINITY;
  }

  /** @frame Call it after the scene is drawn, with the page's clock. */
  frame(now: number): void {
    if (!this.isOpen || now - this.refreshedAt < REFRESH_MS) return;
    this.refreshedAt = now;
    const { engine, scene, place } = this.options;
    const counts = countAll(engine, scene, this.instrumentation);
    this.el.textContent = diagnosticsLines(counts, place(), now).join("\n");
  }
}

function countAll(engine: AbstractEngine, scene: Scene, measured: SceneInstrumentation | null): DiagnosticsCounts {
  const { particleSystems } = scene;
  const { memory } = performance as Performance & { memory?: { usedJSHeapSize: number } };
  let observers = 0;
  for (const source of Object.values(scene)) if (source instanceof Observable) observers += source.observers.length;
  return {
    fps: engine.getFps(),
    frameMs: measured?.frameTimeCounter.lastSecAverage ?? 0,
    drawCalls: measured?.drawCallsCounter.current ?? 0,
    activeMeshes: scene.getActiveMeshes().length,
    meshes: scene.meshes.length,
    materials: scene.materials.length,
    textures: scene.textures.length,
    gpuTextures: engine.getLoadedTexturesCache().length,
    particlesRunning: particleSystems.filter((system) => system.isStarted()).length,
    particleSystems: particleSystems.length,
    particles: particleSystems.reduce((sum, system) => sum + system.getActiveCount(), 0),
    skeletons: scene.skeletons.length,
    animations: playingClips(scene),
    engines: EngineStore.Instances.length,
    observers,
    dom: document.getElementsByTagName("*").length,
    heapMb: memory ? Math.round(memory.usedJSHeapSize / 1_048_576) : null,
  };
}

/** `now`: how long the page is open. */
function diagnosticsLines(counts: DiagnosticsCounts, { map, channel }: Place, now: number): string[] {
  const { particlesRunning, particleSystems, particles, heapMb } = counts;
  return [
    `FPS ${Math.round(counts.fps)} · kare ${counts.frameMs.toFixed(1)} ms`,
    `Çizim ${counts.drawCalls} · aktif mesh ${counts.activeMeshes} / ${counts.meshes}`,
    `Malzeme ${counts.materials} · doku ${counts.textures} (GPU ${counts.gpuTextures})`,
    `Parçacık sistemi ${particlesRunning} / ${particleSystems} · ${particles} parçacık`,
    `İskelet ${counts.skeletons} · animasyon ${counts.animations} · motor ${counts.engines}`,
    `Gözlemci ${counts.observers} · DOM ${counts.dom}${heapMb === null ? "" : ` · bellek ${heapMb} MB`}`,
    `${map}${channel > 0 ? ` · Kanal ${channel}` : ""} · açık ${openFor(now)}`,
  ];
}

function openFor(ms: number): string {
  const seconds = Math.floor(ms / 1000);
  const minutes = Math.floor(seconds / 60);
  return minutes >= 60 ? `${Math.floor(minutes / 60)} sa ${minutes % 60} dk` : `${minutes} dk ${seconds % 60} sn`;
}
