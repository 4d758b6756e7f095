/**
 * Which texts the interface writes and does not show, and why. The check finds all others. A new line here is a decision:
 * the text has to be told elsewhere, or to be of no use there.
 */

export interface LeftOut {
  /** Selector, also of what holds them. */
  texts: string;
  /** Media query; every screen when absent. */
  on?: string;
  why: string;
}

const LOW = "(max-height: 520px)";
const SMALL = "(max-height: 520px), (max-width: 559px)";
/** No room for a foe beside a boss, nor for more than one short answer. */
const SMALLEST = "(max-height: 520px), (max-height: 700px) and (max-width: 559px)";
const SHORT_UPRIGHT = "(max-width: 559px) and (max-height: 700px)";
const SMALLEST_FLAT = "(min-width: 560px) and (max-width: 699px) and (max-height: 520px)";

export const LEFT_OUT: readonly LeftOut[] = [
  // Everywhere
  { texts: ":is(.toast, .banner, .player-announce, .ach-toast):not(.show)", why: "has been said" },
  { texts: ".skill-name", why: "the icon stands for it; it is read aloud" },
  {
    texts: ".skill.counting > :is(.skill-mp, .skill-level)",
    why: "the seconds until the skill can be used stand there",
  },
  { texts: '.skill[data-blocked="locked"] > :is(.skill-mp, .skill-level)', why: "the level it asks for stands there" },
  { texts: ".chat-log:not(.show-time) .chat-time", why: "the player wants no times" },
  { texts: '.chat-log[data-tab="general"] > :not([data-tabs~="general"])', why: "stands on another tab" },
  { texts: ".inv-rows:not(.shown)", why: "stands on the bag's last page" },
  { texts: ".tooltip-worn .tt-req", why: "whoever wears it may" },
  { texts: ".hud:has(> .onb-emote-menu:not([hidden])) > .onb-hint", why: "waits until the gestures are closed" },
  { texts: ".hud:has(> .boss-bar:not([hidden])) > .onb-hint", why: "waits until the boss has fallen" },

  // Touch screens
  { texts: ".touch-ui :is(.skill-key, .pp-key, .inv-hint)", why: "tells of keys and of a mouse" },
  { texts: ".touch-ui .skill-mp", why: "the thumb's buttons are too small; the list of skills tells it" },
  { texts: ".touch-ui:not(.tc-chat-open) .chat", why: "opens at a touch" },
  { texts: ".touch-ui .is-dead > :is(.skillbar, .touch-controls)", why: "the dead can use nothing" },
  { texts: "body:not(.touch-ui) .trade-chat", why: "the chat is always there" },

  // For want of room
  { texts: ".touch-ui .frame-gold", on: SMALL, why: "the bag tells it" },
  { texts: ".touch-ui .zone", on: SMALL, why: "is said in large words whenever it changes" },
  { texts: ".touch-ui .minimap-north", on: SMALL, why: "north is always up" },
  { texts: ".touch-ui .event-name", on: SMALL, why: "sign and time left tell it" },
  { texts: ".event-badge:has(~ .in-arena) .event-name", on: "(max-width: 1365px)", why: "sign and time left tell it" },
  { texts: "body:not(.touch-ui) .event-name", on: LOW, why: "sign and time left tell it" },
  { texts: ".touch-ui .dense .pt-info", on: SMALL, why: "of a large party, names and health matter" },
  {
    texts: ".touch-ui .pt-head",
    on: SMALL,
    why: "the members are counted at a glance; their menu leads out of the party",
  },
  {
    texts: ".hud:has(> :is(.game-window, .points-panel):not([hidden])) > .notices > :not(:last-child)",
    on: "(max-height: 899px), (max-width: 1599px)",
    why: "would lie on what is pressed next",
  },
  { texts: ".notice:not(:last-child)", on: SMALLEST, why: "the newest answer matters" },
  {
    texts: ".hud:has(> .boss-bar:not([hidden])):has(> .toast.show) > .notices > :not(:last-child)",
    on: "(max-width: 559px)",
    why: "the newest answer matters",
  },
  { texts: ".boss-bar:not([hidden]) ~ .target-frame", on: SMALLEST, why: "a boss matters more" },
  {
    texts: ".boss-bar:not([hidden]) ~ .target-frame > .cast-bar",
    on: "(max-height: 760px)",
    why: "a boss matters more",
  },
  {
    texts: ".hud:has(> .player-announce.show):has(> .banner.show) .toast-sub",
    on: SMALLEST,
    why: "three news at once",
  },
  {
    texts: ".arena-hud > :is(.arena-title, .arena-head, .arena-list, .arena-rewards)",
    on: SMALLEST,
    why: "the boss, the time and the own place matter more; all of it is told at the end",
  },
  {
    texts: ".dz-exit:not([hidden]) ~ .dz-strip, .dz-strip:has(~ .dz-exit:not([hidden]))",
    on: "(max-width: 699px) and (max-height: 520px)",
    why: "the way out tells that all is done",
  },
  {
    texts: '.hud:has(> .onb-hint[data-arrow="none"]:not([hidden])) .quest-tracker',
    on: "(max-width: 699px) and (max-height: 520px)",
    why: "a hint takes its place for a while",
  },
  {
    texts: '.hud:has(> .onb-hint[data-arrow="none"]:not([hidden])) .quick-extras',
    on: "(max-height: 520px)",
    why: "a hint takes its place for a while",
  },
  { texts: ".friend-prompt:nth-child(n + 3)", why: "comes when the first are answered; the chat names all" },
  {
    texts: ".friend-prompt:not(:first-child)",
    on: `${SMALL}, (max-height: 760px)`,
    why: "comes when the first is answered",
  },
  { texts: ".hud:has(> .friend-prompts > .friend-prompt) > .prompt", on: SMALL, why: "the thumb's button says it" },
  {
    texts: ".hud:has(> .friend-prompts > .friend-prompt) > .notices > :not(:last-child)",
    on: `${SMALL}, (max-height: 760px)`,
    why: "a request takes its place",
  },
  { texts: "body:not(.touch-ui) .hud:has(> .war-hud:not([hidden])) .pf-actions", why: "unfolds under the pointer" },
  {
    texts: ".hud:has(> .war-hud:not([hidden])) :is(.pf-buffs, .pf-actions)",
    on: SMALL,
    why: "an enemy's health matters",
  },
  {
    texts: ".event-badge:has(~ .hud > .war-hud:not([hidden]))",
    on: "(max-width: 559px)",
    why: "the score matters more",
  },
  { texts: ".left-stack.dense .pt-head", on: "(max-height: 760px)", why: "the menu of each member leads out" },
  { texts: ".left-stack.dense .pt-info", on: SMALL, why: "of a large party, names and health matter" },
  {
    texts: ".hud:has(> .boss-bar:not([hidden])):has(> .dz-strip) > .notices > :not(:last-child)",
    on: "(max-height: 760px)",
    why: "the newest answer matters",
  },
  {
    texts: ".hud:has(> .dz-strip) > .boss-bar:not([hidden]) ~ .target-frame",
    on: "(max-width: 559px)",
    why: "a boss matters more",
  },
  { texts: ".rk-first", on: "(max-width: 699px)", why: "leads the list below, too" },
  { texts: ".inv-hint", on: "(max-height: 640px)", why: "the help tells it" },
  { texts: ".war-target, .war-feed, .war-me", on: SMALL, why: "the score matters more" },
  {
    texts: ".touch-ui :is(.war-name, .war-bar)",
    on: "(max-width: 799px) and (max-height: 520px)",
    why: "the score matters more",
  },
  { texts: ".hud:has(> .war-hud:not([hidden])) .quest-tracker", on: SMALL, why: "a war has no time for quests" },
  {
    texts: ".hud:has(> .dz-strip:not([hidden])) .quest-tracker",
    on: SHORT_UPRIGHT,
    why: "nothing in a dungeon can be done for other quests",
  },
  {
    texts: ".event-badge:has(~ .hud > .dz-strip:not([hidden]))",
    on: SMALLEST_FLAT,
    why: "time and lives matter more",
  },
  {
    texts: ".touch-ui .hud:has(> .friend-prompts > .friend-prompt) .quick-extras",
    on: SMALLEST_FLAT,
    why: "a request takes its place until it is answered",
  },
  {
    texts: ".touch-ui .hud:has(> .friend-prompts > .friend-prompt) > .mail-hud",
    on: SHORT_UPRIGHT,
    why: "a request takes its place until it is answered",
  },
  {
    texts: ".hud:has(> .friend-prompts > .friend-prompt) .pf-buffs",
    on: `${SMALL}, (max-height: 760px)`,
    why: "a request takes its place until it is answered",
  },
  {
    texts: ".arena-hud > :is(.arena-head, .arena-rewards), .arena-list > li:not(:first-child)",
    on: "(max-height: 760px)",
    why: "as many as there is room for; all of it is told at the end",
  },
  { texts: ".player-frame .tf-rank", on: LOW, why: "the level beside it tells it" },
  { texts: ".ml-back", on: "(min-height: 521px) and (min-width: 560px)", why: "the list is there" },
  {
    texts: ".ml-inbox.has-open > .ml-list, .ml-inbox.has-open + .gd-note",
    on: SMALL,
    why: "an open letter takes its place",
  },
  {
    texts: ".hud:has(> .recipes-win:not([hidden])) > .inventory",
    on: "(max-width: 559px)",
    why: "the recipes cover the bag, which is there again when they are closed",
  },
  {
    texts: ".inventory:has(~ .game-window:not([hidden])) :is(.inv-doll, .inv-foot, .inv-rows)",
    on: "(max-height: 520px), (max-width: 1100px)",
    why: "the bag stands beside another window",
  },
];
