/**
 * Every message in which the server may leave something out, with everything that it can hold. The compiler sees to it
 * that no such message is missing, and that exactly the optional fields are marked.
 */
import type { ItemInstance } from "#shared/protocol/items";
import type { ServerMessages } from "#shared/protocol/messages";

export class Optional<T = unknown> {
  constructor(readonly value: T) {}
}

type Plain = string | number | boolean | null | undefined;
/** Fields that hold one item for each slot, any of which can be empty. */
type Slots = "equipped" | "costumes" | "gear";
type Marked<T> = T extends Plain
  ? T
  : T extends readonly unknown[]
    ? { [K in keyof T]: Marked<T[K]> }
    : (T extends ItemInstance ? T : never) | MarkedFields<T>;
type MarkedFields<T> = {
  [K in keyof T]-?: K extends Slots
    ? { [S in keyof T[K]]: Marked<T[K][S]> }
    : undefined extends T[K]
      ? Optional<Marked<NonNullable<T[K]>>>
      : Marked<T[K]>;
};
type OptionalIn<T> = T extends Plain | ItemInstance
  ? never
  : T extends readonly (infer Entry)[]
    ? OptionalIn<Entry>
    : { [K in keyof T]-?: undefined extends T[K] ? K : OptionalIn<T[K]> }[keyof T];
type Incomplete = {
  [T in keyof ServerMessages]: [OptionalIn<ServerMessages[T]>] extends [never] ? never : T;
}[keyof ServerMessages];

/** Stands for a text that the page must show, whatever else is missing. */
export const SHOWN = "@";

const may = <T>(value: T) => new Optional(value);
const LATER = Date.now() + 3_600_000;
const SWORD: ItemInstance = { uid: "u1", itemId: "sword_l80", qty: 1, plus: 3, rarity: "rare", bonuses: [] };
const BONUS = { id: "str", value: 5, name: may("Güç") };
const ARENA_ROW = { rank: 1, name: "Ayla", damage: 900, vip: 1 };
const REWARD = { xp: may(50), gold: 100, itemId: "hp_m", itemQty: 2 };
const FLIGHT = { targetId: "m1", flyMs: 300 };

