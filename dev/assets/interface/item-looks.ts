/** What each item's picture shows: a glyph and the colours that it is painted in. */

import { type ItemPaint, PAINTS } from "./item-icon";

export interface ItemLook {
  /** A name of the glyph collection, or one of `OWN_GLYPHS`. */
  glyph: string;
  paint: ItemPaint;
  /** Sets pieces of one shape apart: sealed, ancient, mythical, charmed. */
  badge?: Badge;
  /** Share of the square that it fills: stones grow with their grade. */
  size?: number;
}

export type Badge = "sealed" | "ancient" | "mythical" | "charmed";

export const OWN_GLYPHS: Readonly<Record<string, string>> = {
  cuff: `<path fill="currentColor" fill-rule="evenodd" d="M256 118C112 118 28 190 28 276s84 166 228 166 228-80 228-166-84-158-228-158zM256 196c104 0 164 32 164 74s-60 84-164 84-164-42-164-84 60-74 164-74z"/><path fill="currentColor" d="M256 52l62 66-62 66-62-66z"/>`,
  bangle: `<path fill="currentColor" fill-rule="evenodd" d="M256 40a216 216 0 1 0 .1 0zM256 108a148 148 0 1 1-.1 0z"/><path fill="currentColor" d="M256 8l44 66-44 66-44-66zM256 372l44 66-44 66-44-66zM8 256l66-44 66 44-66 44zM372 256l66-44 66 44-66 44z"/>`,
  torc: `<path fill="currentColor" d="M170 470A220 220 0 1 1 342 470a46 46 0 1 1-30-72 146 146 0 1 0-112 0 46 46 0 1 1-30 72z"/>`,
};

/** Light, middle and dark of each set, from a beginner's leather to the khan's sky blue. */
const SETS: Readonly<Record<string, readonly [light: string, middle: string, dark: string, inside: string]>> = {
  1: ["#f4dcb0", "#b48650", "#5c3a20", "#2e1c12"],
  10: ["#ffe0b4", "#cd7a42", "#74381c", "#3a170c"],
  20: ["#fbf6e6", "#b4bfc2", "#5e6a78", "#262a33"],
  30: ["#e8f8ea", "#52b3a6", "#1c5e64", "#0f3236"],
  40: ["#fff2be", "#e3ac40", "#8c5618", "#47270c"],
  50: ["#f2fdff", "#8ccbe8", "#2f6ca0", "#16324e"],
  60: ["#ffeaa4", "#f27d32", "#922818", "#430e0c"],
  70: ["#ffdcd0", "#cc3c3c", "#601222", "#2c0812"],
  80: ["#e6d6f2", "#8262b0", "#3a2456", "#180e28"],
  90: ["#f4f4b4", "#93b03e", "#3c5a20", "#1a2a10"],
  99: ["#fff6c8", "#64b6f0", "#2a4cac", "#142058"],
};
const LEVELS = Object.keys(SETS);

/** One glyph a set, in the order of `LEVELS`. */
const PIECES: Readonly<Record<string, string>> = {
  sword:
    "gladius broadsword croc-sword rune-sword crescent-blade shard-sword energy-sword relic-blade bat-blade winged-sword zeus-sword",
  dagger:
    "bowie-knife bone-knife plain-dagger curvy-knife broad-dagger thrown-knife sacrificial-dagger trench-knife flying-dagger sai daggers",
  staff:
    "shepherds-crook wizard-staff orb-wand crook-flail lunar-wand crystal-wand crescent-staff skull-staff bird-scepter winged-scepter fairy-wand",
  armor:
    "leather-vest leather-armor chain-mail lamellar scale-mail breastplate chest-armor armor-vest abdominal-armor spiked-armor layered-armor",
  cloak:
    "sleeveless-jacket fur-shirt heart-armor ninja-armor sleeveless-jacket moncler-jacket ninja-armor heart-armor cloak cape cape-armor",
  robe: "robe shirt kimono lab-coat pirate-coat kimono robe shirt lab-coat pirate-coat kimono",
  shield:
    "round-shield viking-shield tribal-shield checked-shield edged-shield ice-shield fire-shield eye-shield skull-shield dragon-shield rosa-shield",
  bracer: "bracer gloves bracers gauntlet bracer winter-gloves mailed-fist metal-hand gauntlet bracers mailed-fist",
  helmet:
    "light-helm dwarf-helmet crested-helmet spartan-helmet centurion-helmet viking-helmet visored-helm horned-helm black-knight-helm brutal-helm elf-helmet",
  hood: "hood phrygian-cap cowled turban fez winter-hat executioner-hood warlock-hood cowled pointy-hat turban",
  boots:
    "sandal leather-boot boots tabi-boot walking-boot fur-boot steeltoe-boots leather-boot metal-boot greaves wingfoot",
  necklace:
    "primitive-necklace pearl-necklace necklace tribal-pendant emerald-necklace gem-pendant heart-necklace feather-necklace double-necklace gem-necklace intricate-necklace",
  earring:
    "drop-earrings earrings pearl-earring crystal-earrings drop-earrings crystal-earrings heart-earrings earrings pearl-earring heart-earrings crystal-earrings",
  bracelet: "bangle cuff torc bangle cuff torc bangle cuff torc cuff bangle",
  ring: "ring diamond-ring linked-rings globe-ring power-ring frozen-ring fire-ring swirl-ring skull-ring big-diamond-ring power-ring",
};
const BOLD: Readonly<Record<string, number>> = { necklace: 20, earring: 12, ring: 12, dagger: 8, staff: 8 };
const BADGES: Readonly<Record<string, Badge>> = { n: "sealed", v: "ancient", m: "mythical" };
const PIECE = /^([a-z]+)_(special_)?l(\d+)(?:_([nvm]))?$/;

