import { appendEl } from "#platform/page/elements";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { WheelPrize, WheelTier } from "#shared/protocol/economy/wheel";
import type { ClassId } from "#shared/protocol/words";
import { makePrizeIcon, prizeMark } from "./prize-icon";
import { easeOutQuart, wheelSegmentAt, wheelStopAngle } from "./wheel-maths";

const WHEEL_SPIN_MS = 4_200;
const TICK_MS = 45;
/** With more segments the pictures become smaller. */
const ROOMY_SEGMENTS = 16;

/** Two shades for each tier, which alternate around the disc. */
const WHEEL_TIER_COLORS: Record<WheelTier, readonly [even: string, odd: string]> = {
  siradan: ["#262019", "#1c1713"],
  nadir: ["#18294a", "#13213c"],
  destansi: ["#37204f", "#2b193f"],
  buyuk: ["#7a5514", "#5f410e"],
};

/** Equal segments, one for each prize, that turn until one of them lies under the pointer. */
export class WheelDisc {
  readonly el = appendEl("div", "wh-disc");
  private angle = 0;
  /** Ends the running spin at once. */
  private finish: (() => void) | null = null;

  constructor(
    private readonly map: MapInfo,
    private readonly prizes: readonly WheelPrize[],
    /** Another segment has come under the pointer. */
    private readonly onTick: () => void,
  ) {}

  get spinning(): boolean {
    return this.finish !== null;
  }

  /** Call it again when the class changes, because some prizes depend on it. */
  buildDisc(cls: ClassId): void {
    const { el, prizes } = this;
    const size = 360 / prizes.length;
    const start = `from ${-size / 2}deg`;
    const shades = prizes.map(({ tier }, index) => {
      const color = (WHEEL_TIER_COLORS[tier] ?? WHEEL_TIER_COLORS.siradan)[index % 2];
      return `${color} ${index * size}deg ${(index + 1) * size}deg`;
    });
    const line = "rgba(240, 212, 138, 0.55)";
    el.style.background =
      `repeating-conic-gradient(${start}, ${line} 0deg 0.5deg, transparent 0.5deg ${size}deg), ` +
      `conic-gradient(${start}, ${shades.join(", ")})`;
    el.style.setProperty("--seg", `${size}deg`);
    el.classList.toggle("dense", prizes.length > ROOMY_SEGMENTS);
    el.replaceChildren(...prizes.map((prize, index) => this.makeSegment(prize, index * size, cls)));
    this.turn(this.angle);
  }

  spinTo(index: number, instant: boolean, done: () => void): void {
    const { length } = this.prizes;
    const from = this.angle;
    const end = wheelStopAngle(from, index, length, Math.random() * 2 - 1);
    let frame = 0;
    this.finish = () => {
      cancelAnimationFrame(frame);
      this.finish = null;
      this.turn(end % 360);
      done();
    };
    if (instant) {
      this.finish();
      return;
    }
    const startedAt = performance.now();
    let tickedAt = startedAt;
    let ticked = wheelSegmentAt(from, length);
    const step = (): void => {
      const now = performance.now();
      const progress = (now - startedAt) / WHEEL_SPIN_MS;
      if (progress >= 1) {
        this.finish?.();
        return;
      }
      this.turn(from + (end - from) * easeOutQuart(progress));
      const segment = wheelSegmentAt(this.angle, length);
      if (segment !== ticked && now - tickedAt > TICK_MS) {
        ticked = segment;
        tickedAt = now;
        this.onTick();
      }
      frame = requestAnimationFrame(step);
    };
    frame = requestAnimationFrame(step);
  }

  /** Shows the result at once, for players who don't want to wait. */
  stop(): void {
    this.finish?.();
  }

  private turn(angle: number): void {
    this.angle = angle;
    this.el.style.transform = `rotate(${angle.toFixed(2)}deg)`;
  }

  private makeSegment(prize: WheelPrize, angle: number, cls: ClassId): HTMLElement {
    const segment = appendEl("div", `wh-seg t-${prize.tier}`);
    segment.dataset.prize = prize.id;
    segment.title = prize.name;
    segment.style.transform = `rotate(${angle}deg)`;
    appendEl("span", "wh-icon", segment).append(makePrizeIcon(this.map, prize, cls));
    appendEl("small", null, segment, prizeMark(prize));
    return segment;
  }
}
