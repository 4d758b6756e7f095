import type { WindowEntry } from "#windows/window-entry";
import type { CalendarController } from "./calendar-controller";

export const CALENDAR: WindowEntry<{ calendar: CalendarController }> = {
  name: "Giriş Takvimi",
  key: "KeyJ",
  help: "Giriş Takvimi (her gün bir hediye)",
  icon: "M3.8 6h16.4v14.5H3.8zM3.8 10.2h16.4M8 3.3v4.2M16 3.3v4.2M8.3 15.2l2.7 2.6 4.8-4.8",
  toggle: ({ calendar }) => calendar.toggleCalendar(),
  close: ({ calendar }) => calendar.escape(),
};