function piece(id: string): ItemLook | undefined {
  const [, kind = "", charmed, level = "", kin = ""] = PIECE.exec(id) ?? [];
  const glyph = PIECES[kind]?.split(" ")[LEVELS.indexOf(level)];
  if (!glyph) return undefined;
  const [light, middle, dark, inside] = SETS[level]!;
  const badge = charmed ? "charmed" : BADGES[kin];
  const isBlade = kind === "sword" || kind === "dagger" || kind === "staff";
  const bold = BOLD[kind] ?? 0;
  return {
    glyph,
    paint: isBlade
      ? { colours: ["#5a3018", dark, middle, light, "#fffaf0"], sweep: -45, inside, bold }
      : { colours: [light, middle, dark], sweep: 70, bold, ...(kind === "necklace" ? {} : { inside }) },
    ...(badge ? { badge } : {}),
  };
}

/** Paints for words in an item's id that stand for a colour. */
const HUES: Readonly<Record<string, ItemPaint>> = {
  alev: PAINTS.ember,
  atak: PAINTS.ember,
  ates: PAINTS.ember,
  azdaha: { colours: ["#ffe0c0", "#e0442c", "#5e0f14"], sweep: 70, inside: "#30070c" },
  altin: PAINTS.jewel,
  ayaz: { colours: ["#ffffff", "#8fd0ee", "#2c62a0"], sweep: 70, inside: "#14304e" },
  kan: PAINTS.life,
  golge: { colours: ["#dccdf0", "#6e559c", "#2a1c44"], sweep: 70, inside: "#160e26" },
  zehir: PAINTS.leaf,
  kum: { colours: ["#fff3c8", "#dcb264", "#8a5f28"], sweep: 70, inside: "#4a3012" },
  nur: { colours: ["#ffffff", "#ffe9a0", "#c98f30"], sweep: 80, inside: "#6e4614" },
  firtina: { colours: ["#f4f8ff", "#7fb2f6", "#3a4fb4"], sweep: 70, inside: "#1a2458" },
  hiclik: PAINTS.magic,
  tas: PAINTS.stone,
  gumus: PAINTS.steel,
  bakir: PAINTS.leather,
};
const HUE_OF: Readonly<Record<string, string>> = {
  fire: "ates",
  frost: "ayaz",
  nature: "zehir",
  storm: "firtina",
  blood: "kan",
  void: "hiclik",
  holy: "nur",
  arcane: "golge",
  kor: "ates",
  buz: "ayaz",
  buzul: "ayaz",
  mavi: "firtina",
  zumrut: "zehir",
  kritik: "ayaz",
  delici: "golge",
  savunma: "kum",
  can: "kan",
  blok: "kum",
  korpence: "ates",
  ejderkiran: "zehir",
  hilal: "nur",
  mahzen: "tas",
  gece: "golge",
  yolcu: "kum",
  sampiyon: "kan",
  ejder: "azdaha",
  vip: "altin",
  kizil: "azdaha",
  tilki: "ates",
  kedi: "kum",
  tavsan: "nur",
  civciv: "altin",
  baykus: "bakir",
  bozkir: "kum",
  old: "bakir",
  guardian: "kan",
  bone: "gumus",
  sand: "kum",
  crypt: "zehir",
  ice: "ayaz",
  shadow: "golge",
  black: "golge",
  gold: "altin",
  1: "bakir",
  2: "gumus",
  3: "altin",
};

/** The first word of an id that names a colour. */
function hueOf(id: string): ItemPaint | undefined {
  for (const word of id.split("_")) {
    const hue = HUES[HUE_OF[word] ?? word];
    if (hue) return hue;
  }
  return undefined;
}

