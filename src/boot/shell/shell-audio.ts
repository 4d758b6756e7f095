/**
 * Mutes the app while it is in the background. The tracker collects all audio objects when they are created, so it has
 * to be created before them.
 */

import { nativeBridge } from "#platform/native-bridge";

/** Wraps a constructor so that `onMade` gets each new object. */
function watched<T extends object, C extends new (...args: never[]) => T>(original: C, onMade: (made: T) => void): C {
  return new Proxy(original, {
    construct(target, args) {
      const made: T = Reflect.construct(target, args);
      onMade(made);
      return made;
    },
  });
}

export class AudioTracker {
  private readonly contexts = new Set<AudioContext>();
  private readonly elements = new Set<HTMLAudioElement>();
  /** What has to play again when the app returns to the foreground; null while it is there. */
  private silenced: Set<AudioContext | HTMLAudioElement> | null = null;

  constructor() {
    if (window.AudioContext) window.AudioContext = watched(window.AudioContext, this.addContext);
    if (window.Audio) window.Audio = watched(window.Audio, this.addElement);
  }

  pause(): void {
    if (this.silenced) return;
    const contexts = [...this.contexts].filter((context) => context.state === "running");
    const elements = [...this.elements].filter((element) => !element.paused);
    for (const context of contexts) context.suspend().catch(() => {});
    for (const element of elements) element.pause();
    this.silenced = new Set([...contexts, ...elements]);
    nativeBridge?.log?.(`ses durdu: ${contexts.length} ses motoru, ${elements.length} parça çalıyordu`);
  }

  /** Resumes only what was playing before. */
  resume(): void {
    if (!this.silenced) return;
    const contexts = [...this.contexts].filter((context) => this.silenced?.has(context));
    const elements = [...this.elements].filter((element) => this.silenced?.has(element));
    this.silenced = null;
    for (const context of contexts) context.resume().catch(() => {});
    for (const element of elements) element.play().catch(() => {});
    nativeBridge?.log?.(`ses sürüyor: ${contexts.length} ses motoru, ${elements.length} parça`);
  }

  /** Suspends a context that is created in the background. Its `resume` takes effect only when the app returns. */
  private readonly addContext = (context: AudioContext): void => {
    this.contexts.add(context);
    const resume = context.resume.bind(context);
    context.resume = async () => {
      if (this.silenced) this.silenced.add(context);
      else await resume();
    };
    if (!this.silenced) return;
    this.silenced.add(context);
    context.suspend().catch(() => {});
  };

  private readonly addElement = (element: HTMLAudioElement): void => {
    this.elements.add(element);
    const play = element.play.bind(element);
    const pause = element.pause.bind(element);
    element.play = async () => {
      if (this.silenced) this.silenced.add(element);
      else await play();
    };
    element.pause = () => {
      this.silenced?.delete(element);
      pause();
    };
  };
}
