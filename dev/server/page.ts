import type { Server } from "node:http";
import { join } from "node:path";
import express, { type Express } from "express";
import { createServer } from "vite";

/** Hands out the client: the given folder, or the sources, built as they are asked for and reloaded when saved. */
export async function servePage(app: Express, http: Server, page: string): Promise<{ close(): Promise<void> }> {
  app.get("/yonetim", (_, response) => response.sendStatus(404)); // this server has no administration page
  if (page !== "live") {
    app.use("/client", express.static(join(page, "client"), { immutable: true, maxAge: "1y" })); // named by their hash
    app.use(express.static(page));
    app.get(/^\/[^.]*$/, (_, response) => response.sendFile("index.html", { root: page }));
    return { close: async () => {} };
  }
  const vite = await createServer({ appType: "spa", server: { middlewareMode: true, ws: { server: http } } });
  app.use(vite.middlewares);
  return vite;
}
