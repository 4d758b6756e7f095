/**
 * Draws the name tags of all bodies on one canvas. As HTML elements, two hundred moving names took the browser longer
 * than drawing the scene. So the elements are laid out but hidden, each is painted into a texture atlas after a change,
 * and every frame only copies the images to their places.
 */

import { appendEl } from "#platform/page/elements";
import { CanvasAtlas } from "./canvas-atlas";
import { ATLAS_WIDTH, type AtlasSlot, type LabelAtlas } from "./label-atlas";
import { paintLabel } from "./label-painter";
import { WebglAtlas } from "./webgl-atlas";

/** Space around each label for its shadows, CSS pixels. */
const RIM = 14;
/** Time limit for painting labels in one frame, ms. The others keep their old image until a later frame. */
const PAINTS_FOR_MS = 5;
/** Classes on parent elements that change how labels look: if one changes, all labels are painted again. */
const CHOICES = [".touch-ui", ".hide-names"];

interface Label {
  /** Its place in the atlas; null until it is painted. */
  slot: AtlasSlot | null;
  opacity: number;
  /** The layer's `look` for which it was painted; -1 if it has to be painted again. */
  look: number;
  /** The middle of the label's lower edge, and its size without the rim, in device pixels. */
  x: number;
  y: number;
  width: number;
  height: number;
}

export class LabelLayer {
  private readonly canvases = [appendEl("canvas", "label-picture"), appendEl("canvas", "label-brush")] as const;
  private atlas: LabelAtlas | null;
  /** Its canvas is part of the page, because text on a canvas inherits some of its style. */
  private readonly brush: CanvasRenderingContext2D | null;
  private readonly labels = new WeakMap<Node, Label>();
  /** The labels of the last frame, in drawing order. The first `count` were already replaced by those of this frame. */
  private readonly shown: Label[] = [];
  private count = 0;
  private changed = false;
  /** When painting has to stop in this frame, page clock; 0 until the first label is painted. */
  private paintsUntil = 0;
  /**
   * Index of the first label that may be painted in this frame and in the next one: where time ran out the frame before,
   * else 0. Otherwise names at the end would never be painted while many others change, as in a fight on a slow device.
   */
  private paintsFrom = 0;
  private paintsNextFrom = 0;
  /** The atlas was too full for a label. Reset in each frame, because others may have been removed. */
  private isFull = false;
  private look = 0;
  private scale = 0;
  private isFitted = false;
  private choices = 0;
  private readonly watch: MutationObserver;
  private readonly size: ResizeObserver;

  constructor(private readonly host: HTMLElement) {
    const [canvas, brush] = this.canvases;
    host.prepend(canvas, brush);
    // Before `getContext`: resizing a canvas that has a WebGL context blocks until the GPU has finished the world's
    // frame.
    this.fit();
    this.atlas = WebglAtlas.on(canvas) ?? CanvasAtlas.on(canvas);
    this.brush = brush.getContext("2d");
    canvas.addEventListener("webglcontextlost", (event) => event.preventDefault());
    canvas.addEventListener("webglcontextrestored", () => this.beginAnew());
    this.watch = new MutationObserver((changes) => {
      for (const { target, removedNodes } of changes) {
        this.renew(target);
        if (target === host) for (const node of removedNodes) this.forget(node);
      }
    });
    this.watch.observe(host, { subtree: true, childList: true, attributes: true, characterData: true });
    this.size = new ResizeObserver(() => {
      this.isFitted = false;
    });
    this.size.observe(canvas);
    document.fonts?.addEventListener("loadingdone", this.renewAll);
  }

  /** @frame */
  begin(): void {
    this.count = 0;
    this.paintsUntil = 0;
    this.paintsFrom = this.paintsNextFrom;
    this.paintsNextFrom = 0;
    this.isFull = false;
    if (!this.isFitted || this.scale !== devicePixelRatio) this.fit();
    let choices = 0;
    for (let i = 0; i < CHOICES.length; i++) if (this.host.closest(CHOICES[i]!)) choices |= 1 << i;
    if (this.choices !== choices) this.renewAll();
    this.choices = choices;
  }

  /** @frame `pageX`, `pageY`: the middle of the label's lower edge, in page pixels. */
  place(element: HTMLElement, pageX: number, pageY: number): void {
    const label = this.labels.get(element) ?? this.add(element);
    if (label.look !== this.look && (label.slot || !this.isFull) && this.hasTime()) this.paint(element, label);
    const x = Math.round(pageX * this.scale);
    const y = Math.round(pageY * this.scale);
    if (this.shown[this.count] !== label || label.x !== x || label.y !== y) {
      this.shown[this.count] = label;
      label.x = x;
      label.y = y;
      this.changed = true;
    }
    this.count++;
  }

