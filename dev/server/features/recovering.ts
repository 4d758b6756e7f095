import { when } from "../room/events";

const PEACE_MS = 6_000;
/** Shares of the full value that return each second. */
const HEALTH = { fight: 0, peace: 0.03 };
const MANA = { fight: 0.008, peace: 0.03 };

when("second", (room, now) => {
  for (const { state, stats, lastFightAt } of room.players.values()) {
    if (state.dead) continue;
    const mood = now - lastFightAt < PEACE_MS ? "fight" : "peace";
    const hp = state.maxHp * HEALTH[mood] + (stats.bonus.hp_regen ?? 0);
    const mp = state.maxMp * MANA[mood] + (stats.bonus.mp_regen ?? 0);
    state.hp = Math.min(state.maxHp, Math.round(state.hp + hp));
    state.mp = Math.min(state.maxMp, Math.round(state.mp + mp));
  }
});
