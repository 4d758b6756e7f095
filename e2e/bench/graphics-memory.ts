/** How much memory the page takes on the GPU. */

declare global {
  interface Window {
    graphicsBytes(): { textures: number; targets: number; vertices: number };
  }
}

/** Runs in the page, before anything else: records the size of everything that is uploaded to WebGL. */
export function countGraphics(): void {
  const gl = WebGL2RenderingContext.prototype;
  const WIDE = new Map<number, number>([
    [gl.R8, 1],
    [gl.R16F, 2],
    [gl.RG8, 2],
    [gl.RGB8, 3],
    [gl.RGBA16F, 8],
    [gl.RG32F, 8],
    [gl.RGBA32F, 16],
    [gl.DEPTH_COMPONENT16, 2],
  ]);
  const bound = new Map<number, object>();
  const levels = new Map<object, Map<string, number>>();
  const targets = new WeakSet<object>();
  const buffers = new Map<object, number>();
  const boundBuffers = new Map<number, object>();
  const note = (owner: object | undefined, level: string, bytes: number) => {
    if (!owner) return;
    if (!levels.has(owner)) levels.set(owner, new Map());
    levels.get(owner)!.set(level, bytes);
  };
  const keyOf = (target: number) =>
    target >= gl.TEXTURE_CUBE_MAP_POSITIVE_X && target <= gl.TEXTURE_CUBE_MAP_NEGATIVE_Z ? gl.TEXTURE_CUBE_MAP : target;
  const before = (name: string, watch: (values: never[]) => void) => {
    const methods = gl as unknown as Record<string, (...values: never[]) => unknown>;
    const original = methods[name]!;
    methods[name] = function (this: unknown, ...values) {
      watch(values);
      return original.apply(this, values);
    };
  };
  before("bindTexture", ([target, texture]) => bound.set(target!, texture!));
  before("bindRenderbuffer", ([target, buffer]) => bound.set(target!, buffer!));
  before("bindBuffer", ([target, buffer]) => boundBuffers.set(target!, buffer!));
  before("texImage2D", (values: (number & { width: number; height: number })[]) => {
    const [target, level, format] = values as unknown as [number, number, number];
    const image = values[5];
    const [width, height] = values.length > 6 ? [values[3]!, values[4]!] : [image!.width, image!.height];
    note(bound.get(keyOf(target)), `${target} ${level}`, width * height * (WIDE.get(format) ?? 4));
  });
  const store = ([target, count, format, width, height, depth = 1]: number[]) => {
    const whole = width! * height! * depth * (WIDE.get(format!) ?? 4);
    note(bound.get(target!), "all", count! > 1 ? (whole * 4) / 3 : whole);
  };
  before("texStorage2D", store);
  before("texStorage3D", store);
  before("texImage3D", ([target, , format, width, height, depth]: number[]) =>
    store([target!, 1, format!, width!, height!, depth!]),
  );
  before("generateMipmap", ([target]) => {
    const known = levels.get(bound.get(target!)!);
    const base = [...(known ?? [])].filter(([level]) => level.endsWith(" 0")).reduce((sum, [, size]) => sum + size, 0);
    known?.set("smaller", base / 3);
  });
  before("renderbufferStorage", ([target, format, width, height]: number[]) => {
    store([target!, 1, format!, width!, height!]);
    targets.add(bound.get(target!)!);
  });
  before("renderbufferStorageMultisample", ([target, samples, format, width, height]: number[]) => {
    store([target!, 1, format!, width!, height!, Math.max(1, samples!)]);
    targets.add(bound.get(target!)!);
  });
  before("framebufferTexture2D", ([, , , texture]) => texture && targets.add(texture));
  before("framebufferTextureLayer", ([, , texture]) => texture && targets.add(texture));
  before("bufferData", ([target, data]: (number & ArrayBufferView)[]) => {
    const buffer = boundBuffers.get(target!);
    if (buffer) buffers.set(buffer, typeof data === "number" ? data : data!.byteLength);
  });
  before("deleteTexture", ([texture]) => levels.delete(texture!));
  before("deleteRenderbuffer", ([buffer]) => levels.delete(buffer!));
  before("deleteBuffer", ([buffer]) => buffers.delete(buffer!));
  window.graphicsBytes = () => {
    const sum = (sizes: Iterable<number>) => [...sizes].reduce((all, size) => all + size, 0);
    const found = { textures: 0, targets: 0, vertices: sum(buffers.values()) };
    for (const [texture, sizes] of levels) found[targets.has(texture) ? "targets" : "textures"] += sum(sizes.values());
    return found;
  };
}
