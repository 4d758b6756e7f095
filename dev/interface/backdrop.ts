/**
 * A painted world behind the interface, one picture for each kind of light in which texts have to be legible: bright snow
 * and a dark dungeon are the extremes.
 */

const WORLDS = {
  valley: { sky: ["#f0b878", "#f6d9a8"], hills: ["#8a9a5c", "#6f7a35", "#a98b4a"], things: "#2f4a2a" },
  snow: { sky: ["#cfe0ee", "#f4f8fb"], hills: ["#e2e9f0", "#f1f5f8", "#dfe7ee"], things: "#2c4a48" },
  dungeon: { sky: ["#0a0a10", "#17151d"], hills: ["#241f26", "#2b262c", "#1b181e"], things: "#5a4c48" },
};
export type World = keyof typeof WORLDS;
export const isWorld = (name: string): name is World => Object.hasOwn(WORLDS, name);

export function paintWorld(canvas: HTMLCanvasElement, world: World): void {
  const pen = canvas.getContext("2d");
  if (!pen) return;
  const [width, height] = [innerWidth, innerHeight];
  canvas.width = width * devicePixelRatio;
  canvas.height = height * devicePixelRatio;
  pen.scale(devicePixelRatio, devicePixelRatio);
  const { sky, hills, things } = WORLDS[world];
  const air = pen.createLinearGradient(0, 0, 0, height * 0.5);
  sky.forEach((colour, index) => {
    air.addColorStop(index, colour);
  });
  pen.fillStyle = air;
  pen.fillRect(0, 0, width, height);
  hills.forEach((colour, row) => {
    const top = height * (0.34 + row * 0.2);
    pen.fillStyle = colour;
    pen.beginPath();
    pen.moveTo(0, height);
    for (let x = 0; x <= width; x += 12) {
      pen.lineTo(x, top + 26 * Math.sin(x / (190 - row * 40) + row * 2) + 7 * Math.sin(x / 37 + row));
    }
    pen.lineTo(width, height);
    pen.fill();
    pen.fillStyle = things;
    for (let tree = 0; tree < 9; tree++) {
      const x = ((tree * 0.137 + row * 0.21) % 1) * width;
      const size = (14 + ((tree * 7) % 11)) * (row + 1);
      pen.beginPath();
      pen.moveTo(x, top - size);
      pen.lineTo(x + size * 0.4, top + size * 0.8);
      pen.lineTo(x - size * 0.4, top + size * 0.8);
      pen.fill();
    }
  });
}
