/** What the keeper of a dungeon's gate tells, and the button that lets the player in. */
import { appendEl, setText } from "#platform/page/elements";
import type { DungeonGateInfo } from "#shared/protocol/world/dungeon";
import { DUNGEON_OVERLEVEL_TEXT } from "#shared/quests/dungeon-texts";
import { GameWindow } from "#ui/frame/game-window";
import { entryButton, feeText, levelBandText, ruleTexts, stageTexts } from "./dungeon-texts";

export class GateWindow extends GameWindow {
  private readonly warning: HTMLElement;
  private readonly button: HTMLButtonElement;

  constructor(
    host: HTMLElement,
    private readonly gate: DungeonGateInfo,
    onEnter: () => void,
  ) {
    super(host, "dungeon-gate", gate.npcName, null);
    const body = appendEl("div", "dz-body", this.root);
    appendEl("div", "dz-title", body, gate.name);
    appendEl("div", "dz-band", body, `${levelBandText(gate)} · tek başına ya da en çok ${gate.maxPlayers} kişi`);
    appendEl("p", "dz-desc", body, gate.description);
    const stages = appendEl("ol", "dz-stages", body);
    for (const text of stageTexts(gate)) appendEl("li", null, stages, text);
    const rules = appendEl("ul", "dz-rules", body);
    for (const text of ruleTexts(gate)) appendEl("li", null, rules, text);
    appendEl("div", "dz-fee", body, feeText(gate.entryFee));
    this.warning = appendEl("div", "dz-warn", body, DUNGEON_OVERLEVEL_TEXT);
    this.button = appendEl("button", "primary dz-enter", body);
    this.button.onclick = onEnter;
  }

  write(level: number, gold: number, party: { size: number; leader: boolean }): void {
    const { text, enabled } = entryButton(this.gate.entryFee, gold, party);
    setText(this.button, text);
    this.button.disabled = !enabled;
    this.warning.hidden = level < this.gate.overLevel;
  }
}
