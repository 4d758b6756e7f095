/** Healing, stuns, ailments and shields: their effects on the body, and the texts and numbers that float above it. */

import type { CharacterParts } from "#session/parts/build-character";
import type { EffectParts } from "#session/parts/build-effects";
import type { OverlayParts } from "#session/parts/build-overlays";
import type { ViewParts } from "#session/parts/build-views";
import type { WorldSession } from "#session/session-state";
import { STATUS_NAMES } from "#shared/character/statuses";
import { formatCount, formatNumber } from "#shared/number-texts";
import type { EntityId } from "#shared/protocol/words";
import { shake } from "./fight-messages";

/** Height at which the texts appear, metres above the ground. */
const OVER = { player: 2.4, boss: 4.5, shield: 4.2, status: 2.6 };
const SHORTEST_STUN_TOAST_MS = 1200;

export function routeHealingAndAilments(
  session: WorldSession,
  parts: ViewParts & OverlayParts & CharacterParts & EffectParts,
): void {
  const { entities, numbers, hud, buffs, fightFx, playNear } = parts;
  const write = (id: EntityId, height: number, text: string, kind: string) => {
    const avatar = (entities.players.get(id) ?? entities.monsters.get(id))?.avatar;
    if (avatar) numbers.spawnText(avatar.x, height, avatar.z, text, kind, performance.now());
  };
  const healed = (id: EntityId, height: number, amount: number) => {
    if (amount > 0) write(id, height, `+${formatCount(Math.floor(amount))}`, "heal");
  };
  const playAt = (key: string, id: EntityId) => {
    const avatar = (entities.players.get(id) ?? entities.monsters.get(id))?.avatar;
    if (avatar) playNear(key, avatar.x, avatar.z);
  };

  session.messages.route({
    heal: ({ targetId, amount }) => healed(targetId, OVER.player, amount),
    bossHeal: ({ bossId, amount }) => healed(bossId, OVER.boss, amount),
    stun({ playerId, ms }, arrivedAt) {
      if (playerId !== session.selfId) return;
      buffs.onDebuff("stun", ms, arrivedAt);
      hud.toast(`Sersemledin! (${formatNumber(ms / 1000)} sn)`, "stun", Math.max(SHORTEST_STUN_TOAST_MS, ms));
    },
    spell: (message, arrivedAt) => fightFx.onSpell(message, arrivedAt),
    status(message, arrivedAt) {
      const { sourceId, targetId, kind, ms, stacks = 1 } = message;
      const isFromMonster = entities.monsters.has(sourceId);
      if (kind === "freeze" || !isFromMonster) fightFx.onStatus(message, arrivedAt);
      if (kind === "freeze") return;
      if (targetId === session.selfId && (isFromMonster || kind === "slow")) {
        buffs.onDebuff(kind, ms, arrivedAt, isFromMonster ? stacks : 1);
      }
      if (!isFromMonster) return;
      const name = STATUS_NAMES[kind];
      if (name && entities.players.has(targetId)) {
        write(targetId, OVER.status, kind === "poison" && stacks > 1 ? `${name} ×${stacks}` : name, `st-${kind}`);
      }
    },
    bossShield(message, arrivedAt) {
      const { bossId } = message;
      session.bossCasts.start(message, arrivedAt);
      write(bossId, OVER.shield, "KALKAN!", "immune");
      playAt("boss.cast", bossId);
    },
    bossCombo({ playerId }) {
      playAt("boss.slam", playerId);
      if (playerId === session.selfId) shake(session, "bossSkill", performance.now());
    },
  });
}
