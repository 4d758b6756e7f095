/*
 * Lets a player use things from the bag: ordinary usable items, chests and the scroll that shouts
 * to the whole game. `useItem` finds the item by uid and hands it to a function from `SYSTEM_USES`
 * or, failing that, `KIND_USES`. Those functions spend the item themselves, after their refusals,
 * and the two journeys spend it only when the cast ends. Chests keep what was drawn for them until
 * everything fits.
 */
import { petMaxLevel, petXpToNext } from "#shared/character/pets";
import { countItem } from "#shared/items/bag";
import { hasSpecialBonuses, rareTierOf } from "#shared/items/item-colors";
import { usableById } from "#shared/items/systems";
import { ownEntry } from "#shared/own-entry";
import type { UsableDef, UsableUse } from "#shared/protocol/catalogue/systems";
import type { ChestContents, DropOdds, ItemInstance } from "#shared/protocol/items";
import { id, oneOf, optional, record, text } from "../checks";
import { ITEMS } from "../content/items/catalogue";
import { PETS } from "../content/items/pet-items";
import { SOUL_STONES } from "../content/items/soul-stones";
import { mapOf } from "../content/maps/maps";
import { RECIPES } from "../content/recipes";
import { SYSTEMS } from "../content/systems";
import { announceFind } from "../room/announcing";
import { type Answer, done, refused } from "../room/answers";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { isInArena } from "../simulation/foes";
import { found } from "../simulation/loot";
import { beginTravelCast } from "../simulation/slow-work";
import { newItem, putIntoBag, takeFromBag, takeFromSlot, wholly } from "../store/bag";
import { activePet } from "../store/character-stats";
import { lengthenVip } from "../store/vip";
import { hears } from "./chatting";
import { openPremiumTrack } from "./season";

const { config } = SYSTEMS;
const GONE = "Eşya artık çantanda değil";
const FULL = "Çantan dolu";
const MINUTE = 60_000;
const DAY = 1_440 * MINUTE;
const XP_SCROLL_MS = 60 * MINUTE;
/**
 * How long after the last fight a journey is still refused; see `whyNoJourney`.
 */
const FIGHT_MS = 5_000;

interface Use {
  player: Player;
  item: ItemInstance;
  /** Place in the bag. */
  slot: number;
  petUid?: string;
  mode?: "go" | "save";
}

on(
  "useItem",
  record({ uid: id, petUid: optional(id), mode: optional(oneOf("go", "save")) }),
  (player, { uid, ...choice }) => {
    // For an unknown uid the index is -1, where the bag holds nothing, so the check on `item` also
    // covers a missing place.
    const slot = player.character.bag.findIndex((item) => item?.uid === uid);
    const item = player.character.bag[slot];
    if (!item) return refused(GONE);
    if (player.state.dead) return refused("Ölüyken eşya kullanılmaz");
    const use: Use = { player, item, slot, ...choice };
    const usable = usableById(SYSTEMS, item.itemId);
    // An entry by use wins over one by material kind. A usable whose use has no function here
    // still gets its chance in `KIND_USES`.
    const work = (usable && ownEntry(SYSTEM_USES, usable.use)) ?? null;
    if (usable && work) return work(use, usable);
    const kind = ownEntry(KIND_USES, ITEMS[item.itemId]?.materialKind ?? "none");
    return kind ? kind(use) : refused("Bu eşya çantadan kullanılmaz; ne işe yaradığı açıklamasında yazar");
  },
);

/**
 * Takes from the very place found at the start of the request. That is right only while nothing
 * else could have moved the bag, so work that finishes later uses `takeFromBag` with the item id
 * instead.
 */
function spend({ player, slot }: Use, qty = 1): void {
  takeFromSlot(player.character.bag, slot, qty);
}