/** Glyphs by the beginning of an item's id; the colour comes from the rest of it. */
const FAMILIES: Readonly<Record<string, string>> = {
  rs_atak: "fire-gem",
  rs_kritik: "cut-diamond",
  rs_delici: "floating-crystal",
  rs_savunma: "emerald",
  rs_can: "mineral-heart",
  rs_blok: "rupee",
  chest: "locked-chest",
  egg_ejder: "dinosaur-egg",
  egg: "big-egg",
  pet_weapon: "claws",
  pet_armor: "fur-shirt",
  pet_helmet: "viking-helmet",
  costume: "clothes",
  look: "sparkling-sabre",
  mount: "horse-head",
  ring: "magic-swirl",
  wglow: "sword-array",
  aglow: "aura",
  sfx_w: "spinning-sword",
  sfx_a: "thrown-daggers",
  sfx_m: "bolt-spell-cast",
  title: "achievement",
  frame: "laurels",
};

const { blade, armour, steel, leather, cloth, jewel, life, mana, paper, stone, magic, leaf, ember } = PAINTS;

const SINGLE: Readonly<Record<string, readonly [glyph: string, paint: ItemPaint]>> = {
  hp_s: ["vial", life],
  hp_m: ["round-potion", life],
  hp_l: ["health-potion", life],
  hp_x: ["heart-bottle", life],
  mp_s: ["vial", mana],
  mp_m: ["round-potion", mana],
  mp_l: ["potion-ball", mana],
  mp_x: ["spiral-bottle", mana],
  tonic_wolf: ["standing-potion", ember],
  tonic_oak: ["square-bottle", leather],
  tonic_wind: ["fizzing-flask", stone],
  tonic_eagle: ["potion-of-madness", jewel],

  wolf_pelt: ["animal-hide", leather],
  wolf_fang: ["fangs", paper],
  scored_fang: ["fangs", stone],
  bear_claw: ["claw", leather],
  bandit_scarf: ["belt", cloth],
  old_bone: ["broken-bone", paper],
  cursed_bone: ["skull-crossed-bones", magic],
  ghost_essence: ["ghost", stone],
  scorpion_venom: ["scorpion-tail", leaf],
  spider_silk: ["spider-web", paper],
  desert_sand: ["hourglass", jewel],
  frost_core: ["snowflake-1", HUES.ayaz!],
  yeti_fur: ["fur-shirt", steel],
  ember_core: ["fire-gem", ember],
  lizard_scale: ["fish-scales", leaf],
  shadow_dust: ["smoke-bomb", HUES.golge!],
  void_shard: ["crystal-cluster", magic],
  dragon_scale: ["metal-scales", HUES.azdaha!],
  dragon_tear: ["crystalize", HUES.firtina!],
  iron_ore: ["ore", leather],
  silver_ore: ["ore", steel],
  gold_ore: ["gold-nuggets", jewel],
  pickaxe: ["war-pick", blade],
  healing_herb: ["herbs-bundle", leaf],

  u_iron: ["metal-bar", leather],
  u_steel: ["metal-bar", steel],
  u_star: ["falling-star", jewel],
  blessing: ["prayer-beads", leaf],
  protection: ["third-eye", mana],
  enchant_add: ["wax-seal", cloth],
  enchant_change: ["scroll-quill", paper],
  transfer: ["linked-rings", stone],
  socket_open: ["chisel", steel],
  socket_remove: ["pincers", leather],
  mastery_stone: ["rune-stone", stone],

  book_warrior: ["book-cover", cloth],
  book_assassin: ["evil-book", HUES.golge!],
  book_mage: ["spell-book", mana],
  focus_sheet: ["papers", paper],
  xp_scroll: ["scroll-unfurled", paper],
  town_scroll: ["tied-scroll", armour],
  memory_scroll: ["tied-scroll", stone],
  season_pass: ["passport", jewel],
  s_announce: ["trumpet-flag", cloth],
  s_wheel_ticket: ["ticket", paper],
  recipe_dragon: ["treasure-map", ember],
  recipe_frost: ["treasure-map", HUES.ayaz!],
  lost_letter: ["love-letter", paper],
  ancient_tablet: ["broken-tablet", stone],

  stone_box: ["locked-box", stone],
  golden_apple: ["shiny-apple", jewel],
  ghost_lantern: ["old-lantern", stone],
  pet_food: ["meat", leather],
  pet_food_big: ["honeypot", jewel],

  _vip: ["crown", jewel],
  _pass: ["passport", ember],
  _gold: ["two-coins", jewel],
};

export function itemLook(id: string): ItemLook {
  const own = SINGLE[id];
  if (own) return { glyph: own[0], paint: own[1] };
  const family = Object.keys(FAMILIES).find((start) => id.startsWith(`${start}_`));
  if (piece(id) || !family) return piece(id) ?? { glyph: "knapsack", paint: leather };
  const [, kind, grade] = /^rs_(\w+)_(\d)$/.exec(id) ?? [];
  const paint = hueOf(kind ?? id.slice(family.length + 1)) ?? armour;
  return { glyph: FAMILIES[family]!, paint, ...(grade ? { size: 0.52 + 0.12 * Number(grade) } : {}) };
}
