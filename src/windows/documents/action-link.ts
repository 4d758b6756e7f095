import { makeElement } from "#platform/page/elements";

/** A link that runs an action instead of leading somewhere. */
export function makeActionLink(text: string, action: () => void): HTMLAnchorElement {
  const link = makeElement("a", { href: "#", className: "onb-link", textContent: text });
  link.onclick = (event) => {
    event.preventDefault();
    action();
  };
  return link;
}
