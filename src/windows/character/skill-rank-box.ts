import { appendEl } from "#platform/page/elements";
import { formatDecimal } from "#shared/number-texts";
import { onPress } from "#ui/frame/on-press";
import type { SkillRankInfo } from "./skill-rank-model";

/** Has the wait as a text, which changes less often than the milliseconds. */
export interface RankBox extends Omit<SkillRankInfo, "waitMs"> {
  /** "" when the skill can be trained at once. */
  wait: string;
}

/** The mastery of a skill and the way to the next rank. */
export function rankBox(
  row: HTMLElement,
  { name, title, percent, asleep, next, wait, boosts, blocker, blockerBoosted }: RankBox,
  busy: boolean,
  train: (boost: boolean) => void,
): void {
  const box = appendEl("div", "skill-rank", row);
  if (name) {
    const mark = asleep ? "asleep" : name.startsWith("M") ? "m" : name.startsWith("G") ? "g" : "p";
    const state = asleep
      ? "uykuda (beceri yeniden son seviyeye gelince etkinleşir)"
      : `beceri +%${formatDecimal(percent)} güçlü`;
    appendEl("div", `skill-rank-name ${mark}`, box, `${title} ${name} · ${state}`);
  }
  if (!next) return;

  const { needs, qty, have, chance, chanceBoosted } = next;
  const step = `Sonraki: ${next.name} (+%${formatDecimal(next.percent)})`;
  const price = `${needs} ×${qty} (sende ${have}) · şans %${formatDecimal(chance)}`;
  appendEl("div", have < qty ? "skill-rank-next lack" : "skill-rank-next", box, `${step} · ${price}`);
  if (wait) appendEl("div", "skill-rank-next", box, `Yeniden çalışma: ${wait} sonra`);

  const buttons = appendEl("div", "skill-rank-buttons", box);
  const offer = (className: string, label: string, refusal: string, tip: string, boost: boolean) => {
    const button = appendEl("button", className, buttons, label);
    button.disabled = busy || refusal !== "";
    button.title = refusal || tip;
    onPress(button, () => train(boost));
  };
  offer("primary btn-skill-train", "Çalış", blocker, `${needs} harcanır; başarısız olsa da harcanır`, false);
  if (boosts === 0) return;
  const boostTip = `Bir Münzevi Tavsiyesi harcar (sende ${boosts}): bekleme sayılmaz, şans artar`;
  const boostLabel = `Tavsiyeyle çalış (şans %${formatDecimal(chanceBoosted)})`;
  offer("btn-skill-train-boost", boostLabel, blockerBoosted, boostTip, true);
}
