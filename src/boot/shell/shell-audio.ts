/**
 * Silences the app in the background. Whatever makes sound is recorded as it is created, so this has to exist before
 * any of it.
 */

import { nativeBridge } from "#platform/native-bridge";

/** The same constructor, which also remembers what it made. */
function recording<T extends object, C extends new (...args: never[]) => T>(original: C, made: Set<T>): C {
  return new Proxy(original, {
    construct(target, args) {
      const instance: T = Reflect.construct(target, args);
      made.add(instance);
      return instance;
    },
  });
}

export class AudioTracker {
  private readonly contexts = new Set<AudioContext>();
  private readonly elements = new Set<HTMLAudioElement>();
  private paused: { contexts: AudioContext[]; elements: HTMLAudioElement[] } | null = null;

  constructor() {
    if (window.AudioContext) window.AudioContext = recording(window.AudioContext, this.contexts);
    if (window.Audio) window.Audio = recording(window.Audio, this.elements);
  }

  pause(): void {
    if (this.paused) return;
    const contexts = [...this.contexts].filter((context) => context.state === "running");
    const elements = [...this.elements].filter((element) => !element.paused);
    this.paused = { contexts, elements };
    for (const context of contexts) context.suspend().catch(() => {});
    for (const element of elements) element.pause();
    nativeBridge?.log?.(`ses durdu: ${contexts.length} ses motoru, ${elements.length} parça çalıyordu`);
  }

  /** What was silent before stays silent. */
  resume(): void {
    if (!this.paused) return;
    const { contexts, elements } = this.paused;
    this.paused = null;
    for (const context of contexts) context.resume().catch(() => {});
    for (const element of elements) element.play().catch(() => {});
    nativeBridge?.log?.(`ses sürüyor: ${contexts.length} ses motoru, ${elements.length} parça`);
  }
}
