import { defineConfig } from "vite";
import { assetManifest } from "./dev/asset-manifest-plugin";

export default defineConfig({
  publicDir: false, // the server hands out the asset files itself
  plugins: [assetManifest()],
  build: {
    assetsDir: "client", // `/assets/` holds the game's models and pictures
    target: "es2022",
    chunkSizeWarningLimit: 1500,
  },
});
