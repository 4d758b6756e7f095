/** Creates an element and appends it to `parent`, if given. */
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

/** Creates an element with properties and children. Handy for nested elements such as forms. */
export function makeElement<K extends keyof HTMLElementTagNameMap>(
  tag: K,
  properties: Partial<HTMLElementTagNameMap[K]>,
  ...children: (Node | string)[]
): HTMLElementTagNameMap[K] {
  const element = Object.assign(document.createElement(tag), properties);
  element.append(...children);
  return element;
}

/** Sets the text only if it has changed, which avoids needless layouts for texts that are written again and again. */
export function setText(element: Element, text: string): void {
  if (element.textContent !== text) element.textContent = text;
}

/** Adds the class whose CSS animation begins with it, also if the element already has it. */
export function restartAnimation(element: HTMLElement, className: string): void {
  element.classList.remove(className);
  void element.offsetWidth; // forces a layout: else the browser would see no change
  element.classList.add(className);
}

/** For a text with a countdown: writes it now, and then each second until the element is removed from the page. */
export function writeEachSecond(element: Element, write: () => string): void {
  element.textContent = write();
  const timer = setInterval(() => {
    if (element.isConnected) setText(element, write());
    else clearInterval(timer);
  }, 1000);
}
