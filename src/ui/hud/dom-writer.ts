/** For values shown every frame: touches the element only when the value differs from the last one. */
export class DomWriter {
  private readonly texts = new WeakMap<HTMLElement, string>();
  /** In tenths of a per cent: comparing numbers allocates no strings. */
  private readonly widths = new WeakMap<HTMLElement, number>();

  setText(el: HTMLElement, text: string): void {
    if (this.texts.get(el) === text) return;
    this.texts.set(el, text);
    el.textContent = text;
  }

  /** 0 to 100. Also written as `--w`. */
  setWidth(el: HTMLElement, percent: number): void {
    const tenths = Math.round(Math.min(100, Math.max(0, percent)) * 10);
    if (this.widths.get(el) === tenths) return;
    this.widths.set(el, tenths);
    const width = `${(tenths / 10).toFixed(1)}%`;
    el.style.width = width;
    el.style.setProperty("--w", width);
  }
}
