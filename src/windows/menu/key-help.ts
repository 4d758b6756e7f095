/** The help page of the game menu: every key and gesture, with the keys as they are bound now. */
import { skillSlots } from "#control/combat/skill-slots";
import type { ActionId, KeyBindings } from "#control/input/key-bindings";
import { keyCodeName } from "#control/input/key-names";
import { CLASS_NAMES } from "#shared/character/classes";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { ClassId } from "#shared/protocol/words";
import { WINDOW_IDS, WINDOWS, type WindowId } from "#windows/window-list";

type KeyColumn = string | ((keys: KeyBindings) => string);

const keyOf =
  (action: ActionId): KeyColumn =>
  (keys) =>
    keys.label(action);

const MOVE_ACTIONS: readonly ActionId[] = ["moveForward", "moveLeft", "moveBack", "moveRight"];
const DEFAULT_MOVE_KEYS = "KeyW KeyA KeyS KeyD ArrowUp ArrowLeft ArrowDown ArrowRight";
const SKILLS: readonly ActionId[] = ["skill1", "skill2", "skill3", "skill4"];
const QUICK_SLOTS: readonly ActionId[] = ["quick1", "quick2", "quick3", "quick4"];

function moveKeys(keys: KeyBindings): string {
  const slots = MOVE_ACTIONS.map((action) => keys.bindings[action]);
  const first = slots.map(([code]) => code);
  const second = slots.map(([, code]) => code);
  if ([...first, ...second].join(" ") === DEFAULT_MOVE_KEYS) return "W A S D / ok tuşları";
  const names = first.map(keyCodeName).join(" ");
  return second.some(Boolean) ? `${names} / ${second.map(keyCodeName).join(" ")}` : names;
}

function attackKeys(keys: KeyBindings): string {
  const names = keys.bindings.attack.filter(Boolean).map(keyCodeName);
  return `${names.join(" / ") || "—"} / sol tık (basılı)`;
}

function skillKeys(keys: KeyBindings): string {
  const names = SKILLS.map((action) => keys.label(action)).join(" ");
  return names === "1 2 3 4" ? "1 – 4" : names;
}

type Skills = MapInfo["skills"];

type HelpRow = readonly [KeyColumn, string | ((skills: Skills) => string)];

const windowRow = (id: WindowId): HelpRow => [keyOf(id), WINDOWS[id].help];

function skillHelp(skills: Skills): string {
  const fourth = (Object.keys(CLASS_NAMES) as ClassId[]).flatMap((cls) => {
    const skill = skillSlots(skills, cls)[3];
    return skill ? `${CLASS_NAMES[cls]}: ${skill.name}` : [];
  });
  const names = fourth.length > 0 ? ` (${fourth.join(", ")})` : "";
  return `Sınıfının dört becerisi; dördüncüsü${names} 30. seviyede açılır`;
}

/** Windows with a fixed place in the help; the others follow as they are listed. */
const BEFORE_CHANNELS: readonly WindowId[] = ["inventory", "character", "skills", "quests", "map"];
const AFTER_CHANNELS: readonly WindowId[] = ["friends", "shop"];
const OTHER_WINDOWS = WINDOW_IDS.filter((id) => !BEFORE_CHANNELS.includes(id) && !AFTER_CHANNELS.includes(id));

const KEY_HELP_ROWS: readonly HelpRow[] = [
  [moveKeys, "Yürü"],
  [attackKeys, "Saldır; basılı tuttukça vurmaya devam edersin"],
  ["Canavara çift tık", "Canavara yürü ve saldır"],
  ["Yere kısa sol tık", "Tıkladığın yere yürü (Ayarlar → Arayüz → Yere tıklayınca yürü)"],
  [keyOf("autoRun"), "Baktığın yöne kendiliğinden koş; bir yön tuşu ya da Esc durdurur"],
  [skillKeys, skillHelp],
  [(keys) => `${keys.label("potionHp")} / ${keys.label("potionMp")}`, "Can / mana iksiri"],
  [
    (keys) => QUICK_SLOTS.map((action) => keys.label(action)).join(" "),
    "Hızlı yuvalar: kullanılabilir eşyaları envanterden buraya sürükle",
  ],
  [keyOf("interact"), "Ganimeti al (basılı tutunca yakındakileri sırayla toplar), kasabalılarla konuş"],
  ["Sandığa tık (envanterde)", "Sandığı aç; önce sorulur. Üzerine gelince içinden çıkabilecekleri görürsün"],
  ["Pazarcı", "Oyuncu pazarı: ilan ücreti ve süresi vardır, satılanın vergisi düşülür, kazancın Pazar Kutuna gelir"],
  [
    keyOf("mount"),
    "Ata bin ya da in. At “Süvari Yolu” göreviyle gelir, çağırması kısa sürer, hızlı koşar; at üstünde beceri kullanılmaz",
  ],
  ...BEFORE_CHANNELS.map(windowRow),
  ["Kanal (CH1)", "Haritanın başka bir kopyasına geç; sohbet, grup ve pazar kanallar arasında ortaktır"],
  ...AFTER_CHANNELS.map(windowRow),
  ...OTHER_WINDOWS.map(windowRow),
  [keyOf("chat"), "Sohbet"],
  ["/f Ad mesaj", "Fısılda; /r son fısıldayana yanıt verir"],
  ["/davet Ad", "Gruba çağır (en çok 8 kişi)"],
  ["/g mesaj", "Grup sohbeti (/p de olur); /ayril gruptan çıkarır"],
  ["/l mesaj", "Lonca sohbeti"],
  ["/lonca davet Ad", "Loncaya çağır"],
  ["/ticaret Ad", "6 m içindeki oyuncuya ticaret isteği gönder; arenada olmaz"],
  ["Ticaret penceresi", "Eşyalarını sürükle, altını yaz; iki taraf da onaylayınca takas olur"],
  ["Meydan Oku", "15 m içindeki oyuncuyu düelloya çağır"],
  ["/duello Ad", "Düello isteği: halkanın dışına çıkan ya da canı biten kaybeder, kimse ölmez"],
  ["/teslim", "Düelloda pes et (rakip kazanır)"],
  ["Canavara tıkla", "Hedef seç"],
  [keyOf("targetNext"), "Sonraki hedef (yakındaki canavarlar arasında)"],
  [keyOf("autoHunt"), "Oto Av aç / kapat"],
  ["Oyuncuya tıkla", "İncele, arkadaş ekle, gruba çağır, ticaret ya da düello iste"],
  ["Grup çerçevesine tıkla", "Fısılda, kanalına geç; grup lideriysen oyuncuyu gruptan at ya da liderliği devret"],
  ["Sağ tık + sürükle", "Kamerayı çevir"],
  ["Fare tekerleği", "Yakınlaş / uzaklaş"],
  ["Esc", "Açık pencereyi kapat / oyun menüsü"],
];

/** `skills`: of all classes. */
export function keyHelpRows(keys: KeyBindings, skills: Skills): { key: string; text: string }[] {
  return KEY_HELP_ROWS.map(([key, text]) => ({
    key: typeof key === "string" ? key : key(keys),
    text: typeof text === "string" ? text : text(skills),
  }));
}
