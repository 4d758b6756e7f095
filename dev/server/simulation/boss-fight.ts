import type { BossAttackType, BossTheme, CastShape } from "#shared/protocol/combat-messages";
import type { Player } from "../room/player";
import type { WorldRoom } from "../room/world-room";
import { stun } from "./ailments";
import { monsterBlow, strike } from "./damage";
import { facingDifference } from "./geometry";
import type { Monster } from "./monster";

interface Attack {
  type: BossAttackType;
  ms: number;
  /** Damage to everybody in the shapes, as a multiple of an ordinary blow. */
  power: number;
  /** The boss uses the attack only when its health is below this, per cent. */
  below?: number;
}

/** Used one after the other. */
const ATTACKS: Attack[] = [
  { type: "slam", ms: 1_800, power: 2.2 },
  { type: "cone", ms: 1_600, power: 2 },
  { type: "meteor", ms: 2_200, power: 1.9 },
  { type: "summon", ms: 1_500, power: 0, below: 80 },
  { type: "line", ms: 1_400, power: 2.4 },
  { type: "shield", ms: 4_000, power: 0, below: 60 },
  { type: "heal", ms: 2_500, power: 0, below: 45 },
];

const NAMES: Record<BossTheme, Partial<Record<BossAttackType, string>>> = {
  nature: { slam: "Kök Sarsıntısı", cone: "Pençe Yelpazesi", line: "Yarıp Geçen Hücum", meteor: "Taş Yağmuru" },
  bone: { slam: "Mezar Çöküşü", cone: "Kemik Kıymığı", line: "Ölü Eli", meteor: "Kafatası Yağmuru" },
  sand: { slam: "Kum Çukuru", cone: "Çöl Nefesi", line: "Yürüyen Kumul", meteor: "Güneş Parçaları" },
  ice: { slam: "Buz Kıran", cone: "Tipi", line: "Buzul Mızrağı", meteor: "Dolu" },
  fire: { slam: "Kor Çekici", cone: "Ejder Nefesi", line: "Alev Yolu", meteor: "Kor Yağmuru" },
  shadow: { slam: "Karanlık Çöküş", cone: "Gölge Çığlığı", line: "Boşluk Yarığı", meteor: "Ölü Yıldızlar" },
};
const COMMON_NAMES: Partial<Record<BossAttackType, string>> = {
  summon: "Sürü Çağrısı",
  shield: "Kabuk",
  heal: "Yara Kapama",
};

const FIRST_PAUSE_MS = 3_000;
const PAUSE_MS = 4_500;
const ENRAGED_SHARE = 1 / 3;
const COMBO_BLOWS = 3;

/** One fight of a boss: announced attacks between its blows, faster when it is enraged. */
export class BossFight {
  private turn = 0;
  private nextAt = Date.now() + FIRST_PAUSE_MS;
  /** The attack that is being prepared. */
  private casting: string | null = null;

  constructor(
    private readonly room: WorldRoom,
    private readonly boss: Monster,
  ) {}

  tick(now: number): void {
    const { state } = this.boss;
    if (!state.enraged && state.hp < state.maxHp * ENRAGED_SHARE) state.enraged = true;
    if (this.casting || now < this.nextAt || !this.boss.target) return;
    const attack = ATTACKS[this.turn % ATTACKS.length]!;
    this.turn += 1;
    if (attack.below && state.hp > (state.maxHp * attack.below) / 100) return;
    this.nextAt = now + attack.ms + PAUSE_MS * (state.enraged ? 0.6 : 1);
    if (attack.type === "shield") this.raiseShield(attack.ms);
    else this.begin(attack, this.boss.target, now);
    if (this.turn % ATTACKS.length === 0) this.combo(this.boss.target);
  }

  /** The boss died or lost interest. */
  breakOff(): void {
    if (!this.casting) return;
    this.room.tell("bossCastEnd", { bossId: this.boss.id, skillId: this.casting, landed: false });
    this.casting = null;
    this.boss.castingUntil = 0;
  }

