import { flag, id, optional, record } from "../checks";
import { done, refused } from "../room/answers";
import { on } from "../room/messages";
import { castSkill } from "../simulation/skill-cast";

on("attack", record({ held: flag }), (player, { held }) => {
  player.attackHeld = held && !player.state.dead;
});

on("skill", record({ skillId: id, targetId: optional(id) }), (player, { skillId, targetId }) => {
  const refusal = castSkill(player, skillId, targetId, Date.now());
  return refusal ? refused(refusal) : done();
});
