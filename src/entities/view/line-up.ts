/** For tools: shows monsters in rows, all in the same pose. They don't exist on the server. */
import { ATTACK_CLIPS, HIT_CLIPS } from "#entities/avatar/action-clips";
import { Avatar } from "#entities/avatar/avatar";
import type { AvatarOptions } from "#entities/avatar/avatar-options";
import type { TintedMaterials } from "#entities/gear/tinted-materials";
import { CLIP_FALLBACKS } from "#entities/models/clip-names";
import type { MonsterDress } from "#entities/monsters/monster-dress";
import { type MonsterLook, monsterLook } from "#entities/monsters/monster-looks";
import type { Point } from "#shared/protocol/words";
import type { Rgb } from "#world/scene/rgb";
import type { EntityContext } from "./entity-context";

/** `look`: shows a monster's look. `model`: shows any model by its key. */
export type LineUpEntry = ({ look: string } | { model: string; tint?: Rgb }) & {
  /** Metres. */
  height?: number;
  yaw?: number;
  lift?: number;
  /** Plays this clip instead of the pose. */
  clip?: string;
};

export type LineUpPose = "idle" | "move" | "dead" | "attack" | "hit";

const POSES: Readonly<Record<LineUpPose, readonly string[]>> = {
  idle: CLIP_FALLBACKS.idle,
  move: CLIP_FALLBACKS.move,
  dead: CLIP_FALLBACKS.dead,
  attack: ATTACK_CLIPS.monster[0]!,
  hit: HIT_CLIPS[0]!,
};
const IN_A_ROW = 6;
/** Distances between the monsters, metres. */
const GAP = 4;
const ROW_GAP = 5;
const GREY: Rgb = [0.6, 0.6, 0.6];

export class LineUp {
  readonly list: { readonly avatar: Avatar }[] = [];
  /** Number of the latest call of `preview`. Earlier calls that are still loading must not add monsters. */
  private order = 0;

  constructor(
    private readonly ctx: EntityContext,
    private readonly dress: MonsterDress,
    private readonly tints: TintedMaterials,
  ) {}

  /** The monsters stand at `from` and face `to`. Returns what each one shows. */
  async preview(
    entries: readonly LineUpEntry[],
    pose: LineUpPose,
    from: Readonly<Point>,
    to: Readonly<Point>,
  ): Promise<{ model: string; clip: string | null }[]> {
    this.clearPreview();
    const { order } = this;
    const bodies = entries.map(bodyOf);
    const models = bodies.map(({ options }) => options.model).filter((model) => model !== "crystal");
    await Promise.all(models.map((model) => this.ctx.models.ensureCharacter(model)));
    if (order !== this.order) return [];
    const facing = Math.atan2(to.z - from.z, to.x - from.x);
    return entries.map((entry, index) => {
      const { options, look } = bodies[index]!;
      const row = Math.floor(index / IN_A_ROW);
      const inRow = Math.min(IN_A_ROW, entries.length - row * IN_A_ROW);
      const aside = ((index % IN_A_ROW) - (inRow - 1) / 2) * GAP;
      const x = from.x - Math.sin(facing) * aside - Math.cos(facing) * row * ROW_GAP;
      const z = from.z + Math.cos(facing) * aside - Math.sin(facing) * row * ROW_GAP;
      const avatar = this.build(options);
      if (look) this.dress.dressMonster(avatar, look);
      else if ("tint" in entry && entry.tint)
        avatar.tintBody(entry.tint, (material, tint) => this.tints.tintedMat(material, tint));
      avatar.place(x, z, facing);
      const clip = avatar.clips.loop(entry.clip ? [entry.clip] : POSES[pose], pose === "dead" && !entry.clip);
      return { model: options.model, clip };
    });
  }

  clearPreview(): void {
    this.order++;
    for (const { avatar } of this.list.splice(0)) avatar.dispose();
  }

  private build(options: AvatarOptions): Avatar {
    const { scene, models, shadows, labels } = this.ctx;
    const avatar = new Avatar(scene, models, shadows, labels, options, "monster", "monster", CLIP_FALLBACKS.move);
    avatar.seen = avatar.inView = true;
    avatar.setShadow(true);
    this.list.push({ avatar });
    return avatar;
  }
}

function bodyOf(entry: LineUpEntry): { options: AvatarOptions; look: MonsterLook | null } {
  const { height, yaw, lift } = entry;
  const look = "look" in entry ? monsterLook(entry.look) : null;
  const plain = look ?? { model: "model" in entry ? entry.model : "", height: 1.8, color: GREY };
  // Without `rune`: the body would stay invisible until its rune stone has loaded, and only real monsters get one.
  return { options: { ...plain, rune: undefined, height: height ?? plain.height, yaw, lift }, look };
}
