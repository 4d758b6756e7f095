/** The class and the text are set when given, the element is appended when there is a parent. */
export function appendEl<K extends keyof HTMLElementTagNameMap>(
  tag: K,
  className?: string | null,
  parent?: Node | null,
  text?: string | null,
): HTMLElementTagNameMap[K] {
  const element = document.createElement(tag);
  if (className) element.className = className;
  if (text) element.textContent = text;
  parent?.appendChild(element);
  return element;
}

/** For nested forms: an element with its properties and its children. */
export function makeElement<K extends keyof HTMLElementTagNameMap>(
  tag: K,
  properties: Partial<HTMLElementTagNameMap[K]>,
  ...children: (Node | string)[]
): HTMLElementTagNameMap[K] {
  const element = Object.assign(document.createElement(tag), properties);
  element.append(...children);
  return element;
}

/** For what is written again and again: the page has work only where something has changed. */
export function setText(element: Element, text: string): void {
  if (element.textContent !== text) element.textContent = text;
}
