/**
 * Which texts the interface writes and does not show, and why. The check finds all others. A new line here is a decision:
 * the text has to be told elsewhere, or to be of no use there. What the display leaves out for want of room stands in
 * `src/ui/hud/steps-back.css`.
 */

export interface LeftOut {
  /** Selector, also of what holds them. */
  texts: string;
  /** Media query; every screen when absent. */
  on?: string;
  why: string;
}

const SMALL = "(max-height: 520px), (max-width: 559px)";

export const LEFT_OUT: readonly LeftOut[] = [
  { texts: ":is(.toast, .banner, .player-announce, .ach-toast):not(.show), .notice.fade", why: "has been said" },
  { texts: ".waits", why: "matters least of what the front lane has no room for" },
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

  // With a finger, or with a mouse
  { texts: ".touch-ui :is(.skill-key, .pp-key, .inv-hint)", why: "tells of keys and of a mouse" },
  { texts: ".touch-ui .skill-mp", why: "the thumb's buttons are too small; the list of skills tells it" },
  { texts: ".touch-ui:not(.tc-chat-open) .chat", why: "opens at a touch" },
  { texts: ".touch-ui .is-dead :is(.skillbar, .touch-controls)", why: "the dead can use nothing" },
  { texts: "body:not(.touch-ui) .trade-chat", why: "the chat is always there" },
  {
    texts: "body:not(.touch-ui) :is(.war-hud, .duel-overlay):not([hidden]) ~ .player-frame > .pf-actions",
    why: "unfolds under the pointer",
  },

  { texts: ".zevra-app .portal-link", why: "the app shows no other page" },

  // Windows on small screens
  { texts: ".rk-first", on: "(max-width: 699px)", why: "leads the list below, too" },
  { texts: ".ml-back", on: "(min-height: 521px) and (min-width: 560px)", why: "the list is there" },
  {
    texts: ".ml-inbox.has-open > .ml-list, .ml-inbox.has-open + .gd-note",
    on: SMALL,
    why: "an open letter takes its place",
  },
  { texts: ".ml-inbox:not(.has-open) > .ml-reader", on: SMALL, why: "the list takes its place" },
  {
    texts: ".inv-doll:has(> .bulk-box:not([hidden])) > :not(.bulk-box)",
    on: "(max-width: 559px)",
    why: "the box for selling in bulk takes its place",
  },
  {
    texts: ".hud:has(> .recipes-win:not([hidden])) > .inventory",
    on: "(max-width: 559px)",
    why: "the recipes cover the bag, which is there again when they are closed",
  },
  {
    texts: ".inventory:has(~ .game-window:not([hidden])) :is(.inv-doll, .inv-foot, .inv-rows, .inv-hint)",
    on: "(max-height: 520px), (max-width: 1100px)",
    why: "the bag stands beside another window",
  },
];
