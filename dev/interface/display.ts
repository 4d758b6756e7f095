/** The heads-up display as it stands on the screen all the time, filled with one evening of play. */
import type { ArcRotateCamera } from "@babylonjs/core/Cameras/arcRotateCamera";
import { CooldownTracker } from "#control/combat/cooldown-tracker";
import { skillSlots } from "#control/combat/skill-slots";
import { InputState } from "#control/input/input-state";
import { TouchControls } from "#control/input/touch-controls";
import { SettingsStore } from "#platform/settings/settings-store";
import { ChatPanel } from "#ui/chat/chat-panel";
import { makeChatLinkRenderer } from "#ui/chat/link-elements";
import { GameHud } from "#ui/hud/game-hud";
import { setPortraitItems } from "#ui/hud/portraits";
import { itemGlyph } from "#ui/items/item-icon";
import { SkillBar } from "#ui/skill-bar/skill-bar";
import { MailButton } from "#windows/mail/mail-button";
import type { WorldMap } from "#windows/maps/world-map";
import { HudButtonBar } from "#windows/menu/hud-buttons";
import { OptionsWindow } from "#windows/menu/options-window";
import { showMap } from "./sample-map";
import type { Stage } from "./stage";

export interface Display {
  hud: GameHud;
  skillBar: SkillBar;
  skills: CooldownTracker;
  chat: ChatPanel;
  settings: SettingsStore;
  options: OptionsWindow;
  world: WorldMap;
  /** What the skills can be paid with. */
  mana: number;
}

/** Builds the display. Its root hosts the windows that are shown afterwards. */
export function buildDisplay(stage: Stage): Display {
  const { map, self, tooltip, log } = stage;
  setPortraitItems(map.items);
  stage.hud.remove();
  const hud = new GameHud(document.querySelector<HTMLElement>("#ui")!);
  stage.hud = hud.root;
  hud.setSelf(self);
  hud.setVitals(6_148, self.stats.maxHp, 310, self.stats.maxMp);

  const world = showMap(stage);

  const settings = new SettingsStore("", "?q=high", null, false, false);
  const options = new OptionsWindow(hud.root, settings, (text, kind) => hud.notice(text, kind));
  const skills = new CooldownTracker();
  const skillBar = new SkillBar(hud.root, skillSlots(map.skills, "warrior"), skills, (slot) => {
    log("skill", slot);
    skillBar.flash(slot);
    const skill = skillBar.slots[slot];
    if (skill) skills.start(skill.id, performance.now(), skill.cooldownMs);
  });
  fillSkillBar(skillBar, stage);
  const chat = new ChatPanel(hud.root, (text, links) => {
    log("say", text, links);
    chat.addPlayer(self.name, text, "tr", 0, "");
    return true;
  });
  chat.linkRenderer = makeChatLinkRenderer(map, tooltip, () => self);
  chat.onName = (name, kind) => log("name", name, kind);
  talk(chat, stage);

  const buttons = new HudButtonBar(hud.root, (id) => log("button", id));
  buttons.setBadge("calendar", 1);
  buttons.setBadge("friends", 12);
  buttons.setActive("inventory", true);
  buttons.setLocked("mount", "Süvari Yolu görevini tamamla");
  new MailButton(hud.root, () => log("mail")).setUnread(1);
  hud.root.append(tooltipLayer());

  if (document.body.classList.contains("touch-ui")) addTouchControls(stage);
  const display: Display = { hud, skillBar, skills, chat, settings, options, world, mana: 310 };
  const frame = (now: number) => {
    skillBar.update(now, display.mana, false);
    requestAnimationFrame(frame);
  };
  requestAnimationFrame(frame);
  return display;
}

export function showAnswers(hud: GameHud): void {
  hud.notice("Yürünüyor: Demirci");
  hud.notice("Satın alındı", "ok");
  hud.notice("Yeterli altının yok", "error");
}

/** Moves the tooltip, which was created before the display, into the display's own layer. */
function tooltipLayer(): DocumentFragment {
  const layer = document.createDocumentFragment();
  layer.append(...document.querySelectorAll(".tooltip"));
  return layer;
}

function fillSkillBar(skillBar: SkillBar, { map, self }: Stage): void {
  skillBar.setSelf(self);
  skillBar.quickCooldowns = new CooldownTracker();
  const view = (itemId: string) => ({
    itemId,
    count: self.inventory.reduce((sum, item) => sum + (item?.itemId === itemId ? item.qty : 0), 0),
    glyph: itemGlyph(map, itemId),
    name: map.items[itemId]?.name ?? itemId,
  });
  skillBar.setQuick("hp", { ...view("hp_x"), bound: true });
  skillBar.setQuick("mp", { ...view("mp_l"), bound: false });
  skillBar.setExtra(0, { ...view("xp_scroll"), cooldown: null });
  skillBar.setExtra(1, { ...view("pet_food"), cooldown: null });
  skillBar.setAutoPotion({ hpPct: 40, mpPct: 0 }, 90);
  skillBar.onAutoPotion = (thresholds) => skillBar.setAutoPotion(thresholds, 90);
}

function talk(chat: ChatPanel, { self, map }: Stage): void {
  const sword = self.inventory.find((item) => item?.itemId === "sword_l90");
  chat.addSystem("Sandıktan çıktı: Yakut Yüzük, 850 altın");
  chat.addPlayer("Tuğrulhanzadeler", "ovada metin taşı var, gelen olur mu?", "tr", 3, "");
  chat.addParty("Gülbaharhanımkız", "can basıyorum, önden git");
  chat.addWhisper("in", "Şirinhanımefendi", "kılıcı satar mısın?");
  chat.addGuild("İlbey", "savaş 22:00'de", "de");
  if (sword) {
    const label = `[${map.items[sword.itemId]?.name} +${sword.plus}]`;
    chat.addPlayer(self.name, `bakın ne çıktı ${label}`, "tr", 0, "gold", [sword]);
  }
  chat.addAnnounce("Şirinhanımefendi, Ejder Pençesi eşyasını +9 yaptı!", "upgrade");
  chat.setTab("general", false);
  chat.addWhisper("in", "Şirinhanımefendi", "orada mısın?");
}

function addTouchControls({ hud, log }: Stage): void {
  const canvas = document.querySelector<HTMLCanvasElement>("#game")!;
  const controls = new TouchControls({
    host: hud,
    canvas,
    camera: { alpha: 0, beta: 1, radius: 10 } as ArcRotateCamera,
    input: new InputState(window, canvas),
    onTap: (x, y) => log("tap", x, y),
    chatButtons: [],
    canInteract: () => true,
    mounted: () => false,
    cls: () => "warrior",
    camFeel: () => ({ sens: 1, invertY: false }),
  });
  controls.setEnabled(true);
}
