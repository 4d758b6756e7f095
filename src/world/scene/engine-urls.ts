import { FileToolsOptions } from "@babylonjs/core/Misc/fileTools";
import { assetUrl } from "#platform/asset-manifest";

/** Once, by the program entry, before any engine exists: every file the engine loads gets its versioned address. */
export function installUrlPreprocessor(): void {
  FileToolsOptions.PreprocessUrl = assetUrl;
}
