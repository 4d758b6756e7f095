import { appendEl } from "#platform/page/elements";
import type { Send } from "#platform/server/room-link";
import type { ProfileView } from "#shared/protocol/social/profile";
import { countryName } from "#shared/social/flags";
import { fillFlagSelect } from "#ui/chat/flag-elements";
import { confirmDialog } from "#ui/frame/dialogs";
import type { GameWindow } from "#ui/frame/game-window";
import { appendCheck, appendOptionRow } from "#windows/menu/setting-rows";

const DAY = 86_400_000;
const FREE_NOTE = "Bayrak 30 günde bir değiştirilebilir; isminin yanında, sohbette ve sıralamada görünür.";
const HIDE_TIP = "Sıralamada yerin kalır; SG'n ve ekipmanın başkalarına gizli görünür";

/** Rows of the options that choose what others see of the character. */
export class ProfileRows {
  private readonly flag = appendEl("select", "flag-select");
  private readonly note: HTMLElement;
  private readonly hidden: HTMLInputElement;
  private profile: ProfileView | null = null;

  constructor(host: HTMLElement, options: GameWindow, send: Send) {
    const block = appendEl("div", "opt-profile", options.el);
    appendOptionRow(block, "Profil (bu karakter)");
    appendOptionRow(block, "Bayrak").append(this.flag);
    options.buildLater(() => {
      fillFlagSelect(this.flag);
      this.flag.value = this.profile?.flag ?? "";
    });
    this.note = appendEl("div", "opt-hint opt-note opt-flag-note", block, FREE_NOTE);
    this.hidden = appendCheck(block, "Savaş Gücümü gizle", HIDE_TIP, (sgHidden) => send("profileSet", { sgHidden }));
    this.hidden.classList.add("opt-sg-hidden");
    this.flag.onchange = async () => {
      const { flag, profile } = this;
      const { value } = flag;
      if (!profile || value === profile.flag) return;
      const question = value ? `Bayrağın ${countryName(value)} olsun mu?` : "Bayrağın kaldırılsın mı?";
      if (await confirmDialog(host, question, ["Sonra 30 gün değiştirilemez."])) send("profileSet", { flag: value });
      else flag.value = this.profile?.flag ?? "";
    };
  }

  set(profile: ProfileView): void {
    const { flag, sgHidden, flagChangeAt, now } = profile;
    this.profile = profile;
    this.flag.value = flag;
    this.hidden.checked = sgHidden;
    const left = flagChangeAt - now;
    this.flag.disabled = left > 0;
    this.note.textContent = left > 0 ? waitNote(Math.ceil(left / DAY), flag) : FREE_NOTE;
  }
}

function waitNote(days: number, flag: string): string {
  return `Bayrak ${days} gün sonra yeniden değiştirilebilir${flag ? ` (şu an: ${countryName(flag)})` : ""}.`;
}
