/**
 * Shows the players: creates and removes bodies according to the room's state, and updates their position and gear in
 * each frame.
 */

import { lerpAngle } from "#control/movement/angles";
import { Avatar } from "#entities/avatar/avatar";
import { CLASS_AVATARS, PLAYER_HEIGHT } from "#entities/avatar/avatar-options";
import type { CosmeticRings } from "#entities/gear/cosmetic-rings";
import type { GearGlows } from "#entities/gear/gear-glows";
import type { GearLooks } from "#entities/gear/gear-looks";
import { armorLook, defaultBody } from "#entities/gear/looks/body-looks";
import type { GroundRings } from "#entities/monsters/ground-rings";
import { GROUND_SHADE_SCALE } from "#entities/monsters/ground-shades";
import { type Snapshot, SnapshotBuffer } from "#entities/motion/snapshot-buffer";
import type { PetViews } from "#entities/pets/pet-views";
import { classOf } from "#shared/character/classes";
import { parseLook } from "#shared/character/cosmetics";
import { groundDistance } from "#shared/ground-distance";
import { hasSpecialBonuses } from "#shared/items/item-colors";
import { ownEntry } from "#shared/own-entry";
import type { TitleStyle } from "#shared/protocol/catalogue/map-info";
import type { PlayerState, StateMap } from "#shared/protocol/room-state";
import type { EntityId } from "#shared/protocol/words";
import { levelTitle } from "#shared/social/level-titles";
import { nameplateKind } from "#shared/social/nameplates";
import type { Culling } from "./culling";
import type { EntityContext, PlayerEntry } from "./entity-context";
import type { SelfPose } from "./entity-entry";
import type { MountSync } from "./mount-sync";
import { setNametagGuild } from "./nametag-guild";
import type { TagMarks } from "./tag-marks";
import { titleStyle } from "./title-style";

/** Speed from which a body plays its walking clip, metres per second. */
const WALKS_FROM = 0.8;
/** Limits the measured speed: after a teleport, a body would run on the spot until the average has come down. */
const MAX_SHOWN_SPEED = 30;
const PET_OWNER_SPEED = { onFoot: 6.5, mounted: 10 };

export interface PlayerParts {
  marks: TagMarks;
  gear: GearLooks;
  glows: GearGlows;
  cosRings: CosmeticRings;
  groundRings: GroundRings;
  mounts: MountSync;
  pets: PetViews;
  culling: Culling;
}

export class PlayerViews {
  private readonly titles: readonly TitleStyle[];
  private readonly cosmeticTitles = new Map<string, TitleStyle | null>();
  private readonly nameplate = { self: false, party: false, duel: false, vip: 0 };

  constructor(
    private readonly ctx: EntityContext,
    private readonly parts: PlayerParts,
  ) {
    this.titles = ctx.map.titles ?? [];
  }

  sync(players: StateMap<PlayerState>, now: number): void {
    players.forEach((state, id) => {
      const entry = this.meet(state, id, now);
      entry.buf.push(now, state.x, state.z, state.facing);
    });
    for (const { id, avatar } of this.ctx.players.values()) if (!players.has(id)) this.remove(id, avatar, now);
  }

  /** Returns the player's entry. The first call creates the body. */
  meet(state: PlayerState, id: EntityId, now: number): PlayerEntry {
    let entry = this.ctx.players.get(id);
    if (entry && entry.avatar.attackKind !== classOf(state.cls)) {
      this.remove(id, entry.avatar, now); // the player's class has arrived only now
      entry = undefined;
    }
    if (!entry) {
      entry = { id, avatar: this.create(state, id), state, buf: new SnapshotBuffer() };
      this.ctx.players.set(id, entry);
      this.parts.marks.mark(entry);
    }
    entry.state = state;
    return entry;
  }

  /** @frame `petStep`: seconds for the pets, without a limit after the page was suspended. */
  update(now: number, dt: number, self: SelfPose | null, petStep: number): void {
    const { list } = this.ctx.players;
    for (let i = 0; i < list.length; i++) {
      const entry = list[i]!;
      const { avatar, state, id } = entry;
      const own = id === this.ctx.selfId;
      const cls = classOf(state.cls);
      this.parts.gear.syncArmor(avatar, state.costumeId || state.armorId, cls);
      if (own && self) this.placeSelf(avatar, state, self, now, dt);
      else this.placeOther(entry, now, dt);
      this.writeTag(avatar, state, id, own);
      this.dress(avatar, state, own);

      avatar.tick(now);
      this.parts.culling.measure(avatar);
      this.parts.culling.thinOut(avatar, this.parts.culling.cull(avatar, true));
      const visible = avatar.root.isEnabled(false);
      const active = visible && !state.dead;
      this.showCosmetics(avatar, state, id, own, active);
      this.parts.mounts.syncMount(avatar, state, id, now);
      const { petSpecies = "", petName = "" } = state;
      const speed = avatar.mounted ? PET_OWNER_SPEED.mounted : PET_OWNER_SPEED.onFoot;
      this.parts.pets.update(id, state.dead ? "" : petSpecies, petName, avatar, speed, petStep, visible, avatar.casts);
      this.parts.glows.particles.setRunning(avatar, active);
    }
  }

