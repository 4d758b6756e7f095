import { defineConfig } from "vite";
import { assetManifest } from "./dev/asset-manifest-plugin.ts";
import { cssLayers } from "./dev/css-layers-plugin.ts";
import { engineParts } from "./dev/engine-parts-plugin.ts";

export default defineConfig({
  publicDir: false, // the server hands out the asset files itself
  plugins: [assetManifest(), engineParts(), cssLayers()],
  // Servers on different ports would throw away each other's prepared packages.
  cacheDir: `node_modules/.vite/${process.env.PORT ?? "play"}`,
  // Everything at the first start: a package found later reloads the page in mid-game.
  optimizeDeps: { entries: ["index.html", "src/**/*.ts", "!src/**/*.test.ts"] },
  // Written by tools while somebody plays.
  server: { watch: { ignored: ["**/out/**", "**/dist/**"] } },
  build: {
    assetsDir: "client", // `/assets/` holds the game's models and pictures
    target: "es2022",
    rolldownOptions: {
      external: /^\/assets\//, // stays as it is in style sheets
      output: { charset: "ascii" }, // else browsers keep scripts with two bytes a character
    },
    chunkSizeWarningLimit: 2500,
    license: { fileName: "licenses.txt" },
  },
});
