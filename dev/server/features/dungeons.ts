import { matchMaker } from "@colyseus/core";
import type { DungeonGateInfo } from "#shared/protocol/world/dungeon";
import { flag, id, nothing, record } from "../checks";
import { done, refused } from "../room/answers";
import { when } from "../room/events";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { distance } from "../simulation/geometry";
import { newItem } from "../store/bag";
import type { Character } from "../store/character";
import { DungeonRuns } from "../store/dungeon-runs";
import { Parties } from "../store/parties";
import { deliver } from "./mail";

const ANSWER_MS = 15_000;

/** A leader who waits for the party's answers. */
interface Invitation {
  leader: Player;
  gate: DungeonGateInfo;
  endsAt: number;
  /** Undefined until the member has answered. By character, because a reloaded page is a new `Player`. */
  answers: Map<Character, boolean | undefined>;
}
const open = new Set<Invitation>();

on("dungeonEnter", record({ dungeonId: id }), (player, { dungeonId }) => {
  const gate = player.room.info.dungeonGate;
  if (gate?.dungeonId !== dungeonId || !player.isNear(gate)) return refused("Zindanın kapısına yaklaş");
  const obstacle = whyNot(player, gate);
  if (obstacle) return refused(obstacle);
  const party = player.world.part(Parties).of(player.character.id);
  if (!party) {
    void enter([player], gate, false);
    return undefined;
  }
  if (party.leader !== player.character.id) return refused("Grubu yalnız lider götürebilir");
  if ([...open].some(({ leader }) => leader === player)) return refused("Grubun cevabı bekleniyor");

  const members = party.members
    .map((member) => player.world.online.get(member))
    .filter((member) => member !== undefined && member !== player) as Player[];
  if (members.length >= gate.maxPlayers) return refused(`Bu zindana en çok ${gate.maxPlayers} kişi girebilir`);
  const away = members.find((member) => member.room !== player.room || distance(member.state, gate) > gate.entryRange);
  if (away) return refused(`${away.character.name} kapının yanında değil`);
  const answers = new Map(members.map(({ character }): [Character, undefined] => [character, undefined]));
  const invitation: Invitation = { leader: player, gate, endsAt: Date.now() + ANSWER_MS, answers };
  open.add(invitation);
  for (const member of members) ask(member, invitation);
  player.room.after(ANSWER_MS, () => close(invitation));
  if (members.length === 0) close(invitation);
  else tell(player, "Grubun cevabı bekleniyor");
  return undefined;
});

on("dungeonAnswer", record({ accept: flag }), (player, { accept }) => {
  for (const invitation of open) {
    const { answers } = invitation;
    const { character } = player;
    if (!isAsked(character, invitation)) continue;
    answers.set(character, accept);
    tell(invitation.leader, `${character.name} ${accept ? "geliyor" : "gelmiyor"}`);
    if ([...answers.values()].every((answer) => answer !== undefined)) close(invitation);
  }
});

on("dungeonLeave", nothing, (player) => {
  const { character, room } = player;
  if (room.map.dungeon) player.travel(character.place);
  else player.goHome();
});

when("left", (player) => {
  for (const invitation of open) if (invitation.leader === player) close(invitation);
});

/** A boss's chest goes straight to each player, who needn't search the halls for it. */
when("fell", (room, { def }) => {
  const chest = room.map.dungeon && def.kind === "boss" ? def.drops?.[0] : undefined;
  if (!chest) return;
  for (const player of room.earners) {
    if (!room.givesRewards(player)) continue;
    const isMailed = deliver(player, [newItem(chest)], room.map.name);
    const where = isMailed ? "postanda" : "envanterinde";
    player.answer("dungeonReward", done({ message: `${def.name} devrildi: ödül sandığı ${where}` }));
  }
});

when("arrived", (player) => {
  for (const invitation of open)
    if (player.room === invitation.leader.room && isAsked(player.character, invitation)) ask(player, invitation);
  const { over } = player.world.part(DungeonRuns);
  const news = over.get(player.character);
  if (news) player.answer("dungeon", refused(news));
  over.delete(player.character);
});

function isAsked(character: Character, { answers }: Invitation): boolean {
  return answers.has(character) && answers.get(character) === undefined;
}

function ask(member: Player, { leader, gate, endsAt }: Invitation): void {
  member.send("dungeonPrompt", {
    leader: leader.character.name,
    name: gate.name,
    ms: endsAt - Date.now(),
    fee: gate.entryFee,
    overLevel: member.character.level >= gate.overLevel || undefined,
  });
}

function close(invitation: Invitation): void {
  if (!open.delete(invitation)) return;
  const { leader, gate, answers } = invitation;
  const coming: Player[] = [];
  for (const [{ id }, answer] of answers) {
    const member = leader.world.online.get(id);
    if (member?.room !== leader.room) continue;
    if (answer) coming.push(member);
    else if (answer === undefined) member.send("dungeonPromptEnd", {});
  }
  if (leader.leaving) for (const member of coming) tell(member, `${leader.character.name} ayrıldı, zindana girilmedi`);
  else void enter([leader, ...coming], gate, answers.size > 0);
}

function tell(player: Player, notice: string): void {
  if (!player.leaving) player.send("partyEvent", { kind: "notice", text: notice });
}

function whyNot({ character, state, world }: Player, gate: DungeonGateInfo): string | null {
  if (state.dead) return "Ölüyken zindana girilmez";
  if (character.level < gate.minLevel) return `Bu zindan için en az Sv. ${gate.minLevel} olmalısın`;
  if (character.gold < gate.entryFee) return "Giriş ücreti için altının yetmiyor";
  const wait = world.part(DungeonRuns).restsUntil(character, gate.dungeonId) - Date.now();
  return wait > 0 ? `Bu zindana ${Math.ceil(wait / 60_000)} dakika sonra girebilirsin` : null;
}

/** Members who can't pay or have left the gate stay behind. If a party shrinks to one player, nobody goes or pays. */
async function enter(group: Player[], gate: DungeonGateInfo, isParty: boolean): Promise<void> {
  const { dungeonId, entryFee, timeLimitMinutes: minutes, cooldownMinutes } = gate;
  const going = group.filter((player) => {
    const obstacle = player.leaving ? "" : whyNot(player, gate);
    if (obstacle) player.answer("dungeon", refused(obstacle));
    return obstacle === null;
  });
  if (isParty && going.length === 1)
    going.pop()!.answer("dungeon", refused("Gruptan kimse gelmiyor. Zindana girilmedi, ücret alınmadı."));
  if (going.length === 0) return;
  for (const player of going) player.character.gold -= entryFee;
  const expected = new Set<Character>();
  const plan = { dungeonId, minutes, cooldownMinutes, entryFee, expected };
  const run = going[0]!.world.part(DungeonRuns).plan(plan);
  try {
    const { roomId } = await matchMaker.createRoom("dungeon", { mapId: dungeonId, run });
    for (const player of going) {
      // The player has left meanwhile, perhaps into the same dungeon by a second click.
      if (player.leaving) {
        player.character.gold += entryFee;
        continue;
      }
      expected.add(player.character);
      player.save(); // stores the place at the gate, where the player returns to
      player.travel(player.character.place, { roomId, mapId: dungeonId });
    }
  } catch (error) {
    console.error(error);
    for (const player of going) {
      player.character.gold += entryFee;
      if (!player.leaving) player.answer("dungeon", refused("Zindan şu an açılamadı, ücretin geri verildi"));
    }
  }
}
