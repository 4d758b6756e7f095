/** Titles that events and achievements grant come as plain text; their colours are told apart from them. */
import type { TitleStyle } from "#shared/protocol/catalogue/map-info";

const DEFAULT_COLOR = "#ff9a4a";
const styles = new Map<string, TitleStyle>();

/** Ignored unless the colour is "#rrggbb". */
export function registerTitleColor(title: string, color: string): void {
  if (title && /^#[0-9a-f]{6}$/i.test(color)) styles.set(title, { minLevel: 0, title, color });
}

/** The same record for the same title. */
export function titleStyle(title: string): TitleStyle {
  let style = styles.get(title);
  if (!style) {
    style = { minLevel: 0, title, color: DEFAULT_COLOR };
    styles.set(title, style);
  }
  return style;
}
