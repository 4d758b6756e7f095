import { defineConfig } from "vite";

export default defineConfig({
  publicDir: false, // the server hands out the asset files itself
  build: {
    assetsDir: "client", // `/assets/` holds the game's models and pictures
    target: "es2022",
    chunkSizeWarningLimit: 1500,
  },
});
