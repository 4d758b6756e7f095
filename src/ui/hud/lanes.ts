/**
 * The parts of the display stand in lanes, one below the other, so that none covers another. `lanes.css` says where the
 * lanes are on each kind of screen. A new part needs a line here and its looks, but no position. If it appears by
 * itself and has buttons, these have to ignore clicks at first (`enableWhenClicksPause`).
 */
import { appendEl } from "#platform/page/elements";

const LANES = ["self", "map", "front", "answers"] as const;

type Lane = (typeof LANES)[number];

interface Place {
  lane: Lane;
  /** On screens that match `media`, the part stands in this lane instead. */
  elsewhere?: readonly [media: string, lane: Lane];
  /** When the front lane has no room for all, those with the lowest weight are hidden. */
  weight?: number;
  /** Such parts show one after the other: side by side, the lower ones would leap whenever one above them ends. */
  isNews?: true;
}

const PHONES = "(max-height: 520px), (max-width: 559px)";
/** The smallest on their side have room for only one part in front. */
const LOW_PHONES = "(max-width: 699px) and (max-height: 520px)";
/** Here the place above the skills is no wider than the player's character, or has to stay free for the thumbs. */
const NARROW =
  "(max-width: 559px), (max-width: 699px) and (min-height: 521px), (max-height: 520px) and (pointer: fine)";

/** Parts of the same lane are listed from top to bottom. */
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
  "friend-prompts": { lane: "answers", elsewhere: [NARROW, "front"], weight: 11 }, // they expire
  "boss-bar": { lane: "front", weight: 9 },
  "target-frame": { lane: "front", weight: 7 },
  "player-frame": { lane: "front", weight: 10 }, // the player has just chosen it, and closes it by choosing a foe
  "arena-hud": { lane: "map", elsewhere: [PHONES, "self"] },
  "dz-exit": { lane: "front", weight: 0 }, // shown for a minute: shorter messages would be missed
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

/** Parts of at least this weight also take room from quests and companions. */
const HEAVY = 7;
/** Least weight of a message that is being read (`.is-read`): only a `toast` replaces it. */
const READ = 4.5;
/** Pixels that a message may stick out below the lane if it would be wrong a moment later (`.momentary`). */
const BELOW = 30;

/** Hides the lightest parts when there is no room for all. They keep their size, so no observer is called again. */
function makeRoom(lane: HTMLElement): void {
  const placeOf = ({ classList }: Element): Place => PLACES[classList[0] as HudPart];
  const weight = (part: Element): number => {
    const { weight = 0 } = placeOf(part);
    return part.classList.contains("is-read") ? Math.max(weight, READ) : weight;
  };
  const gap = Number.parseFloat(getComputedStyle(lane).rowGap) || 0;
  let room = lane.clientHeight + gap;
  let heavy = 0;
  let above = 0;
  let hasNews = false;
  for (const part of ([...lane.children] as HTMLElement[]).toSorted((a, b) => weight(b) - weight(a))) {
    const takesRoom = getComputedStyle(part).position !== "fixed" && part.offsetHeight > 0;
    const needs = takesRoom ? part.offsetHeight + gap : 0;
    const isNews = placeOf(part).isNews === true && needs > 0;
    const waits: boolean = needs > room + (part.classList.contains("momentary") ? BELOW : 0) || (isNews && hasNews);
    part.classList.toggle("waits", waits);
    part.classList.toggle("is-read", isNews && !waits);
    hasNews ||= isNews && !waits;
    if (!waits) room = Math.max(0, room - needs);
    if (!waits && !isNews) above += needs;
    if (weight(part) >= HEAVY) heavy += needs;
  }
  lane.style.setProperty("--above", `${above}px`);
  // On upright phones, the lanes above leave this much room. Set in the next frame, because it resizes observed parts.
  requestAnimationFrame(() => lane.parentElement!.style.setProperty("--heavy", `${heavy}px`));
}
