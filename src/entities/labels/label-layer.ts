/**
 * Shows the names over all bodies as one picture. The page would put every letter and its shadows together anew in each
 * frame: for two hundred names that took longer than the scene itself. So the elements only say what there is to read,
 * laid out but hidden, and each is painted once for every change.
 */

import { appendEl } from "#platform/page/elements";
import { paintLabel } from "./label-painter";

/** Pixels of the page around a label: its shadows. */
const RIM = 14;
/** Pixels of the page: no label is larger. */
const LARGEST = { width: 480, height: 170 };
/** In one frame; the others keep their old picture until it is their turn. */
const MOST_PAINTED = 8;
/** Classes of the elements around the labels that change how they look. */
const CHOICES = [".touch-ui", ".hide-names"];

interface Label {
  picture: CanvasRenderingContext2D | null;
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
  private readonly pen: CanvasRenderingContext2D | null;
  /** Stands in the page, since letters take some of their look from there. */
  private readonly brush: CanvasRenderingContext2D | null;
  private readonly labels = new WeakMap<Node, Label>();
  /** Those of the last frame, in their order, and how many of them belong to this one. */
  private readonly shown: Label[] = [];
  private count = 0;
  private changed = false;
  private painted = 0;
  private look = 0;
  private scale = 0;
  private choices = 0;
  private readonly watch: MutationObserver;
  private readonly size: ResizeObserver;

  constructor(private readonly host: HTMLElement) {
    const [canvas, brush] = this.canvases;
    host.prepend(canvas, brush);
    this.pen = canvas.getContext("2d");
    this.brush = brush.getContext("2d");
    this.watch = new MutationObserver((changes) => {
      for (const { target } of changes) this.renew(target);
    });
    this.watch.observe(host, { subtree: true, childList: true, attributes: true, characterData: true });
    this.size = new ResizeObserver(() => {
      this.scale = 0;
    });
    this.size.observe(canvas);
    document.fonts?.addEventListener("loadingdone", this.renewAll);
  }

  /** @frame */
  begin(): void {
    this.count = 0;
    this.painted = 0;
    if (this.scale !== devicePixelRatio) this.fit();
    let choices = 0;
    for (let i = 0; i < CHOICES.length; i++) if (this.host.closest(CHOICES[i]!)) choices |= 1 << i;
    if (this.choices !== choices) this.renewAll();
    this.choices = choices;
  }

  /** @frame The middle of its lower edge, in pixels of the page. */
  place(element: HTMLElement, pageX: number, pageY: number): void {
    const label = this.labels.get(element) ?? this.add(element);
    if (label.look !== this.look && this.painted < MOST_PAINTED) this.paint(element, label);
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
    const { pen, shown, count } = this;
    if (!this.changed && shown.length === count) return;
    this.changed = false;
    shown.length = count;
    if (!pen) return;
    const rim = Math.ceil(RIM * this.scale);
    pen.clearRect(0, 0, pen.canvas.width, pen.canvas.height);
    for (let i = 0; i < count; i++) {
      const { picture, x, y, width, height } = shown[i]!;
      if (picture) pen.drawImage(picture.canvas, x - (width >> 1) - rim, y - height - rim);
    }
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
    for (const canvas of this.canvases) canvas.remove();
  }

  private add(element: HTMLElement): Label {
    const label = { picture: null, look: -1, x: 0, y: 0, width: 0, height: 0 };
    this.labels.set(element, label);
    return label;
  }

  private renew(changed: Node): void {
    let node: Node | null = changed;
    while (node && node.parentNode !== this.host) node = node.parentNode;
    const label = node && this.labels.get(node);
    if (label) label.look = -1;
  }

  private readonly renewAll = (): void => {
    this.look++;
  };

  /** To the page and to the pixels of the screen. */
  private fit(): void {
    this.scale = devicePixelRatio;
    this.changed = true;
    this.renewAll();
    if (!this.pen || !this.brush) return;
    const { canvas } = this.pen;
    canvas.width = Math.round(canvas.clientWidth * this.scale);
    canvas.height = Math.round(canvas.clientHeight * this.scale);
    this.brush.canvas.width = LARGEST.width * this.scale;
    this.brush.canvas.height = LARGEST.height * this.scale;
  }

  private paint(element: HTMLElement, label: Label): void {
    const { brush, scale } = this;
    label.look = this.look;
    if (!brush) return;
    this.painted++;
    this.changed = true;
    const { left, top, width, height } = element.getBoundingClientRect();
    label.width = Math.round(width * scale);
    label.height = Math.round(height * scale);
    const rim = Math.ceil(RIM * scale);
    brush.setTransform(1, 0, 0, 1, 0, 0);
    brush.clearRect(0, 0, brush.canvas.width, brush.canvas.height);
    brush.setTransform(scale, 0, 0, scale, rim - left * scale, rim - top * scale);
    paintLabel(brush, element, () => this.renew(element));

    label.picture ??= document.createElement("canvas").getContext("2d");
    if (!label.picture) return;
    const { canvas } = label.picture;
    canvas.width = label.width + 2 * rim;
    canvas.height = label.height + 2 * rim;
    label.picture.globalAlpha = Number(getComputedStyle(element).opacity);
    label.picture.drawImage(brush.canvas, 0, 0);
  }
}