const KIND_USES: Record<string, (use: Use) => Answer> = {
  xp_scroll(use) {
    const { player } = use;
    spend(use);
    // Adds the hour to what is left: a second scroll read with 20 minutes remaining asks for 80.
    shine(player, "xp_scroll", player.effects.leftMs("xp_scroll") + XP_SCROLL_MS, {});
    return done({ message: "Bilgelik seninle: bir saat boyunca iki kat tecrübe" });
  },
  pet_egg(use) {
    const { player, item } = use;
    const { pets } = player.character;
    const { species = "", petDays } = ownEntry(PETS.items, item.itemId) ?? {};
    const name = PETS.species[species]?.name;
    // Stands before `spend`, as does the limit on pets, so a refused egg stays in the bag.
    if (!name) return refused("Bu yumurtadan bir şey çıkmaz");
    if (pets.list.length >= PETS.maxOwned) return refused(`En çok ${PETS.maxOwned} petin olabilir`);
    spend(use);
    const expiry = petDays ? { expiresAt: Date.now() + petDays * DAY } : {};
    const bound = item.bound === true;
    // The item made here lends the pet its fresh uid and is then dropped. `expiry` is empty for
    // eggs without `petDays`, so such a pet has no `expiresAt` at all.
    pets.list.push({ uid: newItem(item.itemId).uid, species, name, level: 1, xp: 0, gear: {}, bound, ...expiry });
    return done({ message: `${name} artık senin yoldaşın!` });
  },
  pet_food(use) {
    const { player, item, petUid } = use;
    const { pets } = player.character;
    // A named pet can be fed without being the active one; without a name the active pet eats.
    const pet = petUid ? pets.list.find(({ uid }) => uid === petUid) : activePet(player.character);
    if (!pet) return refused("Önce bir pet çağır");
    if (pet.level >= petMaxLevel(PETS)) return refused(`${pet.name} zaten en yüksek seviyede`);
    spend(use);
    pet.xp += ownEntry(PETS.items, item.itemId)?.xp ?? 0;
    // One meal may bring several levels, and the remainder is kept. If level 1 needs 100 and level
    // 2 needs 150, a new pet fed 300 reaches level 3 with 50 left over. The level limit is tested
    // first, so the loop ends there whatever xp remains.
    while (pet.level < petMaxLevel(PETS) && pet.xp >= petXpToNext(PETS, pet.level)) {
      pet.xp -= petXpToNext(PETS, pet.level);
      pet.level += 1;
    }
    player.refresh();
    return done({ message: `${pet.name} doydu (Sv. ${pet.level})` });
  },
  pet_gear(use) {
    const { player, item, slot } = use;
    const pet = activePet(player.character);
    const kind = ownEntry(PETS.items, item.itemId)?.kind;
    if (!pet) return refused("Önce bir pet çağır");
    if (!kind || kind === "egg" || kind === "food") return refused("Bu eşya pete takılmaz");
    // A straight swap: the old piece takes the place of the new one, so no free place is needed.
    // It must be read before the next line overwrites it.
    player.character.bag[slot] = pet.gear[kind] ?? null;
    pet.gear[kind] = item;
    player.refresh();
    return done({ message: `${pet.name} kuşandı: ${ITEMS[item.itemId]?.name}` });
  },
};

