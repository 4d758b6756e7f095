/** Builds the rewards for regular play and progress: calendar, season, achievements. */

import type { InputParts } from "#session/input/input-wiring";
import type { LoadedWorld } from "#session/load-map";
import type { WorldSession } from "#session/session-state";
import { PREMIUM_PASS_ID } from "#shared/economy/season-pass";
import { ownEntry } from "#shared/own-entry";
import { CalendarController } from "#windows/calendar/calendar-controller";
import { ProgressController } from "#windows/progress/progress-controller";
import { SeasonController } from "#windows/season/season-controller";
import type { InterfaceParts } from "./build-interface";
import type { SocialParts } from "./build-social";
import type { ViewParts } from "./build-views";

export interface RewardParts {
  calendar: CalendarController;
  season: SeasonController;
  progress: ProgressController;
}

export function buildRewards(
  { send, pending, messages, progress: progressMessages }: WorldSession,
  { map }: LoadedWorld,
  { hud, ui, buttons, guild }: ViewParts & InterfaceParts & InputParts & SocialParts,
): RewardParts {
  const common = {
    host: hud.root,
    send,
    notice: hud.notice.bind(hud),
    system: (text: string) => ui.chat.addSystem(text),
  };
  const calendar = new CalendarController({
    ...common,
    pending,
    map,
    onWaiting: (waiting) => buttons.setBadge("calendar", waiting ? 1 : 0),
  });
  const season = new SeasonController({
    ...common,
    map,
    tooltip: ui.tooltip,
    onWaiting: (count) => buttons.setBadge("season", count),
    buyPremium: (product) => ui.buyPremiumProduct(product),
    product: () => map.premiumShop?.find(({ id }) => id === PREMIUM_PASS_ID) ?? null,
  });
  messages.route({
    season(view, arrivedAt) {
      season.onSeason(view, arrivedAt);
      ui.onSeason(view, arrivedAt);
    },
    calendar: (view, arrivedAt) => calendar.onCalendar(view, arrivedAt),
    rest: ({ view }) => calendar.onRest(view),
  });
  const progress = new ProgressController({
    ...common,
    journal: ui.journal,
    rankings: guild.rankings,
    itemName: (itemId) => ownEntry(map.items, itemId)?.name ?? itemId,
    onWaiting: (count) => buttons.setBadge("achievements", count),
  });
  progressMessages.attach(progress);
  return { calendar, season, progress };
}
