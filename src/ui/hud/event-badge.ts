/** The events that run: what is worth more now (experience, drops, gold, stones), and for how long. */
import { dateAt } from "#platform/page/date-at";
import { appendEl } from "#platform/page/elements";
import type { Notice } from "#platform/page/notice";
import type { ServerMessages } from "#shared/protocol/messages";
import type { ServerTime } from "#shared/protocol/words";
import type { EventKind, ScheduledEvent } from "#shared/protocol/world/events";
import { eventMultiplierText } from "#shared/social/event-texts";
import { eventTimeLeftText } from "#shared/time-texts";
import { hudPart } from "./lanes";
import "./event-badge.css";

const EVENT_GLYPHS: Readonly<Record<EventKind, string>> = { tecrube: "✦", dusme: "❖", altin: "●", metin: "◆" };
const REDRAW_MS = 1000;

export class EventBadge {
  private readonly el: HTMLElement;
  private active: readonly ScheduledEvent[] = [];
  /** Server clock minus ours. */
  private offset = 0;
  private timer: ReturnType<typeof setInterval> | undefined;
  private shown = "";

  constructor(
    host: HTMLElement,
    private readonly notice: Notice,
  ) {
    this.el = hudPart("event-badge", host);
    this.el.hidden = true;
  }

  set({ active, serverNow }: ServerMessages["events"], arrivedAt: number): void {
    this.active = active;
    this.offset = serverNow - dateAt(arrivedAt);
    if (active.length > 0) this.timer ??= setInterval(() => this.draw(), REDRAW_MS);
    this.draw();
  }

  private draw(): void {
    const pills = eventPills(this.active, Date.now() + this.offset);
    this.el.hidden = pills.length === 0;
    if (pills.length === 0 || !this.el.isConnected) {
      clearInterval(this.timer);
      this.timer = undefined;
      return;
    }
    const key = JSON.stringify(pills);
    if (key === this.shown) return;
    this.shown = key;
    this.el.replaceChildren(...pills.map((pill) => pillElement(pill, this.notice)));
  }
}

interface EventPill {
  id: string;
  kind: EventKind;
  title: string;
  left: string;
}

function eventPills(events: readonly ScheduledEvent[], now: ServerTime): EventPill[] {
  return events
    .filter(({ endsAt }) => endsAt > now)
    .map(({ id, kind, name, factor, endsAt }) => ({
      id,
      kind,
      title: `${name} · ${eventMultiplierText(kind, factor)}`,
      left: eventTimeLeftText(endsAt - now),
    }));
}

function pillElement({ id, kind, title, left }: EventPill, notice: Notice): HTMLElement {
  const pill = appendEl("div", `event-pill ${kind}`);
  pill.dataset.id = id;
  pill.title = `Zamanlanmış etkinlik: ${title}`; // small screens hide the name
  pill.onclick = () => notice(title); // touch screens show no `title`
  appendEl("span", "event-icon", pill, EVENT_GLYPHS[kind]);
  appendEl("span", "event-name", pill, title);
  appendEl("span", "event-left", pill, left);
  return pill;
}
