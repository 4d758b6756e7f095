import { join } from "node:path";
import express, { type Response, type Router } from "express";

const ROOTS = ["/assets", "/sfx", "/music", "/icons", "/portraits", "/brand"];

/** The content behind an address with its hash never changes, so browsers may cache it for good. */
function keepHashed(response: Response): void {
  if (response.req.query.v) response.set("Cache-Control", "public, max-age=31536000, immutable");
}

/**
 * The game's models, pictures and sounds. A missing file ends here with a real 404: the page server behind would
 * answer it with the page itself, and the client would try to read that as a model.
 */
export function assetFiles(folder: string): Router {
  const router = express.Router();
  for (const root of ROOTS) {
    router.use(root, express.static(join(folder, root), { index: false, redirect: false, setHeaders: keepHashed }));
    router.use(root, (_, response) => {
      response.status(404).type("text").send("Dosya yok");
    });
  }
  return router;
}
