/**
 * The last step of every model file: numbers as short as the eye allows, pictures as WebP, everything inside one file.
 * Positions keep full precision, because the client measures models by their corners.
 */

import { type Document, NodeIO, type Texture } from "@gltf-transform/core";
import { EXTTextureWebP, KHRMeshQuantization } from "@gltf-transform/extensions";
import { quantize } from "@gltf-transform/functions";
import sharp from "sharp";

export interface Pixels {
  data: Uint8Array;
  width: number;
  height: number;
}

export interface Encoding {
  quality: number;
  shrinkTo?: number;
}

/** Three or four channels, as many bytes a texel as there are. */
export function webp({ data, width, height }: Pixels, { quality, shrinkTo = width }: Encoding): Promise<Uint8Array> {
  const channels = (data.length / width / height) as 3 | 4;
  return sharp(data, { raw: { width, height, channels } })
    .resize(shrinkTo)
    .webp({ quality, alphaQuality: 90, smartSubsample: true, effort: 6 })
    .toBuffer();
}

export async function addPicture(
  document: Document,
  name: string,
  pixels: Pixels,
  encoding: Encoding,
): Promise<Texture> {
  document.createExtension(EXTTextureWebP).setRequired(true);
  return document
    .createTexture(name)
    .setMimeType("image/webp")
    .setImage(await webp(pixels, encoding));
}

const writer = () => new NodeIO().registerExtensions([EXTTextureWebP, KHRMeshQuantization]);

async function shorten(document: Document): Promise<void> {
  document.createExtension(KHRMeshQuantization).setRequired(true);
  await document.transform(
    quantize({ pattern: /^(NORMAL|TEXCOORD|JOINTS|WEIGHTS)/, quantizeNormal: 8, quantizeWeight: 8, cleanup: false }),
  );
  for (const accessor of document.getRoot().listAccessors())
    if (accessor.listParents().length === 1) accessor.dispose(); // nothing else uses it any more
}

export async function glbFile(document: Document): Promise<Uint8Array> {
  await shorten(document);
  return writer().writeBinary(document);
}

/** For names that end in `.gltf`: text that carries its bytes inside. */
export async function gltfFile(document: Document): Promise<Uint8Array> {
  await shorten(document);
  const { json, resources } = await writer().writeJSON(document, { basename: "model" });
  for (const file of [...(json.buffers ?? []), ...(json.images ?? [])]) {
    const kind = "mimeType" in file ? file.mimeType : "application/octet-stream";
    const bytes = Buffer.from(resources[file.uri!]!);
    file.uri = `data:${kind};base64,${bytes.toString("base64")}`;
  }
  return new TextEncoder().encode(JSON.stringify(json));
}

export const modelFile = (path: string, document: Document): Promise<Uint8Array> =>
  path.endsWith(".gltf") ? gltfFile(document) : glbFile(document);
