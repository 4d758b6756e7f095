import type { SocialView } from "#shared/protocol/social/friends";
import type { CharId } from "#shared/protocol/words";
import { flag, nothing, number, record, text } from "../checks";
import { mapOf } from "../content/maps/maps";
import { PREMIUM_SHOP } from "../content/shop";
import { type Answer, done, refused } from "../room/answers";
import { command } from "../room/chat-commands";
import { when } from "../room/events";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import type { Character } from "../store/character";
import { Friendships } from "../store/friendships";
import { earnVipPoints, lengthenVip } from "../store/vip";
import type { World } from "../store/world";
import { hearOnlyWhen } from "./chatting";
import { sendNews } from "./mail";

const MOST_FRIENDS = 50;
const NOBODY = "Bu isimde bir oyuncu yok";
const GIFT_DAYS = 30;
/** Friends hear only after this time that a player has left, because a change of map doesn't count. */
const GONE_AFTER_MS = 12_000;

const byName = record({ name: text(40) });
const byId = record({ id: number });

on("social", nothing, (player) => {
  show(player.world, player.character.id);
});

on("friendRequest", byName, (player, { name }) => {
  const { world, character } = player;
  const bonds = world.part(Friendships);
  const other = world.characters.byName(name.trim());
  if (!other) return refused(NOBODY);
  if (other === character) return refused("Kendinle arkadaş olamazsın");
  if (bonds.friendsOf(character.id).has(other.id)) return refused(`${other.name} zaten arkadaşın`);
  if (bonds.blockedBy(character.id).has(other.id)) return refused("Bu oyuncuyu engelledin. Önce engeli kaldır.");
  if (bonds.blockedBy(other.id).has(character.id)) return refused("Bu oyuncuya istek gönderemezsin");
  if (isFull(world, character.id)) return refused(`En çok ${MOST_FRIENDS} arkadaşın olabilir`);
  const crossing = bonds.requestsTo(character.id).find(({ from }) => from === other.id);
  if (crossing) return accept(player, other);
  const request = bonds.ask(character.id, other.id);
  if (!request) return refused(`${other.name} henüz cevap vermedi`);
  show(world, other.id);
  world.online.get(other.id)?.send("socialEvent", { kind: "request", id: request.id, name: character.name });
  return done({ message: `${other.name} adlı oyuncuya istek gönderildi` });
});

on("friendRespond", record({ id: number, accept: flag }), (player, request) => {
  const { world, character } = player;
  const bonds = world.part(Friendships);
  const open = bonds.requestsTo(character.id).find(({ id }) => id === request.id);
  const other = open && world.characters.byNumber(open.from);
  if (!other) return refused("Bu istek artık yok");
  if (request.accept) return accept(player, other);
  bonds.dropRequests(character.id, other.id);
  show(world, character.id);
  return done();
});

on("friendRemove", byId, ({ world, character }, { id }) => {
  const bonds = world.part(Friendships);
  if (!bonds.friendsOf(character.id).has(id)) return refused("Bu oyuncu arkadaşın değil");
  bonds.part(character.id, id);
  for (const side of [character.id, id]) show(world, side);
  return done({ message: "Arkadaş listenden çıkarıldı" });
});

on("block", byName, ({ world, character }, { name }) => {
  const other = world.characters.byName(name.trim());
  if (!other || other === character) return refused(NOBODY);
  world.part(Friendships).block(character.id, other.id);
  for (const side of [character.id, other.id]) show(world, side);
  return done({ message: `${other.name} engellendi` });
});

on("unblock", byId, ({ world, character }, { id }) => {
  if (!world.part(Friendships).unblock(character.id, id)) return refused("Bu oyuncuyu engellemiyorsun");
  show(world, character.id);
  return done({ message: "Engel kaldırıldı" });
});