const SYSTEM_USES: Partial<Record<UsableUse, (use: Use, usable: UsableDef) => Answer>> = {
  buff(use, { item, stat, value = 0, minutes = 0 }) {
    const effect = `item:${item}`;
    // Refuses only during about the first minute: a drink of 30 minutes is refused while more than
    // 29 are left. After that a new one asks for the full time again, without adding the rest.
    if (use.player.effects.leftMs(effect) > (minutes - 1) * MINUTE) return refused("Bunu daha yeni içtin");
    spend(use);
    shine(use.player, effect, minutes * MINUTE, stat ? { [stat]: value } : {});
    return done({ message: `${ITEMS[item]?.name} içildi` });
  },
  town_return(use) {
    const { player, item } = use;
    const refusal = whyNoJourney(player);
    if (refusal) return refused(refusal);
    // The callback runs when the cast is over. The scroll is taken only then, and if none is left
    // in the bag by that time the player stays where he is.
    beginTravelCast(player, { ms: config.town_return_cast_seconds * 1_000, what: "town" }, () => {
      if (!takeFromBag(player.character, item.itemId, 1)) return;
      const { x, z } = player.room.placeApart(player.room.map.start);
      player.state.x = x;
      player.state.z = z;
      player.changed();
    });
    return done();
  },
  memory(use) {
    const { player, item } = use;
    const { character, state, room } = player;
    const refusal = whyNoJourney(player);
    if (refusal) return refused(refusal);
    const isReady = character.memoryAt <= Date.now();
    // Without a mode the scroll jumps if a place is remembered and the wait is over. Otherwise it
    // saves, so using it during the wait replaces the remembered place. Saving spends no scroll.
    const mode = use.mode ?? (character.memory && isReady ? "go" : "save");
    if (mode === "save") {
      character.memory = { mapId: room.map.id, channel: room.channel, x: state.x, z: state.z };
      return done({ message: `Burası aklında kaldı: ${room.map.name}` });
    }
    const { memory } = character;
    if (!memory) return refused("Henüz hatırlanan bir yer yok");
    if (!isReady) return refused("Parşömen henüz hazır değil");
    beginTravelCast(player, { ms: config.memory_cast_seconds * 1_000, what: "memory" }, () => {
      if (!takeFromBag(character, item.itemId, 1)) return;
      // The wait starts when the cast ends and the scroll has been taken, not when the cast
      // begins.
      character.memoryAt = Date.now() + config.memory_cooldown_minutes * MINUTE;
      if (memory.mapId !== room.map.id) {
        // A map without channels gets 0, any other at least 1, so a remembered channel 0 becomes 1
        // there. On the same map the remembered channel plays no part: the player only changes
        // position.
        player.travel({ ...memory, channel: mapOf(memory.mapId).channels === 0 ? 0 : Math.max(1, memory.channel) });
        return;
      }
      state.x = memory.x;
      state.z = memory.z;
      player.changed();
    });
    return done();
  },
  stone_box(use) {
    const { character } = use.player;
    const stones = Object.values(SOUL_STONES).filter(({ level }) => level === 1);
    const stone = newItem(stones[Math.floor(Math.random() * stones.length)]!.item);
    // Spending comes before putting, so the last box of a pile frees its place for the stone. Both
    // stand in one `wholly`, and a stone that does not fit turns the answer into a refusal.
    const isOpened = wholly([character], () => {
      spend(use);
      return putIntoBag(character, stone);
    });
    return isOpened ? done({ message: `Kutudan çıktı: ${ITEMS[stone.itemId]?.name}` }) : refused(FULL);
  },
  recipe(use, { group }) {
    const { recipes } = use.player.character;
    if (recipes.includes(group)) return refused("Bu tarifi zaten biliyorsun");
    spend(use);
    recipes.push(group);
    return done({ message: `Tarif öğrenildi: ${recipeName(group)}` });
  },
  apple_vip({ player, item }) {
    const { account, bag } = player.character;
    const { hidden_vip_apples: apples, hidden_vip_days: days } = config;
    // Counted and taken over the whole bag, so the apples may lie in several piles.
    const owned = countItem(bag, item.itemId);
    if (owned < apples) return refused(`${apples} elma gerekiyor; sende ${owned} var`);
    takeFromBag(player.character, item.itemId, apples);
    lengthenVip(account, days);
    player.refresh();
    return done({ message: `${days} gün VIP kazandın!` });
  },
  season_pass(use) {
    // The call both tests and opens the track, which is why the item is spent after it and not
    // before.
    if (!openPremiumTrack(use.player)) return refused("Premium Sezon Yolu zaten açık ya da sezon kapalı");
    spend(use);
    return done({ message: "Premium Sezon Yolu açıldı" });
  },
};

/** A buff that everybody sees. */
function shine(player: Player, effect: string, ms: number, stats: Parameters<Player["effects"]["addBuff"]>[2]): void {
  player.effects.addBuff(effect, ms, stats);
  player.refresh();
  player.room.tell("buff", { playerId: player.id, skillId: effect, ms, level: 1 });
}

function recipeName(id: string): string {
  const recipe = RECIPES.find((known) => known.id === id);
  return ITEMS[recipe?.resultItem ?? ""]?.name ?? id;
}

/**
 * Returns the reason for refusing, or null when the journey may begin. It is asked before the
 * cast, so a fight 4 seconds ago still forbids it and one 5 seconds ago does not.
 */
function whyNoJourney(player: Player): string | null {
  if (player.isAway || isInArena(player)) return "Bu parşömen zindanda, arenada ve lonca savaşında çalışmaz";
  return Date.now() - player.lastFightAt < FIGHT_MS ? "Savaştayken kullanılmaz" : null;
}

// Chests

/** Per cent, for each thing of that kind. */
const ODDS: Record<DropOdds, number> = { kesin: 100, sik: 25, ara: 20, seyrek: 1.5 };

