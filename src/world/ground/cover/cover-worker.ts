import { finish } from "#shared/steps";
import { type AtlasOrder, paintAtlas } from "./cover-atlas";

addEventListener("message", ({ data }: MessageEvent<AtlasOrder>) => {
  const bytes = finish(paintAtlas(data));
  postMessage(bytes, { transfer: bytes ? [bytes.buffer] : [] });
});
postMessage("ready");
