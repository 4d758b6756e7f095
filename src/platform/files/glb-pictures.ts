/** Finds the pictures inside a binary glTF model. */

const MAGIC = 0x46546c67; // "glTF"

interface Contents {
  images?: { bufferView?: number }[];
  bufferViews?: { byteOffset?: number; byteLength: number }[];
}

/** In the order of the model's images; null for an image in a separate file. Empty if the file isn't a binary glTF. */
export function glbPictures(bytes: ArrayBuffer): (Blob | null)[] {
  const header = new DataView(bytes);
  if (bytes.byteLength < 20 || header.getUint32(0, true) !== MAGIC) return [];
  const end = 20 + header.getUint32(12, true);
  const { images = [], bufferViews = [] }: Contents = JSON.parse(
    new TextDecoder().decode(new Uint8Array(bytes, 20, end - 20)),
  );
  return images.map(({ bufferView }) => {
    const view = bufferView === undefined ? undefined : bufferViews[bufferView];
    return view ? new Blob([new Uint8Array(bytes, end + 8 + (view.byteOffset ?? 0), view.byteLength)]) : null;
  });
}
