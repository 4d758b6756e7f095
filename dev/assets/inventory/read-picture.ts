import sharp, { type Metadata } from "sharp";

const SHOWN = new Set<string | undefined>(["jpeg", "png", "webp", "gif", "heif"]);

/** Throws if a part of the picture is missing, which its header alone doesn't show, or if browsers can't read it. */
export async function readPicture(source: string | Uint8Array): Promise<Metadata> {
  const picture = sharp(source, { failOn: "error" });
  await picture.clone().resize(1, 1, { kernel: "nearest" }).raw().toBuffer();
  const facts = await picture.metadata();
  if (!SHOWN.has(facts.format)) throw new Error(`browsers show no ${facts.format}`);
  return facts;
}
