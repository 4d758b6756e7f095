import { appendEl, writeEachSecond } from "#platform/page/elements";
import type { Send } from "#platform/server/room-link";
import { formatCount, goldAmountText } from "#shared/number-texts";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { GuildWarInfo, GuildWarRules, GuildWarState } from "#shared/protocol/social/guild-war";
import { warRecordText } from "#shared/social/guild-rules";
import { formatMinSec } from "#shared/time-texts";
import { confirmDialog } from "#ui/frame/dialogs";
import { ignoreClicksWhenMoved } from "#ui/frame/on-press";
import { makeGoldField, typedGold } from "#ui/frame/text-field";
import { addButton, addSection, nameField } from "#windows/guild/guild-rows";

const WAR_VERDICT_LABELS = { win: "Zafer", lose: "Yenilgi", draw: "Berabere", cancel: "İptal" };

/** Wars of the own guild: the one that runs, declarations, the past. */
export class GuildWarPage {
  info: GuildWarInfo | null = null;

  private readonly el = appendEl("div", "gd-stack");
  private readonly enemy = nameField("Rakip loncanın adı");
  private readonly wager = makeGoldField("Bahis (altın, 0 = yok)");
  /** Server clock minus the page's. */
  private clockOffset = 0;

  constructor(
    private readonly host: HTMLElement,
    /** True on the battlefield, where the player needs no button to join. */
    private readonly isThere: boolean,
    private readonly send: Send,
  ) {}

  get active(): boolean {
    return this.info?.war ? this.info.war.phase !== "ended" : false;
  }

  /** Somebody has declared war. */
  get waiting(): boolean {
    return (this.info?.incoming.length ?? 0) > 0;
  }

  set(info: GuildWarInfo): void {
    this.info = info;
    this.clockOffset = info.now - Date.now();
  }

  draw(page: HTMLElement): void {
    const { info, el } = this;
    page.append(el);
    el.replaceChildren();
    if (!info?.inGuild) {
      appendEl("div", "gd-note", el, "Yükleniyor…");
      return;
    }
    const { war, incoming, outgoing } = info;
    const asked = incoming.map(({ fromGuildId, wager }) => [fromGuildId, wager]); // another wager is another question
    ignoreClicksWhenMoved(el, [war?.joinable, outgoing?.toName, ...asked].join());
    appendEl("div", "gw-record", el, warRecordText(info.record));
    if (war) this.drawWar(el, war, info.rules);
    for (const declaration of incoming) this.drawIncoming(el, declaration, info.canDeclare);
    if (outgoing) this.drawOutgoing(el, outgoing, info.canDeclare);
    if (!war && !outgoing) this.drawDeclareForm(el, info);
    if (info.history.length > 0) drawHistory(el, info.history);
  }

  /** A line that counts down by the server's clock. */
  private addClock(parent: HTMLElement, cls: string | null, write: (now: number) => string): void {
    writeEachSecond(appendEl("div", cls, parent), () => write(Date.now() + this.clockOffset));
  }

  private drawWar(page: HTMLElement, war: GuildWarState, { killTarget }: GuildWarRules): void {
    const section = addSection(page, `${war.enemy} loncasıyla savaş`, `gw-live ${war.phase}`);
    appendEl("div", "gw-score", section, `${war.score[0]} – ${war.score[1]}`);
    const facts = war.wager > 0 ? [`Bahis: ${goldAmountText(war.wager)}`] : [];
    facts.push(`İlk ${killTarget} leş kazanır`);
    this.addClock(section, "gd-note", (now) => [phaseText(war, now), ...facts].join(" · "));
    if (this.isThere) return;
    if (war.joinable) {
      addButton(section, "Savaşa Katıl", () => this.send("guildWarJoin", EMPTY_PAYLOAD), "ok gw-join");
    } else if (war.phase !== "ended") {
      appendEl("div", "gd-note", section, "Savaş alanı hazırlanıyor…");
    }
  }

