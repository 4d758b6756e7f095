import { flag, id, optional, record } from "../checks";
import { done, refused } from "../room/answers";
import { happened } from "../room/events";
import { on } from "../room/messages";
import { keepAttacking } from "../simulation/basic-attack";
import { castSkill } from "../simulation/skill-cast";

on("attack", record({ held: flag }), (player, { held }) => {
  if (held) happened("attacked", player);
  player.attackHeld = held && !player.state.dead;
  keepAttacking(player, Date.now()); // a short press may be over at the next tick
});

on("skill", record({ skillId: id, targetId: optional(id) }), (player, { skillId, targetId }) => {
  happened("attacked", player);
  const refusal = castSkill(player, skillId, targetId, Date.now());
  return refusal ? refused(refusal) : done();
});
