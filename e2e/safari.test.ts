import { tour } from "./support/tour";
import { launchWebkit } from "./support/webkit";

tour(launchWebkit, refuseWorkersPictures);

/** Players' Safari composites the page in a second thread, and then takes no `ImageBitmap` of a worker as a texture. */
function refuseWorkersPictures(): void {
  const own = new WeakSet<object>();
  const { createImageBitmap } = window;
  window.createImageBitmap = async (...args: unknown[]) => {
    const picture = await (createImageBitmap as (...args: unknown[]) => Promise<ImageBitmap>)(...args);
    own.add(picture);
    return picture;
  };
  const gl = WebGL2RenderingContext.prototype;
  for (const name of ["texImage2D", "texSubImage2D"] as const) {
    const upload = gl[name] as (...args: unknown[]) => void;
    gl[name] = function (this: WebGL2RenderingContext, ...args: unknown[]) {
      const picture = args.at(-1);
      const isRefused = picture instanceof ImageBitmap && !own.has(picture);
      upload.apply(this, isRefused ? [-1, ...args.slice(1)] : args); // an invalid target: WebGL reports an error
    };
  }
}
