import { FileToolsOptions } from "@babylonjs/core/Misc/fileTools";
import { assetUrl } from "#platform/asset-manifest";

/** Once, by the entry point, before any engine exists: every file the engine loads gets its versioned address. */
export function installUrlPreprocessor(): void {
  FileToolsOptions.PreprocessUrl = assetUrl;
}
