import { appendEl } from "#platform/page/elements";

/** Asks once, after the player has entered the game. */
export function showDownloadOffer(host: HTMLElement, text: string, detail: string, warning: string): Promise<boolean> {
  const back = appendEl("div", "dialog-back dl-offer", host);
  const box = appendEl("div", "dialog", back);
  appendEl("div", "dialog-text", box, text);
  appendEl("div", "dialog-detail", box, detail);
  if (warning) appendEl("div", "dialog-detail danger", box, warning);
  const row = appendEl("div", "row", box);
  back.onmousedown = (event) => event.stopPropagation();
  return new Promise((resolve) => {
    const answer = (wanted: boolean) => {
      back.remove();
      resolve(wanted);
    };
    appendEl("button", null, row, "Sonra").onclick = () => answer(false);
    appendEl("button", "primary", row, "İndir").onclick = () => answer(true);
  });
}
