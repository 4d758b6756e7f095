import { skillCastMs, skillHitDelayMs, skillLockedText } from "#shared/character/cast-timing";
import type { Buffs } from "#shared/character/derived-stats";
import { NO_SKILL_MOUNTED_TEXT } from "#shared/character/mounts";
import { rankMultiplier, skillRank } from "#shared/character/skill-ranks";
import { hasLineOfSight, PLAYER_RADIUS } from "#shared/collision/movement";
import type { SkillDef } from "#shared/protocol/catalogue/skills";
import type { CastMessage } from "#shared/protocol/combat-messages";
import type { Point } from "#shared/protocol/words";
import { SKILLS } from "../content/skills";
import { SYSTEMS } from "../content/systems";
import type { Player } from "../room/player";
import { afflict, burn, stun } from "./ailments";
import { type Fighter, playerBlow, strike } from "./damage";
import { foesIn, isFoe } from "./foes";
import { distance } from "./geometry";

/** What a skill reaches when it names no radius. */
const REACH = 3;
const CHAIN_REACH = 8;
const SPELL_SPEED = 20;
/** How much too early a request may come: the client's cooldown starts when it sends one, ours when that arrives. */
const EARLY_MS = 150;

interface Cast {
  id: string;
  def: SkillDef;
  level: number;
  /** Strengthens the damage and every effect. */
  rank: number;
  castMs: number;
}

/** Starts a skill. Answers why not, or nothing. */
export function castSkill(player: Player, id: string, targetId: string | undefined, now: number): string | undefined {
  const { character, state } = player;
  const def = Object.hasOwn(SKILLS, id) ? SKILLS[id] : undefined;
  const level = character.skills[id] ?? 0;
  if (!def || def.cls !== character.cls || def.kind === "passive") return "Bu beceriyi kullanamazsın";
  if ((def.minLevel ?? 1) > character.level) return skillLockedText(def.minLevel ?? 1);
  if (level < 1) return "Bu beceriyi henüz öğrenmedin";
  if (state.dead) return "Ölüyken beceri kullanılmaz";
  if (state.stunned) return "Sersemledin";
  if (player.effects.has("silence")) return "Sessizlik etkisindesin";
  if (state.mounted) return NO_SKILL_MOUNTED_TEXT;
  if (now < player.castingUntil - EARLY_MS) return "Önce elindeki beceriyi bitir";
  if (now < (player.readyAt.get(id) ?? 0) - EARLY_MS) return "Beceri henüz hazır değil";
  if (state.mp < def.mpCost) return "Manan yetmiyor";

  const rank = skillRank({ id, maxLevel: def.maxLevel }, level, character.ranks);
  const cast: Cast = { id, def, level, rank, castMs: skillCastMs({ id, ...def }, level) };
  const target = chosenTarget(player, def, targetId);
  if (typeof target === "string") return target;

  state.mp -= def.mpCost;
  const bloodPrice = Math.round((state.hp * (def.spell?.hpCostPct ?? 0)) / 100);
  state.hp = Math.max(1, state.hp - bloodPrice);
  player.castingUntil = now + cast.castMs;
  player.readyAt.set(id, now + def.cooldownMs);
  if (def.kind === "buff") shout(player, cast);
  else if (def.kind === "dash") leap(player, cast, target);
  else if (def.spell) throwSpell(player, cast, target);
  else swing(player, cast);
  return undefined;
}

/** Spells and leaps need somebody in range; the one that was asked for goes first. */
function chosenTarget(player: Player, { spell }: SkillDef, targetId = ""): Fighter | null | string {
  if (!spell) return null;
  const { room, state } = player;
  const radius = spell.targetRange ?? REACH;
  const asked = room.monsters.get(targetId) ?? room.players.get(targetId);
  if (asked && isFoe(player, asked)) {
    if (distance(asked.state, state) - asked.radius <= radius + 0.5) return asked;
    if (spell.shape === "single") return "Hedef çok uzakta";
  }
  const [nearest] = foesIn(player, { x: state.x, z: state.z, radius });
  if (nearest) return nearest;
  return spell.shape === "single" ? "Menzilde hedef yok" : null;
}

function announce(player: Player, { id, castMs }: Cast, extra: Partial<CastMessage> = {}): void {
  player.room.tell("cast", { sourceId: player.id, skillId: id, castMs, ...extra });
}

function later(player: Player, ms: number, act: () => void): void {
  player.room.after(ms, () => {
    if (!player.state.dead && !player.leaving) act();
  });
}

function hit(player: Player, { id, def, level, rank }: Cast, target: Fighter, share = 1): number {
  const strength = rankMultiplier(SYSTEMS, rank, target.kind === "player");
  const multiplier = (def.baseMultiplier + def.multiplierPerLevel * (level - 1)) * strength * share;
  const blow = playerBlow(player, target, multiplier, id);
  const before = target.state.hp;
  strike(player.room, player, target, blow);
  return before - target.state.hp;
}

/** A blow of the weapon that reaches all around, or all in front. */
function swing(player: Player, cast: Cast): void {
  const { def, id, castMs } = cast;
  announce(player, cast);
  later(player, skillHitDelayMs(id, castMs), () => {
    const { x, z, facing } = player.state;
    const area = { x, z, radius: def.radius ?? REACH, angleDeg: def.angleDeg, facing };
    for (const foe of foesIn(player, area)) hit(player, cast, foe);
  });
}

