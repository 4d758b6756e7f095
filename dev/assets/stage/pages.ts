/** Serves the stage's pages, and the made files below `/files/`. */

import { createReadStream, existsSync, statSync } from "node:fs";
import { join, resolve } from "node:path";
import { normals, unweld, weld } from "@gltf-transform/functions";
import { createServer } from "vite";
import { filesIn } from "../../asset-folder";
import { modelFiles, surfacesOf } from "../software-renderer/model-surface";
import { render, wholeView } from "../software-renderer/render";

export interface Pages {
  address: string;
  close(): Promise<void>;
}

const KINDS: Readonly<Record<string, string>> = {
  bin: "application/octet-stream",
  glb: "model/gltf-binary",
  gltf: "model/gltf+json",
  hdr: "image/vnd.radiance",
  jpeg: "image/jpeg",
  jpg: "image/jpeg",
  png: "image/png",
  webp: "image/webp",
};

/** Small views of models, drawn one after the other so that a large folder doesn't stop everything else. */
const thumbnails = new Map<string, Promise<Buffer>>();
let last: Promise<unknown> = Promise.resolve();
function thumbnail(path: string): Promise<Buffer> {
  const key = `${path} ${statSync(path).mtimeMs}`;
  const known = thumbnails.get(key);
  if (known) return known;
  const made = last.then(async () => {
    const model = await modelFiles.read(path);
    const parts = model
      .getRoot()
      .listMeshes()
      .flatMap((mesh) => mesh.listPrimitives());
    const isBare = parts.some((part) => !part.getAttribute("NORMAL") || !part.getIndices());
    if (isBare) await model.transform(unweld(), normals(), weld());
    const surfaces = await surfacesOf(model);
    return surfaces.length ? render(surfaces, wholeView(surfaces), 160) : Buffer.alloc(0);
  });
  last = made.catch(() => {});
  thumbnails.set(key, made);
  return made;
}

export async function openPages(folder: string, port = 0): Promise<Pages> {
  const root = resolve(folder);
  const server = await createServer({
    configFile: false,
    root: join(import.meta.dirname, "."),
    cacheDir: resolve("node_modules/.vite-asset-stage"),
    logLevel: "error",
    server: { port, host: "127.0.0.1", hmr: false, watch: null },
    optimizeDeps: { entries: ["*.html"] },
    plugins: [
      {
        name: "made-files",
        configureServer: ({ middlewares }) => {
          middlewares.use("/files.json", (_, response) => {
            response.setHeader("content-type", "application/json");
            response.end(JSON.stringify(filesIn(root)));
          });
          const made = (url: string): string | null => {
            const path = join(root, decodeURIComponent(new URL(url, "http://stage").pathname));
            return path.startsWith(root) && existsSync(path) && statSync(path).isFile() ? path : null;
          };
          middlewares.use("/thumbnails/", async (request, response) => {
            const path = made(request.url!);
            response.statusCode = path ? 200 : 404;
            response.setHeader("content-type", "image/png");
            const picture = path && thumbnail(path).catch((error) => console.error(`${path}: ${error.message}`));
            response.end((await picture) || undefined);
          });
          middlewares.use("/files/", (request, response) => {
            const path = made(request.url!);
            const kind = KINDS[path?.split(".").at(-1) ?? ""];
            if (!path || !kind) {
              response.statusCode = 404;
              return response.end();
            }
            response.setHeader("content-type", kind);
            createReadStream(path).pipe(response);
          });
        },
      },
    ],
  });
  await server.listen();
  return { address: server.resolvedUrls!.local[0]!, close: () => server.close() };
}
