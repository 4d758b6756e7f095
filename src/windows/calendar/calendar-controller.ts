import type { Notice } from "#platform/page/notice";
import type { PendingRequests } from "#platform/server/pending-requests";
import type { Send } from "#platform/server/room-link";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { CalendarView } from "#shared/protocol/progress/calendar";
import type { RestView } from "#shared/protocol/progress/rest";
import type { ActionResult } from "#shared/protocol/results";
import type { SelfView } from "#shared/protocol/self-view";
import { LoginCalendarWindow } from "./login-calendar-window";
import { RestRewardDialog } from "./rest-reward-dialog";

export interface CalendarOptions {
  host: HTMLElement;
  map: MapInfo;
  send: Send;
  pending: PendingRequests;
  notice: Notice;
  system(text: string): void;
  /** A box can be opened today. */
  onWaiting(waiting: boolean): void;
}

/** What the game gives to those who come back: the daily boxes and the rewards of a rested character. */
export class CalendarController {
  private readonly calendar: LoginCalendarWindow;
  private readonly rest: RestRewardDialog;

  constructor(private readonly options: CalendarOptions) {
    const { host, map, send, pending } = options;
    this.calendar = new LoginCalendarWindow(host, map, {
      claim: () => send("calendarClaim", EMPTY_PAYLOAD),
      ask: () => send("calendarView", EMPTY_PAYLOAD),
    });
    this.rest = new RestRewardDialog(host, {
      collect: (double) => send("restCollect", { double }),
      close: () => this.rest.hide(),
    });
    pending.onChange(() => {
      this.calendar.setBusy(pending.isPending("calendarClaim"));
      this.rest.setBusy(pending.isPending("restCollect"));
    });
  }

  setSelf({ premium = 0 }: Pick<SelfView, "premium">): void {
    this.rest.setBalance(premium);
  }

  onCalendar(view: CalendarView, arrivedAt = performance.now()): void {
    this.calendar.setView(view, arrivedAt);
    this.options.onWaiting(!view.claimedToday && view.boxes.length > 0);
  }

  onRest(view: RestView | null): void {
    this.rest.setView(view);
  }

  onResult({ action, ok, message }: ActionResult): void {
    if (action === "calendarClaim" && ok && message) this.options.system(message);
    if (message) this.options.notice(message, ok ? "ok" : "error");
  }

  toggleCalendar(): void {
    this.calendar.toggle();
  }

  escape(): boolean {
    if (!this.rest.isOpen) return this.calendar.close();
    this.rest.hide();
    return true;
  }

  frame(now: number): void {
    this.calendar.frame(now);
  }
}