function shout(player: Player, cast: Cast): void {
  announce(player, cast);
  later(player, skillHitDelayMs(cast.id, cast.castMs), () => strengthen(player, cast));
}

function strengthen(player: Player, { id, def, level, rank }: Cast): void {
  const strength = rankMultiplier(SYSTEMS, rank);
  const ms = def.durationMs ?? 0;
  const stats: Buffs = {};
  for (const { stat, base, perLevel } of def.effects) stats[stat] = (base + perLevel * (level - 1)) * strength;
  player.effects.addBuff(id, ms, stats);
  player.refresh();
  player.room.tell("buff", { playerId: player.id, skillId: id, ms, level });
}

/** Behind the target when there is room, else straight ahead. */
function leap(player: Player, cast: Cast, target: Fighter | null): void {
  const { state } = player;
  const from = { x: state.x, z: state.z };
  const facing = target ? Math.atan2(target.state.z - state.z, target.state.x - state.x) : state.facing;
  const length = target ? distance(state, target.state) + target.radius + 1 : 6;
  const to = landing(player, facing, length);
  announce(player, cast, { dash: { fromX: from.x, fromZ: from.z, toX: to.x, toZ: to.z } });
  state.x = to.x;
  state.z = to.z;
  if (target) state.facing = Math.atan2(target.state.z - to.z, target.state.x - to.x);
  strengthen(player, cast);
  later(player, skillHitDelayMs(cast.id, cast.castMs), () => {
    for (const foe of foesIn(player, { x: state.x, z: state.z, radius: cast.def.radius ?? REACH }))
      hit(player, cast, foe);
  });
}

/** As far along the line as the way is free. */
function landing({ state, room }: Player, facing: number, length: number): Point {
  for (let part = 1; part > 0; part -= 0.1) {
    const to = { x: state.x + Math.cos(facing) * length * part, z: state.z + Math.sin(facing) * length * part };
    if (hasLineOfSight(room.grid, state, to, PLAYER_RADIUS)) return to;
  }
  return { x: state.x, z: state.z };
}

function throwSpell(player: Player, cast: Cast, target: Fighter | null): void {
  const { def, id, castMs } = cast;
  const { state, room } = player;
  const spell = def.spell!;
  const ahead = (def.radius ?? REACH) + 1;
  const aim = target
    ? { x: target.state.x, z: target.state.z }
    : { x: state.x + Math.cos(state.facing) * ahead, z: state.z + Math.sin(state.facing) * ahead };
  const flyMs = id === "mage_fire" ? Math.round((distance(state, aim) / SPELL_SPEED) * 1_000) : 0;
  announce(player, cast, { aim: { ...aim, targetId: target?.id, flyMs } });

  later(player, skillHitDelayMs(id, castMs) + flyMs, () => {
    // It follows whom it was thrown at.
    const at = target && !target.state.dead ? { x: target.state.x, z: target.state.z } : aim;
    const targets = spell.chainCount
      ? chain(player, target, spell.chainCount)
      : foesIn(player, { ...at, radius: def.radius ?? 0 });
    room.tell("spell", {
      sourceId: player.id,
      skillId: id,
      ...at,
      targets: targets.map((foe) => foe.id),
      radius: def.radius,
    });
    let dealt = 0;
    targets.forEach((foe, index) => {
      const share = spell.chainCount ? (1 - (spell.chainFalloffPct ?? 0) / 100) ** index : 1;
      const damage = hit(player, cast, foe, share);
      dealt += damage;
      if (damage > 0 && isFoe(player, foe)) linger(player, cast, foe, damage, index === 0);
    });
    const healed = Math.min(state.maxHp - state.hp, Math.round((dealt * (spell.lifestealPct ?? 0)) / 100));
    if (healed > 0) {
      state.hp += healed;
      room.tell("heal", { targetId: player.id, amount: healed });
    }
  });
}

/** What a spell leaves behind. */
function linger(player: Player, { def }: Cast, foe: Fighter, damage: number, nearest: boolean): void {
  const { dotPct, dotMs, slowMs, freezeMs } = def.spell!;
  const now = Date.now();
  const tell = (kind: "burn" | "slow" | "freeze", ms: number): void =>
    player.room.tell("status", { sourceId: player.id, targetId: foe.id, kind, ms });
  if (dotPct && dotMs) {
    burn(player, foe, (damage * dotPct) / 100, dotMs);
    tell("burn", dotMs);
  }
  if (slowMs && foe.kind === "player") afflict(player, foe, "slow", slowMs);
  else if (slowMs && foe.kind === "monster") {
    foe.slowedUntil = now + slowMs;
    tell("slow", slowMs);
  }
  if (!freezeMs || !nearest || (foe.kind === "monster" && foe.def.kind !== "normal")) return;
  if (foe.kind === "player") stun(foe, freezeMs);
  else foe.frozenUntil = now + freezeMs;
  tell("freeze", freezeMs);
}

/** From foe to foe, each the nearest that was not hit yet. */
function chain(player: Player, first: Fighter | null, jumps: number): Fighter[] {
  if (!first || !isFoe(player, first)) return [];
  const hitFoes = [first];
  while (hitFoes.length <= jumps) {
    const { x, z } = hitFoes.at(-1)!.state;
    const next = foesIn(player, { x, z, radius: CHAIN_REACH }).find((foe) => !hitFoes.includes(foe));
    if (!next) break;
    hitFoes.push(next);
  }
  return hitFoes;
}
