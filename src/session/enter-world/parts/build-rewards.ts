/** What the game gives to those who come back. */
import { CalendarController } from "../../../windows/calendar/calendar-controller";
import type { InputParts } from "../input/input-wiring";
import type { LoadedWorld } from "../load-map";
import type { WorldSession } from "../session-state";
import type { InterfaceParts } from "./build-interface";
import type { ViewParts } from "./build-views";

export interface RewardParts {
  calendar: CalendarController;
}

export function buildRewards(
  { send, messages }: WorldSession,
  { map }: LoadedWorld,
  { hud, ui, buttons }: ViewParts & InterfaceParts & InputParts,
): RewardParts {
  const calendar = new CalendarController({
    host: hud.root,
    map,
    send,
    notice: (text, kind) => hud.notice(text, kind),
    system: (text) => ui.chat.addSystem(text),
    onWaiting: (waiting) => buttons.setBadge("calendar", waiting ? 1 : 0),
  });
  messages.route({
    calendar: (view, arrivedAt) => calendar.onCalendar(view, arrivedAt),
    rest: ({ view }) => calendar.onRest(view),
  });
  return { calendar };
}