  /** @frame */
  end(): void {
    const { atlas, shown, count } = this;
    if (!this.changed && shown.length === count) return;
    this.changed = false;
    shown.length = count;
    if (!atlas) return;
    const rim = Math.ceil(RIM * this.scale);
    atlas.begin();
    for (let i = 0; i < count; i++) {
      const { slot, x, y, width, height, opacity } = shown[i]!;
      if (!slot) continue;
      atlas.add(slot, x - (width >> 1) - rim, y - height - rim, width + 2 * rim, height + 2 * rim, opacity);
    }
    atlas.end();
  }

  /** Whether the label is drawn now. */
  shows(element: HTMLElement): boolean {
    const label = this.labels.get(element);
    return label !== undefined && this.shown.includes(label);
  }

  /** Whether the label is drawn at this point, or at most `pad` pixels away from it. */
  covers(element: HTMLElement, pageX: number, pageY: number, pad: number): boolean {
    const label = this.labels.get(element);
    if (!label || !this.shown.includes(label)) return false;
    const { scale } = this;
    const { x, y, width, height } = label;
    const aside = Math.abs(pageX * scale - x) - width / 2;
    return aside <= pad * scale && pageY * scale >= y - height - pad * scale && pageY * scale <= y + pad * scale;
  }

  dispose(): void {
    this.watch.disconnect();
    this.size.disconnect();
    document.fonts?.removeEventListener("loadingdone", this.renewAll);
    const [canvas, brush] = this.canvases;
    canvas.remove();
    brush.remove();
    // Frees the WebGL context: browsers allow only a few, and would take that of the world if there were too many.
    canvas.getContext("webgl2")?.getExtension("WEBGL_lose_context")?.loseContext();
  }

  /** @frame Whether the label at the index `count` can be painted in this frame. */
  private hasTime(): boolean {
    if (this.count < this.paintsFrom) return false;
    const now = performance.now();
    if (this.paintsUntil === 0) this.paintsUntil = now + PAINTS_FOR_MS;
    if (now < this.paintsUntil) return true;
    if (this.paintsNextFrom === 0) this.paintsNextFrom = this.count;
    return false;
  }

  private add(element: HTMLElement): Label {
    const label = { slot: null, opacity: 1, look: -1, x: 0, y: 0, width: 0, height: 0 };
    this.labels.set(element, label);
    return label;
  }

  private renew(changed: Node): void {
    let node: Node | null = changed;
    while (node && node.parentNode !== this.host) node = node.parentNode;
    const label = node && this.labels.get(node);
    if (label) label.look = -1;
  }

  private forget(node: Node): void {
    const label = this.labels.get(node);
    this.labels.delete(node);
    if (label?.slot) this.atlas?.free(label.slot);
  }

  private readonly renewAll = (): void => {
    this.look++;
  };

  /** Starts with an empty atlas, after the WebGL context was lost. */
  private beginAnew(): void {
    this.atlas = WebglAtlas.on(this.canvases[0]);
    for (const element of this.host.children) this.labels.delete(element);
    this.shown.length = 0;
  }

  /**
   * Resizes the canvas to the page, in device pixels. Reads the page's size, because the canvas itself may still be
   * hidden.
   */
  private fit(): void {
    this.isFitted = true;
    const { clientWidth, clientHeight } = document.documentElement;
    const width = Math.round(clientWidth * devicePixelRatio);
    const height = Math.round(clientHeight * devicePixelRatio);
    const [canvas] = this.canvases;
    if (this.scale === devicePixelRatio && canvas.width === width && canvas.height === height) return;
    this.scale = devicePixelRatio;
    this.changed = true;
    this.renewAll();
    canvas.width = width;
    canvas.height = height;
  }

  private paint(element: HTMLElement, label: Label): void {
    const { brush, atlas, scale } = this;
    label.look = this.look;
    if (!brush || !atlas) return;
    this.changed = true;
    const { left, top, width, height } = element.getBoundingClientRect();
    const rim = Math.ceil(RIM * scale);
    label.width = Math.min(ATLAS_WIDTH - 2 * rim, Math.round(width * scale)); // a page can be zoomed far
    label.height = Math.round(height * scale);
    label.opacity = Number(getComputedStyle(element).opacity);
    brush.canvas.width = label.width + 2 * rim;
    brush.canvas.height = label.height + 2 * rim;
    brush.setTransform(scale, 0, 0, scale, rim - left * scale, rim - top * scale);
    paintLabel(brush, element, () => this.renew(element));
    label.slot = atlas.put(brush.canvas, label.slot);
    if (label.slot) return;
    this.makeRoom();
    label.slot = atlas.put(brush.canvas, null);
    if (label.slot) return;
    label.look = -1;
    this.isFull = true;
  }

  /** Evicts the labels that are out of sight; they are painted again when they return. */
  private makeRoom(): void {
    for (const element of this.host.children) {
      const label = this.labels.get(element);
      if (!label?.slot || this.shown.includes(label)) continue;
      this.atlas?.free(label.slot);
      label.slot = null;
      label.look = -1;
    }
  }
}
