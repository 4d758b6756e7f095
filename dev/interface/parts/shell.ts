import { keyBindings } from "#control/input/key-bindings";
import { askAnnouncement } from "#ui/hud/announce-dialog";
import { GameMenu } from "#windows/menu/game-menu";
import { InterfaceOptionsPage } from "#windows/menu/interface-page";
import { KeyBindingsPage } from "#windows/menu/key-bindings-page";
import { buildDisplay, type Display } from "../display";
import type { Stage } from "../stage";

const WAYS: Record<string, (display: Display, stage: Stage) => void> = {
  menu: (display, stage) => showMenu(display, stage),
  help: (display, stage) => {
    showMenu(display, stage);
    document.querySelector<HTMLElement>('[data-act="keys"]')?.click();
  },
  options: (display, stage) => showOptions(display, stage, "general"),
  keys: (display, stage) => showOptions(display, stage, "keys"),
  feel: (display, stage) => showOptions(display, stage, "feel"),
  potions: () => document.querySelector<HTMLElement>(".quick-auto")?.click(),
  announce: ({ hud }, { log }) => void askAnnouncement(hud.root, 80).then((text) => log("announce", text)),
};

export const ways = Object.keys(WAYS);

export function show(stage: Stage, way: string): void {
  WAYS[way]?.(buildDisplay(stage), stage);
}

function showMenu({ hud, options }: Display, { map, log }: Stage): void {
  const menu = new GameMenu(hud.root, {
    skills: map.skills,
    options: () => options.open(),
    channels: () => log("channels"),
    leaveDungeon: () => log("leave the dungeon"),
    leave: (to) => log("leave", to),
  });
  menu.open();
  menu.showAdminLink();
  menu.setMessage("Savaştayken çıkamazsın. 4 sn sonra tekrar dene.");
}

function showOptions({ options, settings }: Display, { log }: Stage, page: string): void {
  new KeyBindingsPage(options, {
    keys: keyBindings(),
    touchPref: () => "auto",
    setTouchPref: (mode) => log("touch", mode),
  });
  new InterfaceOptionsPage(options, settings).onReset = () => log("reset");
  options.open();
  document.querySelector<HTMLElement>(`.gw-tab[data-page="${page}"]`)?.click();
}
