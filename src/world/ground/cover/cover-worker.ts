import { servePage } from "#platform/page/serve-page";
import { finish } from "#shared/steps";
import { type AtlasOrder, paintAtlas } from "./cover-atlas";

servePage((order: AtlasOrder) => {
  const bytes = finish(paintAtlas(order));
  postMessage(bytes, { transfer: bytes ? [bytes.buffer] : [] });
});
