/** Country flags beside names, and the list to choose one from. */

import { assetUrl } from "#platform/asset-manifest";
import { appendEl } from "#platform/page/elements";
import { countryList, countryName, flagSprite } from "#shared/social/flags";

const FLAG_SHEET_URL = "/assets/flags/flags.png";

/** Hides the element when the code has no flag. */
export function applyFlag(el: HTMLElement, code: string, width = 18): void {
  const sprite = flagSprite(code, width);
  el.hidden = !sprite;
  if (!sprite) return;
  el.classList.add("flag");
  el.title = countryName(code);
  Object.assign(el.style, {
    width: `${width}px`,
    height: `${(width * 3) / 4}px`,
    backgroundImage: `url("${assetUrl(FLAG_SHEET_URL)}")`,
    backgroundSize: sprite.size,
    backgroundPosition: sprite.position,
  });
}

/** Null for "" and unknown codes. */
export function makeFlagElement(code: string, width = 18): HTMLElement | null {
  if (!flagSprite(code, width)) return null;
  const flag = appendEl("span");
  applyFlag(flag, code, width);
  return flag;
}

/** The first choice is "", no flag. */
export function fillFlagSelect(select: HTMLSelectElement): void {
  appendEl("option", null, select, "Bayrak yok").value = "";
  for (const country of countryList()) appendEl("option", null, select, country.name).value = country.code;
}
