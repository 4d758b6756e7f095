/** Serves the stage's pages, and the made files below `/files/`. */

import { createReadStream, existsSync, statSync } from "node:fs";
import { readdir } from "node:fs/promises";
import { join, resolve } from "node:path";
import { createServer } from "vite";

export interface Pages {
  address: string;
  close(): Promise<void>;
}

const KINDS: Readonly<Record<string, string>> = {
  glb: "model/gltf-binary",
  gltf: "model/gltf+json",
  hdr: "image/vnd.radiance",
  jpg: "image/jpeg",
  png: "image/png",
  webp: "image/webp",
};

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
          middlewares.use("/files.json", async (_, response) => {
            const entries = await readdir(root, { recursive: true, withFileTypes: true });
            const files = entries
              .filter((entry) => entry.isFile())
              .map((entry) => join(entry.parentPath, entry.name).slice(root.length + 1));
            response.setHeader("content-type", "application/json");
            response.end(JSON.stringify(files.sort()));
          });
          middlewares.use("/files/", (request, response) => {
            const path = join(root, decodeURIComponent(new URL(request.url!, "http://stage").pathname));
            const kind = KINDS[path.split(".").at(-1)!];
            if (!path.startsWith(root) || !kind || !existsSync(path) || !statSync(path).isFile()) {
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