/** What is in the chests that found no room: another attempt must not bring something else. */
const unopened = new WeakMap<ItemInstance, ItemInstance[]>();

on("openChest", record({ uid: id }), (player, { uid }) => {
  const { character } = player;
  const slot = character.bag.findIndex((item) => item?.uid === uid);
  const chest = character.bag[slot];
  const contents = ITEMS[chest?.itemId ?? ""]?.chest;
  if (!chest || !contents) return refused("Sandık artık çantanda değil");
  // A chest that was refused for lack of room brings back its earlier finds instead of a new draw.
  const finds = unopened.get(chest) ?? draw(contents, character.level);
  player.showChanges(); // nobody sees what is inside before the answer
  // The chest leaves first so that its place can serve the finds. `every` stops at the first one
  // that does not fit. Copies go into the bag, so the objects remembered for another attempt are
  // not the ones lying there.
  const isOpened = wholly([character], () => {
    takeFromSlot(character.bag, slot, 1);
    return finds.every((item) => putIntoBag(character, { ...item }));
  });
  if (!isOpened) {
    unopened.set(chest, finds);
    return refused("Çantanda sandıktakilerin hepsine yer yok");
  }
  unopened.delete(chest); // the next one of the stack holds something else
  const { goldMin, goldMax } = contents;
  // Rolled only after the chest has opened. Between 100 and 200, a roll of 0.5 gives 150.
  const gold = Math.round(goldMin + Math.random() * (goldMax - goldMin));
  character.gold += gold;
  player.send("result", { action: "openChest", ...done({ gold, items: finds.map(described) }) });
  player.changed();
  for (const item of finds) announceFind(player, item);
  // The answer was already sent by hand above, ahead of `changed` and the announcements, so none
  // is returned.
  return undefined;
});

/**
 * Each drop is rolled on its own, so a chest may yield several things or none. An item without an
 * entry in `odds` counts as "ara", which is 20 per cent.
 */
function draw({ drops, odds, dropRarity }: ChestContents, level: number): ItemInstance[] {
  return drops
    .filter((itemId) => Math.random() * 100 < ODDS[odds[itemId] ?? "ara"])
    .map((itemId) => found(itemId, level, dropRarity[itemId]));
}

function described({ itemId, rarity }: ItemInstance) {
  const def = ITEMS[itemId];
  return { itemId, rarity, rareTier: rareTierOf(def), special: hasSpecialBonuses(def) };
}

// Shouts that everybody in the game reads

const MOST_LETTERS = 80;
const ANNOUNCE_SECONDS = 4;
/**
 * Matches only where no letter stands before the word, but allows letters after it, so forms with
 * Turkish endings are caught too.
 */
const ROUGH_WORDS = /(?<!\p{L})(aptal|salak|gerizekalı|mal herif|şerefsiz)/iu;
/**
 * Besides web addresses this catches nine or more digits with at most one space, dot or hyphen
 * between them. Eight digits pass.
 */
const ADVERTISING = /https?:|www\.|\.(com|net|org|tr)\b|(\d[\s.-]?){9,}/iu;

on("announceScroll", record({ uid: id, text: text(4 * MOST_LETTERS) }), (player, { uid, text: typed }) => {
  const slot = player.character.bag.findIndex((item) => item?.uid === uid && item.itemId === "s_announce");
  // Runs of whitespace shrink to one space before counting. The raw text may therefore be longer
  // than the limit, and `[...words]` counts code points, so an emoji outside the basic plane is
  // not counted as two.
  const words = typed.replace(/\s+/g, " ").trim();
  if (slot < 0) return refused("Parşömen artık çantanda değil");
  if (!words || [...words].length > MOST_LETTERS) return refused(`Duyuru en çok ${MOST_LETTERS} harf olabilir`);
  if (ROUGH_WORDS.test(words)) return refused("Duyuruda kaba söz olamaz");
  if (ADVERTISING.test(words)) return refused("Duyuruda site adresi ya da telefon numarası olamaz");
  takeFromSlot(player.character.bag, slot, 1);
  const announcement = { name: player.state.name, text: words, vip: player.state.vip, seconds: ANNOUNCE_SECONDS };
  for (const listener of player.world.online.values())
    if (hears(listener, player)) listener.send("playerAnnounce", announcement);
  return done({ message: "Sesin bütün diyara ulaştı" });
});