  private drawIncoming(
    page: HTMLElement,
    { fromGuildId, fromName, wager, expiresAt }: GuildWarInfo["incoming"][number],
    canAnswer: boolean,
  ): void {
    const section = addSection(page, "Savaş ilanı", "gw-incoming");
    const bet = wager > 0 ? ` · Bahis: ${goldAmountText(wager)} (iki kasadan da alınır)` : "";
    const text = `${fromName} loncası loncana savaş ilan etti${bet}. Kalan: `;
    this.addClock(section, null, (now) => text + formatMinSec(expiresAt - now));
    if (!canAnswer) {
      appendEl("div", "gd-note", section, "Lider ya da yardımcılar cevap verir.");
      return;
    }
    const row = appendEl("div", "gd-row", section);
    addButton(row, "Kabul Et", () => this.send("guildWarRespond", { fromGuildId, accept: true }), "ok");
    addButton(row, "Reddet", () => this.send("guildWarRespond", { fromGuildId, accept: false }));
  }

  private drawOutgoing(
    page: HTMLElement,
    { toName, wager, expiresAt }: NonNullable<GuildWarInfo["outgoing"]>,
    canWithdraw: boolean,
  ): void {
    const section = addSection(page, "");
    const bet = wager > 0 ? ` (bahis ${goldAmountText(wager)})` : "";
    const text = `${toName} loncasına savaş ilan ettin${bet}; cevap bekleniyor`;
    this.addClock(section, null, (now) => `${text} (${formatMinSec(expiresAt - now)}).`);
    if (canWithdraw) addButton(section, "Geri Çek", () => this.send("guildWarCancel", EMPTY_PAYLOAD));
  }

  private drawDeclareForm(page: HTMLElement, { cooldownUntil, canDeclare, rules }: GuildWarInfo): void {
    const section = addSection(page, "Savaş İlan Et", "gw-declare");
    this.addClock(section, "gd-warn", (now) => cooldownText(cooldownUntil - now));
    if (canDeclare) {
      const row = appendEl("div", "gd-row", section);
      row.append(this.enemy, this.wager);
      addButton(row, "İlan Et", () => void this.declare(), "danger");
    } else {
      appendEl("div", "gd-note", section, "Savaşı lider ya da yardımcılar ilan eder.");
    }
    appendEl("div", "gd-note", section, rulesText(rules));
  }

  private async declare(): Promise<void> {
    const name = this.enemy.value.trim();
    if (!name) return;
    const wager = typedGold(this.wager);
    const line =
      wager > 0 ? `Bahis: ${goldAmountText(wager)} (kabul edilirse iki lonca kasasından da alınır).` : "Bahis yok.";
    const question = `${name} loncasına savaş ilan edilsin mi?`;
    if (await confirmDialog(this.host, question, [line], "Savaş İlan Et"))
      this.send("guildWarDeclare", { name, wager });
  }
}

function phaseText({ phase, fightAt, endsAt }: GuildWarState, now: number): string {
  if (phase === "prepare") return `Hazırlık: ${formatMinSec(fightAt - now)} sonra başlıyor`;
  return phase === "fight" ? `Sürüyor · ${formatMinSec(endsAt - now)} kaldı` : "Bitti";
}

function cooldownText(leftMs: number): string {
  return leftMs > 0 ? `Loncan az önce savaştı; ${Math.ceil(leftMs / 60_000)} dakika sonra yeniden savaşabilir.` : "";
}

function rulesText(rules: GuildWarRules): string {
  const { minOnline, killTarget, minutes, feePercent, winXp, loseXp, cooldownMinutes } = rules;
  return (
    `Her iki loncadan en az ${minOnline} üye çevrimiçi olmalı. İlk ${killTarget} leşe ulaşan ya da ${minutes} dakika ` +
    `sonunda önde olan kazanır. Bahis iki lonca kasasından da alınır; kazanan hepsini alır (%${feePercent} kesinti), ` +
    `beraberlikte iade edilir. Kazanan ${formatCount(winXp)}, kaybeden ${formatCount(loseXp)} lonca tecrübesi alır. ` +
    `Savaşta ölmek tecrübe kaybettirmez. Savaşlar arası bekleme: ${cooldownMinutes} dakika.`
  );
}

function drawHistory(page: HTMLElement, history: GuildWarInfo["history"]): void {
  const section = addSection(page, "Son savaşlar");
  for (const { verdict, enemy, score } of history) {
    const row = appendEl("div", `gd-row gw-hist ${verdict}`, section);
    appendEl("span", "gw-hist-v", row, WAR_VERDICT_LABELS[verdict]);
    appendEl("span", "gd-grow", row, enemy);
    row.append(`${score[0]} – ${score[1]}`);
  }
}
