/** Checks words and maps that are painted on canvases, outside the DOM. These functions run in the page. */

/** Runs before the page's scripts: stores on each canvas the smallest letters painted since the last resize. */
export function rememberPaintedWords(): void {
  const prototype = CanvasRenderingContext2D.prototype;
  const { fillText } = prototype;
  prototype.fillText = function (text, ...place) {
    fillText.call(this, text, ...place);
    if (text.length < 4) return; // a mark, no word
    const { dataset } = this.canvas;
    const size = Number.parseFloat(/[\d.]+(?=px)/.exec(this.font)![0]) * this.getTransform().a;
    dataset.letters = String(Math.min(size, Number(dataset.letters ?? Number.POSITIVE_INFINITY)));
  };
  addEventListener("resize", () => {
    for (const canvas of document.querySelectorAll("canvas")) delete canvas.dataset.letters;
  });
}

export function findSmallPictures(): string[] {
  const SMALLEST_LETTERS = 8;
  const faults: string[] = [];
  for (const canvas of document.querySelectorAll<HTMLCanvasElement>("body canvas[data-letters]")) {
    const { width } = canvas.getBoundingClientRect();
    const size = (Number(canvas.dataset.letters) * width) / canvas.width;
    if (width > 0 && size < SMALLEST_LETTERS)
      faults.push(`words on .${canvas.parentElement!.className} are ${size.toFixed(1)} px high`);
  }
  const map = document.querySelector(".bigmap-canvas")?.getBoundingClientRect();
  const room = Math.min(innerWidth, innerHeight);
  if (map && map.width > 0 && map.width < room / 2) faults.push(`the map is only ${Math.round(map.width)} px wide`);
  return faults;
}
