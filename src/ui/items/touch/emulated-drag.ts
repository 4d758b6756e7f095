/**
 * A drag that the page emulates, in place of the browser's own: fingers can do it too, and the piece itself is seen
 * under the pointer. Windows notice no difference, they get the same events.
 */

import { zoomOf } from "#platform/page/css-zoom";

export interface DragPointer {
  x: number;
  y: number;
  isMouse: boolean;
  shiftKey: boolean;
  ctrlKey: boolean;
  altKey: boolean;
}

type DragEventName = "dragstart" | "dragend" | "dragenter" | "dragover" | "dragleave" | "drop";

let canEmulate: boolean | null = null;

/** Some browsers drop the data from events that a page makes. */
export function canEmulateDrags(): boolean {
  canEmulate ??= hasDragData();
  return canEmulate;
}

function hasDragData(): boolean {
  try {
    return new DragEvent("drop", { dataTransfer: new DataTransfer() }).dataTransfer !== null;
  } catch {
    return false;
  }
}

export class EmulatedDrag {
  private readonly ghost: HTMLElement;
  private readonly zoom: number;
  private over: Element | null = null;

  /** Null when the source refuses. The caller keeps `pointer` up to date, and `move` reads it. */
  static start(source: HTMLElement, pointer: Readonly<DragPointer>): EmulatedDrag | null {
    if (!canEmulateDrags()) return null;
    const data = new DataTransfer();
    return sendDragEvent("dragstart", source, pointer, data) ? new EmulatedDrag(source, pointer, data) : null;
  }

  private constructor(
    private readonly source: HTMLElement,
    private readonly pointer: Readonly<DragPointer>,
    private readonly data: DataTransfer,
  ) {
    const ghost = source.cloneNode(true) as HTMLElement;
    ghost.classList.remove("dragging", "touch-lifted", "drop-over");
    ghost.classList.add("touch-ghost");
    ghost.classList.toggle("mouse-ghost", pointer.isMouse);
    this.zoom = zoomOf(source);
    ghost.style.zoom = String(this.zoom);
    ghost.style.width = `${source.offsetWidth}px`;
    ghost.style.height = `${source.offsetHeight}px`;
    document.body.append(ghost);
    document.body.classList.add("item-dragging");
    document.body.classList.toggle("touch-dragging", !pointer.isMouse);
    this.ghost = ghost;
  }

  move(): void {
    const { x, y, isMouse } = this.pointer;
    const { offsetWidth, offsetHeight } = this.source;
    // Above a finger, which would hide the item.
    const [across, down] = isMouse ? [0.3, 0.3] : [0.5, 1.1];
    this.ghost.style.left = `${x / this.zoom - across * offsetWidth}px`;
    this.ghost.style.top = `${y / this.zoom - down * offsetHeight}px`;

    const over = document.elementFromPoint(x, y);
    if (over !== this.over) {
      this.send("dragleave", this.over);
      this.over = over;
      this.send("dragenter", over);
    }
    this.send("dragover", over);
  }

  end(drop: boolean): void {
    if (drop) this.send("drop", document.elementFromPoint(this.pointer.x, this.pointer.y));
    else this.send("dragleave", this.over);
    this.send("dragend", this.source);
    this.ghost.remove();
    document.body.classList.remove("item-dragging", "touch-dragging");
  }

  private send(name: DragEventName, target: Element | null): void {
    if (target) sendDragEvent(name, target, this.pointer, this.data);
  }
}

/** False when a handler cancelled the event. */
function sendDragEvent(
  name: DragEventName,
  target: Element,
  pointer: DragPointer,
  dataTransfer: DataTransfer,
): boolean {
  const { x: clientX, y: clientY, shiftKey, ctrlKey, altKey } = pointer;
  const event = new DragEvent(name, {
    bubbles: true,
    cancelable: true,
    clientX,
    clientY,
    shiftKey,
    ctrlKey,
    altKey,
    dataTransfer,
  });
  return target.dispatchEvent(event);
}
