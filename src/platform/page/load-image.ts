/** Ms until an image that failed to load is requested again; each time twice as long. */
const FIRST_PAUSE_MS = 10_000;

/** Retries until the image is there: else one lost packet would cost it until the page is loaded again. */
export function loadImage(image: HTMLImageElement, url: string): void {
  let pause = FIRST_PAUSE_MS;
  image.onerror = () => {
    setTimeout(() => {
      image.src = url;
    }, pause);
    pause *= 2;
  };
  image.src = url;
}
