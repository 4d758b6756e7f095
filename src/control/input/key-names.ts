/** Labels of the keys on a Turkish Q keyboard. A key's `code` names its position, not the letter on it. */
const KEY_NAMES = new Map(
  Object.entries({
    Space: "Boşluk",
    Enter: "Enter",
    NumpadEnter: "Num Enter",
    Escape: "Esc",
    Tab: "Tab",
    Backspace: "Geri Sil",
    ArrowUp: "↑",
    ArrowDown: "↓",
    ArrowLeft: "←",
    ArrowRight: "→",
    ShiftLeft: "Shift",
    ShiftRight: "Sağ Shift",
    ControlLeft: "Ctrl",
    ControlRight: "Sağ Ctrl",
    AltLeft: "Alt",
    AltRight: "Alt Gr",
    CapsLock: "Caps",
    Backquote: '"',
    Minus: "*",
    Equal: "-",
    BracketLeft: "Ğ",
    BracketRight: "Ü",
    Semicolon: "Ş",
    Quote: "İ",
    Backslash: ",",
    Comma: "Ö",
    Period: "Ç",
    Slash: ".",
    IntlBackslash: "<",
  }),
);

export function keyCodeName(code: string | null): string {
  if (!code) return "—";
  return KEY_NAMES.get(code) ?? code.replace(/^(Key|Digit)/, "").replace(/^Numpad/, "Num ");
}
