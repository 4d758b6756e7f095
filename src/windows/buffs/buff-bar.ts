/** What acts on the own character, and for how long: buffs first, then what ails it. */
import type { StatusEffectId } from "#shared/character/statuses";
import type { SkillDef } from "#shared/protocol/catalogue/skills";
import { hudPart } from "#ui/hud/lanes";
import { BuffIcon } from "./buff-icon";
import { type ActiveBuff, BuffTimers } from "./buff-timers";
import { DebuffTimers } from "./debuff-timers";

interface Shown extends ActiveBuff {
  stacks?: number;
}

export class BuffBar {
  /** Tip of an item's buff. */
  itemTitle: (itemId: string) => string | null = () => null;

  private readonly el: HTMLElement;
  private readonly buffs = new BuffTimers();
  private readonly debuffs = new DebuffTimers();
  private readonly levels = new Map<string, number>();
  private readonly running: Readonly<Shown>[] = [];
  private icons: BuffIcon[] = [];
  private status = "";
  private kinds: ReadonlySet<string> = new Set();

  constructor(
    host: HTMLElement,
    private readonly skills: Readonly<Record<string, SkillDef>>,
  ) {
    this.el = hudPart("buff-bar", host);
    this.el.hidden = true;
  }

  /** Ids of the icons, in their order. */
  get shown(): string[] {
    return this.icons.map(({ id }) => id);
  }

  /** Called for the own character only. `id`: a skill, "item:" with an item id, or "xp_scroll". */
  onBuff(id: string, ms: number, level: number, now: number): void {
    this.levels.set(id, level);
    this.buffs.onBuff(id, ms, now);
  }

  /** Called for the own character only. */
  onDebuff(kind: StatusEffectId, ms: number, now: number, stacks = 1): void {
    this.debuffs.start(kind, ms, now, stacks);
  }

  /** @frame `buffs` and `status` as in the player's state. */
  update(
    now: number,
    buffs: string,
    { dead, stunned, status = "" }: Readonly<{ dead: boolean; stunned: boolean; status?: string }>,
  ): void {
    this.buffs.sync(buffs, now);
    if (dead) this.debuffs.clear();
    if (status !== this.status) {
      this.status = status;
      this.kinds = new Set(status.split(",").map((entry) => entry.split(":")[0] ?? ""));
    }
    this.debuffs.keep(this.kinds, stunned, now);

    const { running } = this;
    running.length = 0;
    for (const buff of this.buffs.active(now)) running.push(buff);
    for (const debuff of this.debuffs.active(now)) running.push(debuff);
    if (!this.showsRunning()) this.rebuild();
    for (let i = 0; i < running.length; i++) this.icons[i]!.update(running[i]!.leftMs, running[i]!.fraction);
  }

  private showsRunning(): boolean {
    const { running, icons } = this;
    if (icons.length !== running.length) return false;
    for (let i = 0; i < icons.length; i++) {
      const { id, stacks = 1 } = running[i]!;
      if (icons[i]!.id !== id || icons[i]!.stacks !== stacks) return false;
    }
    return true;
  }

  private rebuild(): void {
    const { skills, itemTitle } = this;
    this.el.replaceChildren();
    this.el.hidden = this.running.length === 0;
    this.icons = this.running.map(({ id, stacks = 1 }) => {
      return new BuffIcon(this.el, id, { skills, level: this.levels.get(id) ?? 1, stacks, itemTitle });
    });
  }
}
