/** Plays the sounds of game events, so that the code that emits them knows nothing of sounds. */

import type { GameEventBus, GameEvents } from "#control/game-events";
import { skillHitDelayMs } from "#shared/character/cast-timing";
import type { ClassId, EntityId } from "#shared/protocol/words";
import { FAINTEST_GAIN } from "./hearing";
import type { SoundPlayer } from "./sound-player";
import { SOUND_TABLE } from "./sound-table";

/** The optional fields are missing only in tests; the session passes them all. */
export interface EventSoundContext {
  selfId: EntityId;
  /** Null for monsters and unknown ids. */
  classOf(id: EntityId): ClassId | null;
  isStone?(id: EntityId): boolean;
  /** Within 30 m of the camera target; false for unknown ids. */
  near?(id: EntityId): boolean;
  nearPoint?(x: number, z: number): boolean;
  /** `distanceGain` of its distance from the camera target; 0 for unknown ids. */
  gainAt?(id: EntityId): number;
}

type KeyContext = Pick<EventSoundContext, "selfId" | "classOf" | "isStone"> & {
  /** False when the same key was used a moment ago: a skill that hits ten monsters sounds once. */
  firstOfCast?(key: string): boolean;
};

const SAME_CAST_MS = 150;
const OTHERS_CAST_GAIN = 0.6;
const OTHERS_GAIN = 0.45;
/** Size limits of the two maps that remember recent swings and casts; a map that grows beyond its limit is cleared. */
const MOST_SOURCES = 64;
const MOST_CAST_KEYS = 256;

const known = (key: string): string[] => (SOUND_TABLE.has(key) ? [key] : []);

/** Keys by event; the order is that of playing. Events without a row are silent. */
const EVENT_KEYS: { [K in keyof GameEvents]?: (payload: GameEvents[K], context: KeyContext) => string[] } = {
  hit: hitKeys,
  cast: ({ sourceId, skillId }, { classOf }) =>
    skillId === null ? known(`swing.${classOf(sourceId)}`) : castSoundKeys(skillId),
  buff: ({ skillId }) => known(`skill.${skillId}.2`),
  dash: ({ skillId }) => known(`skill.${skillId}.dash`),
  levelUp: () => ["levelUp", "levelUp.bell"],
  potion: () => ["potion", "potion.glass"],
  pickup: ({ gold }) => [gold ? "pickup.gold" : "pickup.item"],
  upgrade: ({ ok }) => (ok ? ["upgrade.ok", "upgrade.ok.anvil"] : ["upgrade.fail", "upgrade.fail.glass"]),
  enchant: ({ ok }) => [ok ? "enchant.ok" : "enchant.fail"],
  bossSpawn: () => ["bossSpawn", "bossSpawn.2"],
  stoneBreak: () => ["stoneBreak", "stoneBreak.2"],
  lootDrop({ fresh, rarity, tier }) {
    if (!fresh) return [];
    if (rarity === "legendary" || tier) return ["loot.legendary"];
    return rarity === "epic" ? ["loot.rare"] : [];
  },
  teleportOut: () => ["teleportOut", "teleport.portal"],
  teleportIn: () => ["teleportIn", "teleport.portal"],
  uiClick: () => ["ui.click"],
  window: ({ open }) => [open ? "ui.open" : "ui.close"],
  item: ({ action }) => ITEM_KEYS[action],
  quest: ({ kind }) => [kind === "accept" ? "ui.quest.accept" : "ui.quest.done"],
  whisper: () => ["ui.whisper"],
  denied: () => ["ui.error"],
  death: () => ["death.self", "death.self.2"],
};

const ITEM_KEYS: Record<GameEvents["item"]["action"], string[]> = {
  equip: ["ui.equip", "ui.equip.cloth"],
  unequip: ["ui.equip.cloth"],
  move: ["ui.move"],
  trade: ["ui.coins"],
};

export function soundKeysForEvent<K extends keyof GameEvents>(
  event: K,
  payload: GameEvents[K],
  context: KeyContext,
): string[] {
  return EVENT_KEYS[event]?.(payload, context) ?? [];
}

function hitKeys({ sourceId, targetId, crit, skillId, self, dot }: GameEvents["hit"], context: KeyContext): string[] {
  if (dot) return targetId === context.selfId ? ["hurt.self"] : [];
  const cls = context.classOf(sourceId);
  const keys: string[] = [];
  if (crit) keys.push("crit", "crit.metal");
  else if (cls && cls !== "mage" && context.isStone?.(targetId)) keys.push("hit.stone");
  else if (cls) keys.push(`hit.${cls}`);
  else if (self) keys.push("hit.monster");
  if (targetId === context.selfId && !cls) keys.push("hurt.self");
  const skillKey = `skill.${skillId}`;
  if (skillId !== null && SOUND_TABLE.has(skillKey) && (context.firstOfCast?.(`${sourceId}:${skillKey}`) ?? true))
    keys.push(skillKey);
  return keys;
}