on("vipGift", record({ charId: number }), (player, { charId }) => {
  const { world, character } = player;
  const { account } = character;
  const price = PREMIUM_SHOP.find(({ id }) => id === "vip_30")?.price ?? 0;
  const friend = world.characters.byNumber(charId);
  if (!friend || !world.part(Friendships).friendsOf(character.id).has(charId))
    return refused("Yalnız arkadaşlarına VIP hediye edebilirsin");
  if (friend.account === account) return refused("Kendi hesabının karakterlerine hediye edilemez");
  if (account.premium < price) return refused("Yeterli Ejder Paran yok");
  account.premium -= price;
  earnVipPoints(account, GIFT_DAYS);
  lengthenVip(friend.account, GIFT_DAYS);
  const news = `${character.name} sana ${GIFT_DAYS} gün VIP hediye etti!`;
  const there = world.online.get(charId);
  there?.refresh();
  if (there) there.send("socialEvent", { kind: "notice", text: news });
  else sendNews(world, charId, "VIP hediyesi", news);
  player.refresh();
  return done({ message: `${friend.name} adlı arkadaşına ${GIFT_DAYS} gün VIP hediye ettin` });
});

command(["sikayet", "şikayet"], ({ world, character }, words) => {
  const [name = "", ...reason] = words.split(" ");
  const other = world.characters.byName(name);
  if (!other || reason.length === 0) return refused("Kimden, neden şikâyetçisin? /sikayet Ad sebep");
  const body = `${character.name}, ${other.name} hakkında: ${reason.join(" ")}`;
  world.outbox.send("yonetim", `Şikâyet: ${other.name}`, body).catch(console.error);
  return done({ message: "Şikâyetin yönetime iletildi" });
});

hearOnlyWhen(
  (listener, speaker) => !listener.world.part(Friendships).blockedBy(listener.character.id).has(speaker.character.id),
);

/** Characters whose friends know that they are here. */
const present = new Set<Character>();

when("joined", ({ world, character }) => {
  show(world, character.id);
  if (present.has(character)) {
    // A list that was sent during the change of map shows the character as offline.
    for (const friend of world.part(Friendships).friendsOf(character.id)) show(world, friend);
    return;
  }
  present.add(character);
  tellFriends(world, character, true);
});
when("left", ({ world, character }) => {
  setTimeout(() => {
    if (world.online.has(character.id) || !present.delete(character)) return;
    tellFriends(world, character, false);
  }, GONE_AFTER_MS).unref();
});

function tellFriends(world: World, { id, name }: Character, online: boolean): void {
  for (const friend of world.part(Friendships).friendsOf(id)) {
    show(world, friend);
    world.online.get(friend)?.send("socialEvent", { kind: "status", name, online });
  }
}

function accept({ world, character }: Player, other: Character): Answer {
  if (isFull(world, character.id) || isFull(world, other.id)) return refused("Arkadaş listelerinden biri dolu");
  world.part(Friendships).befriend(character.id, other.id);
  for (const side of [character.id, other.id]) show(world, side);
  world.online.get(other.id)?.send("socialEvent", { kind: "notice", text: `${character.name} artık arkadaşın.` });
  return done({ message: `${other.name} artık arkadaşın` });
}

function isFull(world: World, id: CharId): boolean {
  return world.part(Friendships).friendsOf(id).size >= MOST_FRIENDS;
}

function show(world: World, id: CharId): void {
  world.online.get(id)?.send("social", viewOf(world, id));
}

function viewOf(world: World, id: CharId): SocialView {
  const bonds = world.part(Friendships);
  const known = (ids: Iterable<CharId>) =>
    [...ids].map((other) => world.characters.byNumber(other)).filter((other) => other !== undefined);
  return {
    friends: known(bonds.friendsOf(id)).map(({ id: friend, name, cls, level, dungeon, place }) => {
      const online = world.online.has(friend);
      return { id: friend, name, cls, level, online, mapName: online ? mapOf(dungeon?.mapId ?? place.mapId).name : "" };
    }),
    blocked: known(bonds.blockedBy(id)).map(({ id: other, name }) => ({ id: other, name })),
    requests: bonds.requestsTo(id).flatMap(({ id: request, from }) => {
      const asker = world.characters.byNumber(from);
      return asker ? [{ id: request, name: asker.name, cls: asker.cls, level: asker.level }] : [];
    }),
    limit: MOST_FRIENDS,
  };
}
