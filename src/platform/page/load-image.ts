/** An image that failed to load is requested again after this time (ms), which doubles at each attempt. */
const FIRST_PAUSE_MS = 10_000;

/**
 * Retries until the image has loaded: else, after one network error, it would be missing until the page is reloaded.
 */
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