/** The sounds when a skill is cast, followed by those of its impact. */
export function castSoundKeys(skillId: string): string[] {
  const cast = numberedKeys(`cast.${skillId}`);
  return cast.length > 0 ? [...cast, ...numberedKeys(`impact.${skillId}`)] : [];
}

function numberedKeys(first: string): string[] {
  const keys = known(first);
  while (keys.length > 0 && SOUND_TABLE.has(`${first}.${keys.length + 1}`)) keys.push(`${first}.${keys.length + 1}`);
  return keys;
}

/** Seconds until the skill hits; 0 for all other sounds. */
function impactSoundDelay(key: string, { skillId, castMs }: Pick<GameEvents["cast"], "skillId" | "castMs">) {
  if (skillId === null) return 0;
  const impact = `impact.${skillId}`;
  if (key !== impact && !key.startsWith(`${impact}.`)) return 0;
  return skillHitDelayMs(skillId, castMs) / 1000;
}

/** Plays the sounds of all events but `lootGone`. Returns a function that unsubscribes. */
export function bindEventSounds(
  events: GameEventBus,
  player: Pick<SoundPlayer, "play">,
  context: EventSoundContext,
  clock = () => performance.now(),
): () => void {
  const { near, nearPoint, gainAt } = context;
  const firstOfCast = recentlyUnused(MOST_CAST_KEYS, clock);
  const firstSwing = recentlyUnused(MOST_SOURCES, clock);
  const keyContext: KeyContext = { ...context, firstOfCast };

  /** Gain of a sound that other players or monsters cause; at 0 it isn't played. */
  const othersGain = (...ids: EntityId[]): number => {
    if (!ids.some((id) => near?.(id))) return 0;
    return gainAt ? OTHERS_GAIN * Math.max(0.33, ...ids.map((id) => gainAt(id))) : 0.4;
  };
  const nearOnly = ({ id }: { id: EntityId }) => (near?.(id) ? 1 : 0);

  const gains: { [K in keyof GameEvents]?: (payload: GameEvents[K]) => number } = {
    hit: ({ self, sourceId, targetId }) => (self ? 1 : othersGain(targetId, sourceId)),
    buff: ({ self, playerId }) => (self ? 1 : othersGain(playerId)),
    dash: ({ self, sourceId }) => (self ? 1 : othersGain(sourceId)),
    bossSpawn: nearOnly,
    stoneBreak: nearOnly,
    lootDrop: ({ x, z }) => (nearPoint && !nearPoint(x, z) ? 0 : 1),
  };

  const bind = <K extends keyof GameEvents>(event: K) =>
    events.on(event, (payload) => {
      const gain = gains[event]?.(payload) ?? 1;
      const group = "self" in payload && !payload.self ? "otherHit" : "sfx";
      if (gain > 0) for (const key of soundKeysForEvent(event, payload, keyContext)) player.play(key, gain, 1, group);
    });

  const onCast = (cast: GameEvents["cast"]) => {
    let gain = 1;
    if (!cast.self) {
      const { sourceId } = cast;
      gain = OTHERS_CAST_GAIN * (gainAt ? gainAt(sourceId) : near?.(sourceId) ? 0.65 : 0);
      if (gain < FAINTEST_GAIN) return;
      // Skills are remembered, too, but only a basic attack is dropped when it comes too soon after another swing.
      if (!firstSwing(sourceId, cast.skillId !== null)) return;
    }
    const group = cast.self ? "sfx" : "other";
    for (const key of soundKeysForEvent("cast", cast, keyContext))
      player.play(key, gain, 1, group, impactSoundDelay(key, cast));
  };

  const others = (Object.keys(EVENT_KEYS) as (keyof GameEvents)[]).filter((event) => event !== "cast");
  const removals = [events.on("cast", onCast), ...others.map((event) => bind(event))];
  return () => {
    for (const remove of removals) remove();
  };
}

/** Returns a check that is true when a key was not used a moment ago or `anyway` is set, and then remembers the key. */
function recentlyUnused(most: number, clock: () => number): (key: string, anyway?: boolean) => boolean {
  const used = new Map<string, number>();
  return (key, anyway = false) => {
    const now = clock();
    if (!anyway && now - (used.get(key) ?? Number.NEGATIVE_INFINITY) < SAME_CAST_MS) return false;
    if (used.size >= most) used.clear();
    used.set(key, now);
    return true;
  };
}
