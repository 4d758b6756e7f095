/**
 * Shows the names over all bodies on one canvas. The page would put every letter and its shadows together anew in each
 * frame: for two hundred names that took longer than the scene itself. So the elements only say what there is to read,
 * laid out but hidden, and each is painted once for every change.
 */

import { appendEl } from "#platform/page/elements";
import { CanvasAtlas } from "./canvas-atlas";
import type { AtlasSlot, LabelAtlas } from "./label-atlas";
import { paintLabel } from "./label-painter";
import { WebglAtlas } from "./webgl-atlas";

/** Pixels of the page around a label: its shadows. */
const RIM = 14;
/** Ms in one frame after which the others keep their old image until it is their turn. */
const PAINTS_FOR_MS = 5;
/** Classes of the elements around the labels that change how they look. */
const CHOICES = [".touch-ui", ".hide-names"];

interface Label {
  /** Where it is in the atlas; null until it is painted. */
  slot: AtlasSlot | null;
  opacity: number;
  /** Which look of the page it was painted for; -1 to paint it anew. */
  look: number;
  /** Where its lower edge has its middle, and its size without the rim: pixels of the screen. */
  x: number;
  y: number;
  width: number;
  height: number;
}

export class LabelLayer {
  private readonly canvases = [appendEl("canvas", "label-picture"), appendEl("canvas", "label-brush")] as const;
  private atlas: LabelAtlas | null;
  /** Stands in the page, since letters take some of their look from there. */
  private readonly brush: CanvasRenderingContext2D | null;
  private readonly labels = new WeakMap<Node, Label>();
  /** Those of the last frame, in their order, and how many of them belong to this one. */
  private readonly shown: Label[] = [];
  private count = 0;
  private changed = false;
  /** Page ms; 0 as long as none was painted in this frame. */
  private paintsUntil = 0;
  /** One had no room in this frame: the next frame asks again, for others may have gone. */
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
    // Before `getContext`: to resize a canvas that has a WebGL context blocks until the GPU is done with the world.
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
    this.isFull = false;
    if (!this.isFitted || this.scale !== devicePixelRatio) this.fit();
    let choices = 0;
    for (let i = 0; i < CHOICES.length; i++) if (this.host.closest(CHOICES[i]!)) choices |= 1 << i;
    if (this.choices !== choices) this.renewAll();
    this.choices = choices;
  }

  /** @frame The middle of its lower edge, in pixels of the page. */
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

  /** Whether the label is drawn there, or not more than `pad` pixels away. */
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
    // A browser has few of these, and would take the world's away when they run out.
    canvas.getContext("webgl2")?.getExtension("WEBGL_lose_context")?.loseContext();
  }

  /** @frame At least for one. */
  private hasTime(): boolean {
    const now = performance.now();
    if (this.paintsUntil === 0) this.paintsUntil = now + PAINTS_FOR_MS;
    return now < this.paintsUntil;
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

  /** With an empty atlas. */
  private beginAnew(): void {
    this.atlas = WebglAtlas.on(this.canvases[0]);
    for (const element of this.host.children) this.labels.delete(element);
    this.shown.length = 0;
  }

  /** To the page, which the canvas covers as soon as it is shown, and to the pixels of the screen. */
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
    label.width = Math.round(width * scale);
    label.height = Math.round(height * scale);
    label.opacity = Number(getComputedStyle(element).opacity);
    const rim = Math.ceil(RIM * scale);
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

  /** Whoever is out of sight is painted again when he comes back. */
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