  private create(state: PlayerState, id: EntityId): Avatar {
    const { scene, models, shadows, labels, selfId, map } = this.ctx;
    const { x = 0, z = 0, facing = 0 } = state;
    const cls = classOf(state.cls);
    const worn = ownEntry(map.items, state.costumeId || state.armorId)?.model ?? "";
    const wanted = armorLook(worn, cls).body;
    const body = models.hasCharacter(wanted) ? wanted : defaultBody(cls);
    const options = { ...CLASS_AVATARS[cls], model: body };
    const avatar = new Avatar(scene, models, shadows, labels, options, id === selfId ? "self" : "player", cls);
    // "" for a stand-in, so that the body changes once the model has loaded.
    avatar.bodyLook = { body: models.hasCharacter(body) ? body : "", tint: null };
    this.parts.groundRings.setGroundShade(avatar, PLAYER_HEIGHT * GROUND_SHADE_SCALE.person);
    avatar.place(x, z, facing);
    return avatar;
  }

  private remove(id: EntityId, avatar: Avatar, now: number): void {
    const { glows, pets, mounts } = this.parts;
    glows.setWeaponLook(avatar, 0, false);
    glows.setArmorGlow(avatar, 0);
    glows.clearCosGlow(avatar);
    avatar.dispose();
    pets.remove(id);
    mounts.forget(id, now);
    this.ctx.players.delete(id);
  }

  /** Places the own player at the predicted position, not at the one from the server. */
  private placeSelf(avatar: Avatar, state: PlayerState, self: SelfPose, now: number, dt: number): void {
    const facing = state.dead ? avatar.facing : lerpAngle(avatar.facing, self.facing, Math.min(1, 15 * dt));
    avatar.place(self.x, self.z, facing);
    avatar.setAnim(state.dead ? "dead" : self.moving ? "move" : "idle", now);
  }

  private placeOther({ avatar, state, buf }: PlayerEntry, now: number, dt: number): void {
    followBuffer(avatar, buf, now, dt);
    avatar.setAnim(state.dead ? "dead" : avatar.speed > WALKS_FROM ? "move" : "idle", now);
  }

  private writeTag(avatar: Avatar, state: PlayerState, id: EntityId, own: boolean): void {
    const { tag } = avatar;
    const { marks } = this.parts;
    tag.setName(state.name, state.level);
    tag.setFrame(state.nameFrame ?? "");
    const title = this.titleOf(state);
    const special = title !== null && (title === this.titles.at(-1) || !this.titles.includes(title));
    tag.setTitle(title, special);
    const { vip = 0 } = state;
    const { nameplate } = this;
    nameplate.self = own;
    nameplate.party = marks.partyIds.has(id);
    nameplate.duel = marks.isFoe(id);
    nameplate.vip = vip;
    tag.setVip(vip, nameplateKind(nameplate) === "vip");
    setNametagGuild(tag.element, state);
    tag.setHp(state.hp, state.maxHp);
  }

  private titleOf(state: PlayerState): TitleStyle | null {
    if (state.eventTitle) return titleStyle(state.eventTitle);
    const worn = parseLook(state.cosFx).title;
    return (worn ? this.cosmeticTitle(worn) : null) ?? levelTitle(this.titles, state.level);
  }

  private cosmeticTitle(key: string): TitleStyle | null {
    let title = this.cosmeticTitles.get(key);
    if (title === undefined) {
      const row = ownEntry(this.ctx.map.cosmeticTitles, key);
      title = row ? { minLevel: 0, title: row.title, color: row.color } : null;
      this.cosmeticTitles.set(key, title);
    }
    return title;
  }

  private dress(avatar: Avatar, state: PlayerState, own: boolean): void {
    const { gear, glows } = this.parts;
    const cls = classOf(state.cls);
    gear.syncWeapon(avatar, state.weaponLookId || state.weaponId, cls);
    gear.syncShield(avatar, state.shieldId ?? "", cls);
    const special = hasSpecialBonuses(ownEntry(this.ctx.map.items, state.weaponId));
    glows.setWeaponLook(avatar, (own ? glows.heldPlus.weapon : null) ?? state.weaponPlus, special);
    glows.setArmorGlow(avatar, (own ? glows.heldPlus.armor : null) ?? state.armorPlus);
  }

  private showCosmetics(avatar: Avatar, state: PlayerState, id: EntityId, own: boolean, active: boolean): void {
    const { cosRings, glows } = this.parts;
    const { distance } = avatar;
    const look = parseLook(state.cosFx);
    if (look.ring && active) cosRings.want(id, look.ring, avatar.x, avatar.z, distance);
    const lit = active && (own || distance <= cosRings.limits.range);
    glows.setCosGlow(avatar, "weapon", look.weaponGlow, lit, own);
    glows.setCosGlow(avatar, "armor", look.armorGlow, lit, own);
  }
}

/** Moves an avatar to its interpolated position, a moment in the past, and updates its smoothed speed. */
export function followBuffer(avatar: Avatar, buf: SnapshotBuffer, now: number, dt: number): void {
  const sample = buf.sample(now);
  if (sample) walkTo(avatar, sample, dt);
}

function walkTo(avatar: Avatar, sample: Readonly<Snapshot>, dt: number): void {
  const { x, z, aim } = avatar;
  avatar.place(sample.x, sample.z, Number.isNaN(aim) ? sample.facing : aim);
  const moved = groundDistance(avatar.x - x, avatar.z - z);
  avatar.speed = 0.8 * avatar.speed + 0.2 * Math.min(MAX_SHOWN_SPEED, moved / Math.max(dt, 0.001));
}
