/**
 * The parts of the display stand in lanes, one below the other: so none can lie on another. `lanes.css` says where the
 * lanes are on each kind of screen. A new part needs a line here and its looks, but no place. If it comes by itself and has
 * buttons, these sleep first (`enableWhenClicksPause`).
 */
import { appendEl } from "#platform/page/elements";

const LANES = ["self", "map", "front", "answers"] as const;

type Lane = (typeof LANES)[number];

interface Place {
  lane: Lane;
  /** On such screens it stands in another. */
  elsewhere?: readonly [media: string, lane: Lane];
  /** Where the front lane has no room for all, the lightest wait. */
  weight?: number;
  /** Such parts show one after the other: side by side, the lower ones would leap whenever one above them ends. */
  isNews?: true;
}

const PHONES = "(max-height: 520px), (max-width: 559px)";
/** The smallest on their side have room for only one part in front. */
const LOW_PHONES = "(max-width: 699px) and (max-height: 520px)";
/** The place above the skills is as wide as the own figure there, or belongs to the thumbs. */
const NARROW =
  "(max-width: 559px), (max-width: 699px) and (min-height: 521px), (max-height: 520px) and (pointer: fine)";

/** Those of a lane from the top down. */
export const PLACES = {
  frame: { lane: "self" },
  "buff-bar": { lane: "self" },
  "dz-strip": { lane: "front", elsewhere: [LOW_PHONES, "self"], weight: 8 },
  "left-stack": { lane: "self" },
  chat: { lane: "self" },
  minimap: { lane: "map" },
  zone: { lane: "map" },
  "event-badge": { lane: "map" },
  "war-feed": { lane: "map", elsewhere: [PHONES, "self"] },
  notices: { lane: "answers" },
  "mount-cast": { lane: "answers" },
  "own-cast": { lane: "answers" },
  prompt: { lane: "answers" },
  "undo-bar": { lane: "answers" },
  "war-hud": { lane: "front", weight: 8 },
  "duel-overlay": { lane: "front", weight: 11 },
  "friend-prompts": { lane: "answers", elsewhere: [NARROW, "front"], weight: 11 }, // their time runs
  "boss-bar": { lane: "front", weight: 9 },
  "target-frame": { lane: "front", weight: 7 },
  "player-frame": { lane: "front", weight: 10 }, // chosen just now: to choose a foe ends it
  "arena-hud": { lane: "map", elsewhere: [PHONES, "self"] },
  "dz-exit": { lane: "front", weight: 0 }, // there for a minute: news would be over before it
  "player-announce": { lane: "front", weight: 3, isNews: true },
  "dl-chip": { lane: "front", weight: 4 },
  toast: { lane: "front", weight: 5, isNews: true },
  banner: { lane: "front", weight: 2, isNews: true },
  "ach-toast": { lane: "front", weight: 1, isNews: true },
  skillbar: { lane: "answers" },
  "mail-hud": { lane: "map" },
  "hud-buttons": { lane: "map" },
} as const satisfies Record<string, Place>;

export type HudPart = keyof typeof PLACES;

const ORDER = Object.keys(PLACES);

/** A part's element, in its place. `host`: the root of the display. */
export function hudPart(name: HudPart, host: HTMLElement, tag: "div" | "button" = "div"): HTMLElement {
  const lanes = host.querySelector<HTMLElement>(":scope > .lanes") ?? buildLanes(host);
  const part = appendEl(tag, name);
  const { lane, elsewhere = ["not all", lane] }: Place = PLACES[name];
  const moves = matchMedia(elsewhere[0]);
  const settle = () => insert(part, lanes.querySelector(`:scope > .lane-${moves.matches ? elsewhere[1] : lane}`)!);
  moves.addEventListener("change", settle);
  settle();
  return part;
}

function insert(part: HTMLElement, lane: Element): void {
  const rank = ({ classList }: Element) => ORDER.indexOf(classList[0]!);
  part.classList.remove("waits"); // there may be room here
  lane.insertBefore(part, [...lane.children].find((other) => rank(other) > rank(part)) ?? null);
}

function buildLanes(host: HTMLElement): HTMLElement {
  const lanes = appendEl("div", "lanes", host);
  for (const name of LANES) appendEl("div", `lane lane-${name}`, lanes);
  const front = lanes.querySelector<HTMLElement>(".lane-front")!;
  const sizes = new ResizeObserver(() => makeRoom(front));
  const watch = () => {
    for (const part of [front, ...front.children]) sizes.observe(part);
  };
  new MutationObserver(watch).observe(front, { childList: true });
  return lanes;
}

/** Quests and companions give way to what weighs as much. */
const HEAVY = 7;
/** News that are being read (`.is-read`) stay for lighter and for heavier ones, but not for the player's own large words. */
const READ = 4.5;
/** Pixels below the lane for words that are true for a moment only (`.momentary`): they can't wait. */
const BELOW = 30;

/** What waits keeps its size, so this changes nothing that is watched. */
function makeRoom(lane: HTMLElement): void {
  const placeOf = ({ classList }: Element): Place => PLACES[classList[0] as HudPart];
  const weight = (part: Element): number => {
    const { weight = 0 } = placeOf(part);
    return part.classList.contains("is-read") ? Math.max(weight, READ) : weight;
  };
  const gap = Number.parseFloat(getComputedStyle(lane).rowGap) || 0;
  let room = lane.clientHeight + gap;
  let heavy = 0;
  let hasNews = false;
  for (const part of ([...lane.children] as HTMLElement[]).toSorted((a, b) => weight(b) - weight(a))) {
    const isInLane = getComputedStyle(part).position !== "fixed";
    const needs = isInLane && part.offsetHeight ? part.offsetHeight + gap : 0;
    const isNews = placeOf(part).isNews === true && needs > 0;
    const waits: boolean = needs > room + (part.classList.contains("momentary") ? BELOW : 0) || (isNews && hasNews);
    part.classList.toggle("waits", waits);
    part.classList.toggle("is-read", isNews && !waits);
    hasNews ||= isNews && !waits;
    if (!waits) room = Math.max(0, room - needs);
    if (weight(part) >= HEAVY) heavy += needs;
  }
  // Held upright, both lanes share one height. In the next frame, for this resizes what is watched.
  requestAnimationFrame(() => lane.parentElement!.style.setProperty("--heavy", `${heavy}px`));
}
