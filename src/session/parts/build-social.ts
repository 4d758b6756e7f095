/** Builds friends, party, guild and duels: all that players do with each other besides trading. */

import type { InputParts } from "#session/input/input-wiring";
import type { LoadedWorld } from "#session/load-map";
import type { WorldSession } from "#session/session-state";
import { whisperPrefix } from "#shared/social/whisper";
import { DuelController } from "#windows/duel/duel-controller";
import { GuildController } from "#windows/guild/guild-controller";
import { GuildWarHud } from "#windows/guild-war/guild-war-hud";
import { OnboardingManager } from "#windows/onboarding/onboarding-manager";
import { SocialController } from "#windows/social/social-controller";
import { DuelRing } from "#world/objects/duel-ring";
import type { ControlParts } from "./build-controls";
import type { InterfaceParts } from "./build-interface";
import type { OverlayParts } from "./build-overlays";
import type { TradeParts } from "./build-trade";
import type { ViewParts } from "./build-views";

export interface SocialParts {
  social: SocialController;
  duelRing: DuelRing;
  duel: DuelController;
  guild: GuildController;
  guildWar: GuildWarHud;
}

type Parts = ViewParts & OverlayParts & ControlParts & InterfaceParts & TradeParts & InputParts;

export function buildSocial(session: WorldSession, { map, scene, sound }: LoadedWorld, parts: Parts): SocialParts {
  const { hud, entities, target, ui, trade, requestStack, buttons, combat, movement, options } = parts;
  const { send, pending, pos } = session;
  const buffNames = new Map([["xp_scroll", "2× Tecrübe Parşömeni"]]);
  for (const [id, { name }] of Object.entries(map.skills)) buffNames.set(id, name);
  const duelRing = new DuelRing(scene);
  const duel = new DuelController({
    host: hud.root,
    promptsHost: requestStack,
    hud,
    chat: ui.chat,
    send,
    play: (key) => sound.play(key),
    setOpponent: (id) => entities.setDuelOpponent(id),
    ring: duelRing,
    onBegin() {
      combat.cooldowns.clear();
      // Else spells would still go to the monster that was the target before the duel; the opponent can't be clicked.
      movement.cancelAutopilot();
      target.select(null);
    },
  });
  const guild: GuildController = new GuildController({
    host: hud.root,
    promptsHost: requestStack,
    map,
    tooltip: ui.tooltip,
    send,
    pending,
    serverNow: session.serverNow,
    chat: ui.chat,
    hud,
    onGuildChange: () => social.refreshGuild(),
    options,
    inspectRanked(charId, name) {
      ui.inspect.load(`rank:${charId}`, name, () => send("rankingInspect", { charId }));
    },
  });
  const guildWar = new GuildWarHud(hud.root);
  const social = new SocialController({
    host: hud.root,
    partyHost: hud.leftStack,
    promptsHost: requestStack,
    titles: map.titles ?? [],
    hud,
    chat: ui.chat,
    send,
    pending,
    players: entities.players,
    pos,
    inspect: (id) => ui.inspectPlayer(id),
    trade: (name) => trade.request(name),
    duel: (name) => duel.challenge(name),
    onPending: (count) => buttons.setBadge("friends", count),
    guild: () => guild.mine(),
    mapId: session.channelKey,
    buffName: (id) => buffNames.get(id) ?? id,
    selfName: () => session.self?.name ?? "",
    onPartyMembers: (ids) => entities.setParty(ids),
  });
  session.messages.route({
    social: (view) => social.onView(view),
    socialEvent: (event) => social.onEvent(event),
    socialResult: (result) => social.onResult(result),
    whisper: (message) => social.onWhisper(message),
    party: (view) => social.onParty(view),
    partyEvent: (event) => social.onPartyEvent(event),
    partyChat: (message) => social.onPartyChat(message),
    partyVitals: (vitals) => social.onPartyVitals(vitals),
    duel: (message) => duel.onView(message),
    duelEvent: (event) => duel.onEvent(event),
  });

  session.messages.route({
    guild: (state) => guild.onState(state),
    guildEvent: (event) => guild.onEvent(event),
    guildChat: (message) => guild.onChat(message),
    rankings: (view) => guild.onRankings(view),
    profile: (view) => guild.onProfile(view),
    guildWar: (info) => guild.onWar(info),
    guildWarEvent: (event) => guild.onWarEvent(event),
    guildWarLive(live, arrivedAt) {
      guildWar.set(live, arrivedAt);
      entities.setWarEnemy(guildWar.enemyGuild);
    },
  });
  const onboarding = new OnboardingManager({
    host: hud.root,
    map,
    send,
    chat: ui.chat,
    options: options.el,
    self: () => session.self,
    me: session.me,
    pos,
    monsters: () => entities.monsters,
    drops: () => session.room.state.drops,
    inParty: () => session.partySize > 0,
    inGuild: () => guild.mine() !== null,
    inDuel: () => duel.opponentId !== null,
    emote: (id, { clips, loop }) => void entities.emote(id, clips, loop),
  });
  session.messages.route({
    hints: (message) => onboarding.onHints(message),
    emote: (message) => onboarding.onEmote(message),
  });

  ui.chat.onName = (name, kind) => {
    if (session.ended || name === session.self?.name) return;
    const inView = kind === "whisper" ? undefined : [...entities.players].find(([, { state }]) => state.name === name);
    if (!inView) {
      ui.chat.prefill(whisperPrefix(name));
      return;
    }
    social.selectPlayer(inView[0]);
    target.select(null);
  };
  return { social, duelRing, duel, guild, guildWar };
}
