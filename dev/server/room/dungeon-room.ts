import { ServerError } from "@colyseus/core";
import type { BoxCollider } from "#shared/collision/collider-grid";
import { dungeonDoorBox, dungeonLayout } from "#shared/layout/dungeon-layout";
import type { Point } from "#shared/protocol/words";
import type { DungeonRun } from "#shared/protocol/world/dungeon";
import { DUNGEONS } from "../content/maps/dungeons";
import type { GameMap } from "../content/maps/game-map";
import { mapOf } from "../content/maps/maps";
import { Monster } from "../simulation/monster";
import type { Character } from "../store/character";
import { type DungeonRunPlan, DungeonRuns } from "../store/dungeon-runs";
import { when } from "./events";
import type { Player } from "./player";
import { type RoomOptions, WorldRoom } from "./world-room";

const WAVES = 3;
const WAVE_SIZE = 6;
const LIVES = 3;
const EXIT_MS = 60_000;
const OUT_MS = 10_000;
/** How long the room keeps a player's seat, also while it is empty: the page takes a while to load. */
const SEAT_SECONDS = 120;

/** One group's run: clear a room, and the door to the next opens. */
export class DungeonRoom extends WorldRoom {
  override seatReservationTimeout = SEAT_SECONDS;
  private plan!: DungeonRunPlan;
  private readonly doors: BoxCollider[] = [0, 1, 2].map(dungeonDoorBox);
  /** Each character's level at the entrance: one that outgrows the dungeon inside still gets rewards. */
  private readonly levels = new Map<Character, number>();
  private readonly deaths = new Map<Character, number>();
  private readonly outAt = new Map<Character, number>();
  private stage = 1;
  private wave = 0;
  private endsAt = 0;
  private exitAt = 0;

  protected override chooseMap({ run = "" }: RoomOptions & { run?: string }): GameMap {
    const plan = this.world.part(DungeonRuns).take(run);
    if (!plan) throw new ServerError(403, "Zindana kapısından girilir.");
    this.plan = plan;
    return mapOf(plan.dungeonId);
  }

  protected override populate(): void {
    for (const door of this.doors) this.grid.add(door);
    this.endsAt = Date.now() + this.plan.minutes * 60_000;
    this.beginStage();
  }

  protected override arrive(character: Character): void {
    if (character.dungeon?.roomId !== this.roomId) throw new ServerError(409, "Bu zindan sana açık değil.");
    this.plan.expected.delete(character);
    if (!this.levels.has(character)) this.levels.set(character, character.level);
  }

  protected override isPlaceOf({ dungeon }: Character): boolean {
    return dungeon?.roomId === this.roomId;
  }

  /** Players who are still away will return to the open world. */
  override onDispose(): void {
    const { over } = this.world.part(DungeonRuns);
    for (const { character } of this.earners) {
      character.dungeon = null;
      if (this.exitAt === 0) over.set(character, "Zindan sen yokken sona erdi");
    }
    for (const character of this.plan.expected) {
      if (!this.isPlaceOf(character)) continue;
      character.dungeon = null;
      character.gold += this.plan.entryFee;
      over.set(character, "Zindana zamanında varamadın, ücretin geri verildi");
    }
  }

  override entrance(): Point {
    return dungeonLayout().entrances[this.stage - 1]!;
  }

  protected override revivalPlace(): Point {
    return this.entrance();
  }

  override givesRewards({ character }: Player): boolean {
    return this.levels.get(character)! < (this.map.dungeon?.overLevel ?? 0) && !this.outAt.has(character);
  }

  override revive(player: Player): void {
    if (!this.outAt.has(player.character)) super.revive(player);
  }

  /** Shows the run with this player's own lives. */
  showRun(player: Player): void {
    const lost = this.deaths.get(player.character) ?? 0;
    const run: DungeonRun = {
      name: this.map.name,
      stage: this.stage,
      wave: this.wave,
      waves: WAVES,
      lives: LIVES,
      livesLeft: LIVES - lost,
      doorsOpen: 3 - this.doors.length,
      cleared: this.exitAt > 0,
      now: Date.now(),
      endsAt: this.endsAt,
      outAt: this.outAt.get(player.character) ?? 0,
      exitAt: this.exitAt,
    };
    player.send("dungeon", run);
  }

  countDeath(player: Player): void {
    const { character } = player;
    const lost = (this.deaths.get(character) ?? 0) + 1;
    this.deaths.set(character, lost);
    if (lost >= LIVES) this.outAt.set(character, Date.now() + OUT_MS);
    this.showRun(player);
  }

  /** The last one has fallen: the next wave, or the next door. */
  advance(): void {
    if (this.exitAt > 0 || [...this.monsters.values()].some(({ state }) => !state.dead)) return;
    if (this.stage === 1 && this.wave < WAVES) this.beginStage();
    else if (this.stage === 4) this.finish();
    else {
      this.stage += 1;
      const door = this.doors.shift();
      if (door) this.grid.remove(door);
      this.beginStage();
    }
    this.showRunToAll();
  }

  private beginStage(): void {
    const { crowd, stone, mid, final } = DUNGEONS[this.plan.dungeonId]!;
    const centre = dungeonLayout().centres[this.stage - 1]!;
    if (this.stage === 1) {
      this.wave += 1;
      for (let index = 0; index < WAVE_SIZE; index++) {
        const angle = (index / WAVE_SIZE) * 2 * Math.PI;
        const spot = this.freePlace({ x: centre.x + Math.cos(angle) * 5, z: centre.z + Math.sin(angle) * 5 });
        this.addMonster(new Monster(crowd[index % crowd.length]!, { ...spot, radius: 4 }, spot));
      }
      return;
    }
    const lord = { 2: stone, 3: mid, 4: final }[this.stage]!;
    this.addMonster(new Monster(lord, { ...centre, radius: 1 }, centre));
  }

  private finish(): void {
    this.exitAt = Date.now() + EXIT_MS;
    const runs = this.world.part(DungeonRuns);
    for (const { character } of this.earners) runs.rest(character, this.plan.dungeonId, this.plan.cooldownMinutes);
  }

  /** Sends players home when the run or their own part in it is over, even if their page was loading at that moment. */
  sendHome(now: number): void {
    for (const player of this.players.values())
      if (now >= Math.min(this.exitAt || this.endsAt, this.outAt.get(player.character) ?? Number.POSITIVE_INFINITY))
        player.travel(player.character.place);
  }

  private showRunToAll(): void {
    for (const player of this.players.values()) this.showRun(player);
  }
}

when("joined", (player) => {
  if (player.room instanceof DungeonRoom) player.room.showRun(player);
});
when("died", (player) => {
  if (player.room instanceof DungeonRoom) player.room.countDeath(player);
});
when("tick", (room, now) => {
  if (room instanceof DungeonRoom) room.sendHome(now);
});
when("fell", (room) => {
  if (room instanceof DungeonRoom) room.advance();
});
