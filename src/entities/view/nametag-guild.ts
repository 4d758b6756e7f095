/** Shows flag, guild and guild medal on a player's name tag. */
import { appendEl } from "#platform/page/elements";
import type { PlayerState } from "#shared/protocol/room-state";
import { flagSprite } from "#shared/social/flags";
import { GUILD_MEDALS } from "#shared/social/guild-rules";

const FLAG_WIDTH = 16;
const MEDAL_CLASSES = ["", "gold", "silver", "bronze"];

interface Shown {
  flag: string;
  guild: string;
  place: number;
}

const shown = new WeakMap<HTMLElement, Shown>();

/** @frame Changes the tag only if flag, guild or medal has changed. */
export function setNametagGuild(tag: HTMLElement, state: PlayerState): void {
  const { flag = "", guild = "", guildBadge: place = 0 } = state;
  const last = shown.get(tag);
  if (last && last.flag === flag && last.guild === guild && last.place === place) return;
  shown.set(tag, { flag, guild, place });

  const name = child(tag, "nametag-name");
  const sprite = flagSprite(flag, FLAG_WIDTH);
  name?.classList.toggle("has-flag", sprite !== null);
  if (sprite) {
    name?.style.setProperty("--flag-size", sprite.size);
    name?.style.setProperty("--flag-pos", sprite.position);
  }

  let line = child(tag, "nametag-guild");
  if (!guild) {
    line?.remove();
    return;
  }
  if (!line) {
    line = appendEl("div", "nametag-guild");
    tag.insertBefore(line, child(tag, "nametag-hp"));
  }
  line.replaceChildren(guildBadge(place) ?? "", `[${guild}]`);
}

/** The medal of a guild on place 1 to 3; null for all others. */
export function guildBadge(place: number): HTMLElement | null {
  const medal = MEDAL_CLASSES[place];
  if (!medal) return null;
  const badge = appendEl("span", `guild-badge ${medal}`, null, String(place));
  badge.title = `${GUILD_MEDALS[place]} lonca (sıralamada ${place}.)`;
  return badge;
}

function child(tag: HTMLElement, className: string): HTMLElement | null {
  for (const element of tag.children) if (element.classList.contains(className)) return element as HTMLElement;
  return null;
}