  private begin(attack: Attack, target: Player, now: number): void {
    const { boss, room } = this;
    const theme = boss.traits.theme ?? "nature";
    const skillId = `${boss.type}_${attack.type}`;
    const shapes = this.shapes(attack.type, target);
    this.casting = skillId;
    boss.castingUntil = now + attack.ms;
    room.tell("bossCast", {
      bossId: boss.id,
      skillId,
      name: NAMES[theme][attack.type] ?? COMMON_NAMES[attack.type] ?? "",
      type: attack.type,
      theme,
      ms: attack.ms,
      shapes,
    });
    room.after(attack.ms, () => {
      if (this.casting !== skillId) return;
      this.casting = null;
      room.tell("bossCastEnd", { bossId: boss.id, skillId, landed: true });
      this.land(attack, shapes);
    });
  }

  private land({ type, power }: Attack, shapes: CastShape[]): void {
    const { boss, room } = this;
    if (type === "summon" && boss.def.wave && boss.target) room.mind.summon(boss.def.wave, 3, boss.state, boss.target);
    if (type === "heal") {
      const amount = Math.round(boss.state.maxHp * 0.06);
      boss.state.hp = Math.min(boss.state.maxHp, boss.state.hp + amount);
      room.tell("bossHeal", { bossId: boss.id, amount });
    }
    if (power === 0) return; // an attack without damage: its mark only shows where the boss casts
    for (const player of room.players.values())
      if (!player.state.dead && shapes.some((shape) => isInside(shape, player)))
        strike(room, boss, player, monsterBlow(boss, player, power));
  }

  private shapes(type: BossAttackType, target: Player): CastShape[] {
    const { x, z, facing } = this.boss.state;
    const size = this.boss.radius;
    const circle = (at: { x: number; z: number }, radius: number): CastShape => ({
      kind: "circle",
      x: at.x,
      z: at.z,
      facing: 0,
      radius,
    });
    if (type === "slam") return [circle({ x, z }, size + 5)];
    if (type === "summon" || type === "heal") return [circle({ x, z }, size + 2)];
    if (type === "cone") return [{ kind: "cone", x, z, facing, radius: size + 9, angleDeg: 70 }];
    if (type === "line") return [{ kind: "line", x, z, facing, radius: size + 14, width: 3.5 }];
    const around = Math.random() * 2 * Math.PI;
    return [0, 1, 2].map((k) => {
      const angle = around + (k * 2 * Math.PI) / 3;
      const off = k === 0 ? 0 : 5;
      return circle({ x: target.state.x + Math.cos(angle) * off, z: target.state.z + Math.sin(angle) * off }, 3);
    });
  }

  private raiseShield(ms: number): void {
    const { boss, room } = this;
    boss.state.shielded = true;
    room.tell("bossShield", { bossId: boss.id, name: COMMON_NAMES.shield!, ms });
    room.after(ms, () => {
      boss.state.shielded = false;
    });
  }

  /** Blow upon blow on one player, who can only take it. */
  private combo(target: Player): void {
    const { boss, room } = this;
    stun(target, 1_000);
    room.tell("bossCombo", { playerId: target.id });
    for (let blow = 0; blow < COMBO_BLOWS; blow++)
      room.after(blow * 300, () => {
        if (!boss.state.dead && !target.leaving) strike(room, boss, target, monsterBlow(boss, target, 0.5));
      });
  }
}

/** A player who touches the shape's edge counts as inside. */
function isInside(shape: CastShape, { state, radius }: Player): boolean {
  const dx = state.x - shape.x;
  const dz = state.z - shape.z;
  const gap = Math.hypot(dx, dz);
  if (shape.kind === "line") {
    const along = dx * Math.cos(shape.facing) + dz * Math.sin(shape.facing);
    const beside = Math.abs(dz * Math.cos(shape.facing) - dx * Math.sin(shape.facing));
    return along >= -radius && along <= shape.radius + radius && beside <= (shape.width ?? 0) / 2 + radius;
  }
  if (gap > shape.radius + radius) return false;
  return shape.kind === "circle" || Math.abs(facingDifference(Math.atan2(dz, dx), shape.facing)) <= halfAngle(shape);
}

function halfAngle({ angleDeg = 360 }: CastShape): number {
  return (angleDeg * Math.PI) / 360;
}
