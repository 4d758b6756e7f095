/**
 * Colours of titles from events and achievements. The server sends titles as plain text, and their colours separately.
 */
import type { TitleStyle } from "#shared/protocol/catalogue/map-info";

const DEFAULT_COLOR = "#ff9a4a";
const styles = new Map<string, TitleStyle>();

/** Does nothing if the colour isn't "#rrggbb". */
export function registerTitleColor(title: string, color: string): void {
  if (title && /^#[0-9a-f]{6}$/i.test(color)) styles.set(title, { minLevel: 0, title, color });
}

/** Always returns the same object for the same title. */
export function titleStyle(title: string): TitleStyle {
  let style = styles.get(title);
  if (!style) {
    style = { minLevel: 0, title, color: DEFAULT_COLOR };
    styles.set(title, style);
  }
  return style;
}
