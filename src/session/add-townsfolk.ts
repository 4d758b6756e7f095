/** Adds what a map always holds, whichever players are there: townsfolk, guards, the stable's horses, ore veins. */
import { buildPaddock, type PaddockHandle } from "#entities/horses/paddock";
import { EntityView } from "#entities/view/entity-view";
import { themeForBiome } from "#shared/layout/biome-themes";
import { layoutPaddock } from "#shared/layout/paddock";
import { rectCentre } from "#shared/layout/zones";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { Steps } from "#shared/steps";
import { labelLayer } from "#ui/hud/game-hud";
import { OreVeins } from "#world/objects/ore-veins";
import { TownGuards } from "#world/objects/town-guards";
import { realPropSet } from "#world/props/prop-sets";
import { graphicsPreset } from "#world/scene/graphics-presets";
import { runPart } from "./frame-parts";
import type { Land } from "./land-build";
import { npcPosts } from "./parts/place-npcs";

export interface Townsfolk {
  /** Layer of the name tags. */
  labels: HTMLElement;
  entities: EntityView;
  /** Null where no stable is. */
  paddock: PaddockHandle | null;
  veins: OreVeins;
}

/** Gaps in the line that is painted around a camp, metres. */
const TOWN_OPENING = 6;

export function* addTownsfolk(land: Omit<Land, keyof Townsfolk>): Steps<Townsfolk> {
  const { map, scene, models, layout, handle, settings, camera } = land;
  const labels = labelLayer();
  const entities = new EntityView(scene, models, handle.shadows, map, labels);
  scene.onDisposeObservable.addOnce(() => entities.dispose());
  yield;
  const showTownsfolk = (now: number) => {
    entities.update(now, 0, camera.camera, null);
    entities.poseBodies();
  };
  for (const { x, z, facing, options } of npcPosts(map)) {
    entities.addNpc(x, z, facing, options);
    yield;
    runPart("townsfolk", showTownsfolk, performance.now(), 0); // one task for each: a body's first pose is slow
    yield;
  }
  const theme = themeForBiome(map.theme.props);
  const town = map.zones.find(({ kind }) => kind === "town") ?? null;
  let paddock: PaddockHandle | null = null;
  if (map.stable && !map.dungeon) {
    const place = layoutPaddock(map.stable, town ? rectCentre(town) : undefined);
    const { materials } = graphicsPreset(settings.state.quality).world;
    paddock = yield* buildPaddock(scene, entities.stable, place, handle.shadows, materials === "pbr");
  }
  yield;
  if (isOpen(map) && layout.guards.length > 0) {
    const camp = theme.town === "camp" ? town : null;
    new TownGuards(scene, models, layout.guards, camp, TOWN_OPENING);
  }
  yield;
  const props = realPropSet(map.theme.props);
  const rocks = theme.rocks.flatMap((key) => [...(props?.get(key)?.models ?? []), key]);
  const veins = new OreVeins(scene, models, rocks);
  if (isOpen(map)) veins.prepare();
  yield;
  yield* models.keepProps(rocks);
  return { labels, entities, paddock, veins };
}

export function isOpen(map: MapInfo): boolean {
  return !map.dungeon && !map.arena && !map.guildWar;
}