export const SAMPLES: { [T in Incomplete]: Marked<ServerMessages[T]>[] } = {
  self: [
    {
      name: SHOWN,
      cls: "warrior",
      level: 80,
      xp: 100,
      xpToNext: 3_400_000,
      gold: 5_000,
      premium: may(40),
      vip: may({
        level: 1,
        active: true,
        until: LATER,
        points: 10,
        nextPoints: 100,
        xpPercent: 5,
        goldPercent: 5,
        dropPercent: 5,
      }),
      attrs: { str: 50, dex: 10, vit: 40, int: 5 },
      statPoints: 0,
      skillPoints: 0,
      stats: {
        maxHp: 8_000,
        maxMp: 500,
        attack: 800,
        defense: 600,
        critChance: 18,
        pierceChance: 6,
        attackSpeedPct: 12,
        moveSpeed: 5.4,
        damageReductionPct: may(5),
        critDamagePct: may(5),
        manaShieldPct: may(5),
        bonus: { max_hp: 420 },
      },
      power: may(48_000),
      petPower: may({ attack: 5, maxHp: 50, critChance: 1 }),
      permanent: may([BONUS]),
      skills: { warrior_cleave: 20 },
      duel: may({ wins: 12, losses: 5 }),
      inventory: [
        {
          ...SWORD,
          bonuses: [BONUS],
          special: may([{ id: "avg_damage", value: 14, name: may("Ortalama") }]),
          fails: may(2),
          sockets: may(["rs_atak_3", ""]),
          bound: may(true),
          expiresAt: may(LATER),
          locked: may(true),
        },
        null,
      ],
      bag: may({ placeable: 96, goldRows: 2, prices: [5_000, 15_000, 40_000, 100_000, 250_000], vip: false }),
      equipped: { weapon: { ...SWORD, uid: "u2" }, armor: null },
      costumes: { costume: null },
      pets: may({
        active: "p1",
        list: [
          {
            uid: "p1",
            species: "kedi",
            name: "Pamuk",
            level: 3,
            xp: 5,
            gear: { weapon: null },
            bound: may(true),
            expiresAt: may(LATER),
          },
        ],
      }),
      mount: may({ owned: true, coat: "black" }),
      quests: { ova_1: { step: 1, active: true, count: 0, doneAt: may(1) } },
      research: may({ done: [], active: true, handed: 1, nextAt: LATER }),
      sys: may({
        now: may(Date.now()),
        ranks: may({ warrior_cleave: 1 }),
        readAt: may({ warrior_cleave: LATER }),
        recipes: may(["x"]),
        miningXp: may(4),
        memory: may({ mapId: "ova" }),
        memoryAt: may(LATER),
      }),
    },
  ],
  result: [
    {
      action: "mine",
      ok: true,
      message: may("Kazdın"),
      success: may(true),
      gold: may(5),
      items: may([{ itemId: "sword_l80", rarity: "rare", rareTier: null, special: false }]),
      uid: may("u1"),
      cooldownMs: may(500),
    },
  ],

  damage: [
    {
      sourceId: "m1",
      targetId: "m2",
      amount: 5,
      crit: true,
      skillId: may("warrior_cleave"),
      dot: may("poison"),
      immune: may(true),
      blocked: may(true),
      pierce: may(true),
    },
  ],
  cast: [
    {
      sourceId: "m1",
      skillId: may("warrior_cleave"),
      castMs: may(400),
      dash: may({ fromX: 0, fromZ: 0, toX: 1, toZ: 1 }),
      bolt: may(FLIGHT),
      ride: may(FLIGHT),
      aim: may({ x: 1, z: 1, targetId: may("m1"), flyMs: 300 }),
    },
  ],
  spell: [{ sourceId: "m1", skillId: "mage_fire", targets: ["m2"], x: 1, z: 1, radius: may(3) }],
  status: [{ sourceId: "m1", targetId: "m2", kind: "poison", ms: 500, stacks: may(2) }],
  mount: [
    { playerId: "m1", kind: "arrive", ms: may(500), coat: may("black"), slowMs: may(500), reason: may("hit") },
    { playerId: "m1", kind: "off", ms: may(500), coat: may("black"), slowMs: may(500), reason: may("hit") },
  ],
  bossCast: [
    {
      bossId: "m1",
      skillId: "slam",
      name: "Gürz",
      type: "slam",
      theme: "nature",
      ms: 500,
      shapes: [{ kind: "cone", x: 1, z: 1, facing: 0, radius: 5, width: may(2), angleDeg: may(60) }],
    },
  ],
  autoPotion: [
    {
      settings: { hpPct: 0, mpPct: 0, hpItem: null, mpItem: null },
      maxPct: 90,
      drank: may("hp"),
      cooldownMs: may(500),
    },
  ],
  autoHunt: [
    {
      on: false,
      allowed: true,
      exhausted: false,
      lock: "",
      settings: {
        radius: 25,
        gold: true,
        potions: true,
        materials: true,
        chests: true,
        equip: "all",
        hpPct: 0,
        mpPct: 0,
        skills: true,
        skillsOff: [],
        bosses: false,
        stopWhenFull: true,
      },
      now: Date.now(),
      startedAt: Date.now(),
      kills: 3,
      items: 2,
      gold: 1,
      usedMs: 5_000,
      budgetMs: may(3_600_000),
      resetAt: LATER,
      vipLevel: 0,
      hoursTable: [{ level: 0, hours: 2 }],
      radii: may([15, 25]),
      stopped: may(true),
      stopText: may("Bitti"),
      notice: may("Çanta dolu"),
      potion: may("hp"),
    },
  ],

  travelCast: [
    { kind: "start", ms: may(100), what: may("town"), label: may("Dönüş"), reason: may("Vuruldun") },
    { kind: "cancel", ms: may(100), what: may("town"), label: may("Dönüş"), reason: may("Vuruldun") },
  ],
  channelCast: [
    { kind: "start", ms: may(100), channel: may(2), reason: may("Savaştasın") },
    { kind: "end", ms: may(100), channel: may(2), reason: may("Savaştasın") },
  ],
  bosses: [
    {
      now: Date.now(),
      list: [
        {
          mapId: "ova",
          mapName: "Ova",
          channel: may(1),
          entityId: "m1",
          name: "Ayı",
          level: 9,
          alive: true,
          hpPct: 50,
          respawnAt: 0,
          x: 1,
          z: 1,
        },
      ],
    },
  ],
  arena: [
    {
      kind: "daily",
      bossName: SHOWN,
      participants: 3,
      hp: 50,
      maxHp: 100,
      phase: "won",
      startsAt: 0,
      endsAt: LATER,
      closesAt: may(LATER),
      top: [ARENA_ROW],
      me: { rank: 1, damage: 5, minDamage: 1, claimed: false },
      rewards: may(["hp_m"]),
      result: may({
        outcome: "won",
        totalDamage: 900,
        top: [{ ...ARENA_ROW, pct: 100 }],
        me: { rank: 1, damage: 5, pct: 1 },
        note: may("Tebrikler"),
        claimed: false,
        items: [{ itemId: "hp_m", qty: 2, box: false }],
        gold: 5,
        xp: 5,
        vipPoints: 1,
        title: may("Avcı"),
        titleHours: may(24),
      }),
    },
  ],
  dungeonPrompt: [{ leader: "Ayla", name: SHOWN, ms: 5_000, fee: 100, overLevel: may(true) }],

  marketMine: [
    {
      listings: [{ id: 1, item: SWORD, price: 5, leftMs: 5_000 }],
      box: [{ id: 1, text: "Satıldı", item: may(SWORD), gold: 5 }],
      max: may(10),
    },
  ],
  tradeEvent: [{ kind: "notice", text: SHOWN, error: may(true) }],
  duelEvent: [{ kind: "notice", text: SHOWN, error: may(true) }],
  wheelResult: [
    {
      ok: false,
      message: "Çevrilemedi",
      results: may([{ prizeId: "x", refund: 0, mailed: false, pity: false }]),
      view: { freeLeft: 1, resetInMs: 5_000, pityLeft: 5 },
    },
  ],
  calendar: [
    {
      position: 1,
      claimedToday: false,
      streak: 1,
      streakRewards: [{ day: 7, rewards: [{ itemId: may("hp_m"), qty: 1, days: may(3), premium: may(5) }] }],
      boxes: [[{ itemId: may("hp_m"), qty: 1, days: may(3), premium: may(5) }]],
      nextDayMs: 5_000,
      vip: true,
      vipExtra: [{ itemId: may("hp_m"), qty: 1, days: may(3), premium: may(5) }],
    },
  ],
  season: [
    {
      phase: "active",
      name: SHOWN,
      msLeft: 5_000_000,
      level: 1,
      levels: 3,
      inLevel: 5,
      need: 10,
      premium: false,
      price: 50,
      rewards: [{ level: 1, track: "free", itemId: may("hp_m"), qty: may(2), days: may(3), gold: may(5) }],
      claimed: [],
      play: 1,
      playCap: 5,
      tasks: [],
      dailyMs: 5_000,
      weeklyMs: 5_000,
    },
  ],
  achievements: [
    {
      points: 5,
      title: "",
      list: [
        {
          ...REWARD,
          id: "a",
          name: SHOWN,
          description: "On kurt",
          category: "Savaş",
          points: 5,
          progress: 1,
          target: 10,
          unlockedAt: 0,
          claimed: false,
          title: "",
          titleColor: "#ffffff",
        },
      ],
    },
  ],
  daily: [
    {
      level: 80,
      dayMs: 5_000,
      weekMs: 5_000,
      tasks: [{ ...REWARD, index: 0, period: "daily", text: SHOWN, progress: 1, count: 5, claimed: false }],
      weekly: null,
    },
  ],
  leaderboards: [
    {
      boards: [
        {
          id: "level",
          rows: [
            {
              rank: 1,
              name: "Ayla",
              value: 80,
              sub: may(5),
              id: may(1),
              cls: may("mage"),
              level: may(80),
              guild: may("Kurtlar"),
              members: may(5),
              losses: may(1),
            },
          ],
          me: null,
        },
      ],
    },
  ],

  chat: [
    {
      from: "Ayla",
      text: SHOWN,
      flag: "tr",
      vip: 0,
      frame: "",
      links: may([
        {
          itemId: "sword_l80",
          plus: 1,
          rarity: null,
          bonuses: [],
          special: may([BONUS]),
          fails: may(1),
          bound: may(true),
        },
      ]),
    },
  ],
  inspect: [
    {
      playerId: "m1",
      name: "Ayla",
      cls: "mage",
      level: 80,
      flag: may("tr"),
      guild: may("Kurtlar"),
      duel: may({ wins: 1, losses: 2 }),
      hidden: false,
      power: may(5_000),
      costumes: may([{ slot: "costume", name: "Kaftan" }]),
      items: [],
    },
  ],
  party: [
    {
      members: [
        {
          id: 900,
          name: "Ayla",
          cls: "mage",
          level: 80,
          hp: 5,
          maxHp: 10,
          mp: 5,
          maxMp: 10,
          dead: false,
          online: true,
          sessionId: may("m1"),
          mapId: "ova",
          mapName: "Ova",
          channel: may(1),
          vip: 0,
        },
      ],
      leaderId: 900,
      max: 5,
    },
  ],
  guild: [
    {
      view: {
        name: SHOWN,
        badge: may(1),
        ranking: may(2),
        level: 3,
        xp: 50,
        levelXp: 10,
        nextXp: 100,
        xpBonusPercent: 2,
        members: [],
        memberCap: 20,
        myRank: "leader",
        applications: [],
        bankGold: 5,
        bank: [{ id: 1, item: SWORD }],
        bankSlots: 10,
        dailyLeft: null,
        quests: [],
        log: [],
      },
      invites: [],
      now: Date.now(),
      cooldownUntil: 0,
      createLevel: 5,
      createGold: 100,
    },
  ],
  guildWarLive: [
    {
      now: Date.now(),
      phase: "fight",
      fightAt: 0,
      endsAt: LATER,
      closesAt: may(LATER),
      protectedUntil: 0,
      mySide: 0,
      names: ["Kurtlar", SHOWN],
      present: [3, 3],
      score: [1, 2],
      killTarget: 20,
      me: { kills: 1, deaths: 0 },
      feed: [],
      result: null,
    },
  ],
  rankings: [
    {
      power: [],
      guilds: [{ rank: 1, name: "Kurtlar", badge: may(1), level: 3, members: 5, xp: 50 }],
      me: null,
      myGuild: { rank: may(2), xp: 5 },
      firstLook: null,
      highlightTop: 3,
      updatedAt: may(1),
      nextAt: may(LATER),
    },
  ],
  mailNotice: [{ unread: 2, text: may("Yeni mektup") }],
};
