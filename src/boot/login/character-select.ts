import { appendEl } from "#platform/page/elements";
import { buttonRow, errorLine, plainButton } from "#platform/page/form-parts";
import { buildScreen } from "#platform/page/screen";
import type { CharacterList, CharacterSummary } from "#shared/protocol/http";
import type { CharId } from "#shared/protocol/words";
import type { ChannelStatus } from "#shared/protocol/world/channels";
import { channelLabel } from "#shared/social/channels";
import { applyPortrait, levelBody } from "#ui/hud/portraits";
import { CHARACTER_CLASSES } from "./character-classes";

export type CharacterChoice = { kind: "play"; id: CharId; channel?: number } | { kind: "create" } | { kind: "logout" };

export function showCharacterSelect(
  host: HTMLElement,
  list: CharacterList,
  errorText: string | null = null,
): Promise<CharacterChoice> {
  const { container, card } = buildScreen("Karakter Seçimi", "Oynamak istediğin karakteri seç");
  card.classList.add("wide");
  return new Promise((resolve) => {
    const choose = (choice: CharacterChoice) => {
      for (const field of card.querySelectorAll<HTMLButtonElement | HTMLSelectElement>("button, select")) {
        field.disabled = true; // further clicks must not change the choice while the server's answer is on its way
      }
      resolve(choice);
    };
    const rows = appendEl("div", "char-list", card);
    for (const character of list.characters) appendCharacter(rows, character, list, choose);
    appendEl("p", "hint char-count", card, countText(list));
    const create = plainButton("btn-new-char", "Yeni Karakter");
    create.disabled = list.characters.length >= list.max;
    create.onclick = () => choose({ kind: "create" });
    const logout = plainButton("btn-logout", "Çıkış Yap");
    logout.onclick = () => choose({ kind: "logout" });
    card.append(errorLine(errorText), buttonRow(create, logout));
    host.replaceChildren(container);
    rows.querySelector<HTMLElement>(".char-play")?.focus();
  });
}

function appendCharacter(
  rows: HTMLElement,
  character: CharacterSummary,
  list: CharacterList,
  choose: (choice: CharacterChoice) => void,
): void {
  const { id, name, cls, level, mapId, mapName } = character;
  const known = CHARACTER_CLASSES.find((row) => row.id === cls);
  const row = appendEl("div", `char-row cls-${cls}`, rows);
  row.dataset.name = name;
  const icon = appendEl("div", "char-icon", row, known?.glyph ?? "?");
  applyPortrait(icon, cls, levelBody(cls, level));
  appendEl("div", "char-name", row, name);
  appendEl("div", "char-meta", row, `${known?.name ?? cls} · Sv. ${level} · ${mapName}`);
  const channels = mapId && Object.hasOwn(list.channels, mapId) ? list.channels[mapId]! : [];
  const select = buildChannelSelect(channels, character.channel);
  if (select) row.append(select);
  appendEl("button", "primary char-play", row, "Oyna").onclick = () =>
    choose({ kind: "play", id, ...(select && { channel: Number(select.value) }) });
}

function countText({ characters, max }: CharacterList): string {
  const free = max - characters.length;
  return `${characters.length} / ${max} karakter · ${free > 0 ? `${free} boş yer` : "yer kalmadı"}`;
}

/** Null if there is only one channel, or none. */
export function buildChannelSelect(channels: readonly ChannelStatus[], current: number): HTMLSelectElement | null {
  const [first] = channels;
  if (!first || channels.length === 1) return null;
  const select = appendEl("select", "char-channel");
  select.title = "Kanal";
  for (const entry of channels) {
    const option = appendEl("option", null, select, channelLabel(entry));
    option.value = String(entry.channel);
    option.dataset.status = entry.status;
    option.disabled = entry.status === "full";
  }
  const open = channels.filter((entry) => entry.status !== "full");
  const start = open.find((entry) => entry.channel === current) ?? open[0] ?? first;
  select.value = String(start.channel);
  return select;
}
