import { appendEl, makeElement } from "#platform/page/elements";
import { buildGameWindow } from "#ui/frame/game-window";
import { makeGoldField } from "#ui/frame/text-field";
import type { Stage } from "../stage";

/** A window of building blocks only, as a new one looks before it has a style sheet of its own. */
export function show({ hud }: Stage): void {
  const window = buildGameWindow("sampler", "Yapı Taşları", "autoRun", () => window.remove());
  window.style.width = "420px";
  const tabs = appendEl("div", "gw-tabs", window);
  appendEl("button", "gw-tab active", tabs, "Üyeler");
  appendEl("button", "gw-tab", tabs, "Kasa");
  appendEl("button", "gw-tab locked", tabs, "Savaş");

  const page = appendEl("div", "gd-page", window);
  appendEl("div", "gd-h", page, "Başvurular");
  const row = appendEl("div", "gd-row", page);
  appendEl("span", "gd-grow", row, "Gülbaharhanımkız · Büyücü · Sv.32");
  appendEl("button", "gd-btn ok", row, "Kabul");
  appendEl("button", "gd-btn", row, "Reddet");
  const gold = appendEl("div", "gd-row", page);
  appendEl("span", "gd-grow", gold, "Depoda: 12.480 altın");
  gold.append(makeGoldField());
  appendEl("button", "gd-btn small", gold, "Yatır");
  const choice = appendEl("div", "gd-row", page);
  const list = appendEl("select", null, choice);
  for (const word of ["En yeni", "Fiyat: artan", "Fiyat: azalan"]) appendEl("option", null, list, word);
  choice.append(makeElement("input", { type: "checkbox", checked: true }));
  choice.append(makeElement("input", { type: "checkbox" }));
  choice.append(makeElement("input", { type: "range", value: "60" }));

  const section = appendEl("div", "gd-section", page);
  appendEl("div", "gd-h", section, "Savaş ilanı");
  appendEl("div", "gd-note", section, "Karakuzgunoğlu12 loncası loncana savaş ilan etti. Kalan: 4:12");
  appendEl("div", "gd-warn", section, "Bahis iki kasadan da alınır.");
  const level = appendEl("div", "gd-xp", page);
  appendEl("div", "gd-xp-fill", level).style.width = "62%";
  appendEl("div", "gd-xp-text", level, "3.100 / 5.000 tecrübe");
  const foot = appendEl("div", "gd-foot", window);
  appendEl("button", null, foot, "Sıradan");
  appendEl("button", "primary", foot, "Başlıca");
  appendEl("button", "danger", foot, "Tehlikeli");
  appendEl("button", null, foot, "Kapalı").disabled = true;
  hud.append(window);
  window.hidden = false;
}
