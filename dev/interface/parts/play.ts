import { RARE_TIER_LABELS } from "#shared/items/item-colors";
import { AnnounceStrip } from "#ui/hud/announce-strip";
import { ArenaHud } from "#ui/hud/arena-hud";
import { EventBadge } from "#ui/hud/event-badge";
import type { GameHud } from "#ui/hud/game-hud";
import { TargetFrame } from "#ui/hud/target-frame";
import { TopBanner } from "#ui/hud/top-banner";
import { ProgressStrip } from "#windows/dungeon/progress-strip";
import { buildDisplay, type Display, showAnswers } from "../display";
import type { Stage } from "../stage";

const MINUTE = 60_000;

const WAYS: Record<string, (display: Display, stage: Stage) => void> = {
  calm: ({ hud }) => hud.setZone("town"),
  fight: fight,
  boss(display, stage) {
    fight(display, stage);
    const cast = { name: "Kuyruk Süpürmesi", progress: 0.6 };
    display.hud.setBoss({ name: "Kızıl Dev Azman", hp: 141_200, maxHp: 300_000, cast, enraged: true });
    display.hud.setZone("boss");
    showNews(display.hud);
    display.mana = 9;
    display.hud.setVitals(1_148, stage.self.stats.maxHp, display.mana, stage.self.stats.maxMp);
  },
  dungeon({ hud }) {
    hud.setBoss({ name: "Mezar Sultanı", hp: 141_200, maxHp: 300_000, cast: null, enraged: false });
    showDungeon(hud.root, false);
  },
  "dungeon-won"({ hud }) {
    showDungeon(hud.root, true);
    hud.toast("Seviye atladın! Sv. 85", "level");
    const banner = new TopBanner(hud.root);
    banner.push("Mezar Sultanı devrildi: ödül sandığı envanterinde", "big", "quest");
    banner.update(0);
  },
  dead({ hud }) {
    hud.noteXpLoss(12_400, performance.now());
    hud.setDeath(8);
    hud.notice("Öldün, Oto Av durdu.", "error");
  },
  news({ hud }) {
    showNews(hud);
    showEvents();
  },
  announced({ hud }) {
    hud.setBoss({ name: "Mezar Sultanı", hp: 141_200, maxHp: 300_000, cast: null, enraged: false });
    const strip = new AnnounceStrip(hud.root);
    strip.show(
      "Tuğrulhanzadeler",
      "Bozkıratlıları12 loncası yeni yiğitler arıyor, gelin ocağın başına katılın!",
      3,
      1e6,
    );
  },
  arena({ hud }, stage) {
    hud.setZone("arena");
    showArena(hud.root, stage, false);
    showEvents();
  },
  spoils({ hud }, stage) {
    showArena(hud.root, stage, true);
  },
};

/** Phones open the chat and the menu by a button; on desks both are always visible. */
for (const id of ["chat", "menu"])
  WAYS[`thumb-${id}`] = () => document.querySelector<HTMLElement>(`.tc-${id}`)?.click();

export const ways = Object.keys(WAYS);

export function show(stage: Stage, way: string): void {
  const display = buildDisplay(stage);
  (WAYS[way] ?? fight)(display, stage);
}

function showNews({ root }: GameHud): void {
  const banner = new TopBanner(root);
  banner.push(`Şirinhanımefendi, Zümrüdüanka Kanadı buldu! (${RARE_TIER_LABELS.mitik})`, "big", "mitik");
  banner.update(0);
}

/** Enters the dangerous field, which shows the most texts at once. */
export function leaveTown(hud: GameHud): void {
  hud.setZone("town");
  hud.setZone("field");
}

export function fight({ hud, skills, skillBar }: Display, { map }: Stage): void {
  hud.setZone("field");
  showEvents();
  showAnswers(hud);
  hud.setPrompt("Mühürlü Taş Kutusu — almak için yaklaş");
  const monster = { type: "wolf", elite: true, hp: 4_180, maxHp: 6_500, dead: false, enraged: false };
  const target = new TargetFrame(hud.root, {
    map,
    monsters: new Map([["a", { state: monster as never, avatar: { x: 0, z: 0 } }]]),
    pos: () => null,
    cast: () => ({ name: "Sürü Çağrısı", progress: 0.45 }),
  });
  target.select("a");
  const rest = (): void => {
    skills.start(skillBar.slots[1]?.id ?? "", performance.now(), 20_000);
    skillBar.quickCooldowns?.start("potion:mp", performance.now(), 9_000);
  };
  rest();
  setInterval(rest, 500); // keeps the cooldowns running
  skillBar.setCast(0, 0.6);
}

export function showDungeon(host: HTMLElement, cleared: boolean): void {
  const stage = { name: "Kemik Mahzeni", stage: 4, wave: 3, waves: 3, lives: 3, livesLeft: 1, doorsOpen: 0 };
  const run = { ...stage, cleared, now: 0, endsAt: 24 * MINUTE, outAt: 0, exitAt: cleared ? MINUTE : 0 };
  const strip = new ProgressStrip(host, run.name);
  strip.show(run);
  strip.frame(run, 0);
}

export function showEvents(): void {
  const now = Date.now();
  new EventBadge(document.querySelector<HTMLElement>(".hud")!, console.info).set(
    {
      serverNow: now,
      active: [
        { id: "a", kind: "tecrube", name: "Bayram Bereketi", factor: 2, endsAt: now + 48 * MINUTE },
        { id: "b", kind: "metin", name: "Taş Yağmuru", factor: 1.5, endsAt: now + 12 * MINUTE },
      ],
    },
    performance.now(),
  );
}

export function showArena(host: HTMLElement, { map }: Stage, isOver: boolean): void {
  const now = Date.now();
  const top = [
    { rank: 1, name: "Tuğrulhanzadeler", damage: 38_400, vip: 3, pct: 31.4 },
    { rank: 2, name: "Şirinhanımefendi", damage: 29_150, vip: 0, pct: 23.8 },
    { rank: 3, name: "Alparslanbeyoğlu", damage: 21_700, vip: 0, pct: 17.7 },
    { rank: 4, name: "KaraŞahinBeyoğlu", damage: 9_800, vip: 0, pct: 8 },
  ];
  new ArenaHud(host, (id) => map.items[id]?.name ?? id).set(
    {
      kind: isOver ? "vip" : "daily",
      bossName: "Kızıl Dev Azman",
      participants: 23,
      hp: isOver ? 0 : 141_200,
      maxHp: 300_000,
      phase: isOver ? "won" : "fight",
      startsAt: now,
      endsAt: now + 4 * MINUTE,
      closesAt: now + MINUTE,
      top,
      me: { rank: 3, damage: 21_700, minDamage: 25_000, claimed: false },
      rewards: ["1.: Boşluk Ejderi Sandığı", "2. – 10.: Ejder Sandığı"],
      ...(isOver && {
        result: {
          outcome: "won",
          totalDamage: 122_300,
          top,
          me: { rank: 3, damage: 21_700, pct: 17.7 },
          claimed: false,
          items: [
            { itemId: "chest_void_dragon", qty: 2, box: false },
            { itemId: "dragon_scale", qty: 5, box: true },
          ],
          gold: 45_000,
          xp: 120_000,
          vipPoints: 20,
          title: "Ejder Avcısı",
          titleHours: 24,
        },
      }),
    },
    0,
  );
}
