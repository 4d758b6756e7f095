/** Puts into the scene what the layout has planned, or what the land has in its place. */
import { modelRadiusFactor, type PlacedModel, trunkOffsets } from "#shared/collision/model-shapes";
import { WALL_TOP_HEIGHT } from "#shared/layout/arena-platform";
import { rectCentre } from "#shared/layout/zones";
import type { Steps } from "#shared/steps";
import type { WorldBuild } from "#world/scene/world-build";
import type { BuildingKit } from "./kits/building-kit";
import { localOffset } from "./kits/kit-pose";
import type { MeshKit } from "./kits/mesh-kit";
import { type BuiltPiece, type PlaceOptions, type PropEntry, propPose, spotHash, spotPick } from "./prop-entries";
import type { PropPlacer } from "./prop-placer";
import { StandIns } from "./stand-ins";

/** Buildings are a little smaller than the footprint of the layout's own model. */
const FOOTPRINT_SHARE = 0.94;

function swaysInWind({ kind, model }: PlacedModel): boolean {
  return /^(tree|border|dressing)$/.test(kind) && !/cactus|rock|stone/i.test(model);
}

export function* placeProps(build: WorldBuild, props: readonly PlacedModel[]): Steps<void> {
  const { set, building, kit, placer } = build;
  const themed = building && kit && placer && new ThemedProps(build, building, kit, placer);
  const standIns = new StandIns(build);
  for (const p of props) {
    yield;
    if (p.kind === "dressing" && build.quality === "low") continue;
    const entry = set?.get(p.model);
    if (entry && themed?.placeThemedProp(p, entry)) continue;
    if (p.kind === "fire") standIns.buildCampfirePile(p);
    else if (!spawnLayoutModel(build, p)) standIns.place(p);
  }
}

/** The model that the layout names; it will be merged with others. False when it is not loaded. */
function spawnLayoutModel(build: WorldBuild, p: PlacedModel): boolean {
  const prop = build.spawn(p.model, p.x, p.z, p.height, p.yaw);
  if (!prop) return false;
  if (p.y) prop.root.position.y = build.arena ? WALL_TOP_HEIGHT : p.y;
  prop.backdrop = p.kind === "backdrop";
  if (build.tier.wind && swaysInWind(p)) prop.swayHeight = p.height;
  return true;
}

/** The part of `WorldBuild` that `ThemedProps` needs. */
export interface ThemedBuild extends Pick<WorldBuild, "pbr" | "models" | "town" | "arena"> {
  readonly tier: Pick<WorldBuild["tier"], "wind">;
}

export class ThemedProps {
  private readonly bounds = new Map<string, ReturnType<WorldBuild["models"]["propBounds"]>>();

  constructor(
    private readonly build: ThemedBuild,
    private readonly building: BuildingKit,
    private readonly kit: MeshKit,
    private readonly placer: Pick<PropPlacer, "place">,
  ) {}

  /** False when nothing stands there. */
  placeThemedProp(p: PlacedModel, entry: PropEntry): boolean {
    if (entry.hide) return true;
    if (entry.make) {
      entry.make({
        kit: this.kit,
        p,
        fine: this.build.pbr,
        town: this.build.town,
        at: (dx, dz) => {
          const { x, z } = localOffset(p, dx, dz);
          return [x, z];
        },
        place: (model, x, z, height, yaw, options) => this.placeRealModel(p, model, x, z, height, yaw, options),
      });
      return true;
    }
    if (entry.built) {
      this.construct(p, entry.built);
      return true;
    }
    return this.placeModels(p, entry);
  }

  private placeModels(p: PlacedModel, { models, scale = 1, fit, extras = [] }: PropEntry): boolean {
    if (models.length === 0) return false;
    const height = p.height * scale;
    if (p.kind === "backdrop") return this.placeHill(p, spotPick(models, p.x, p.z), height);

    const trunks = p.kind === "tree" || p.kind === "border" ? trunkOffsets(p.model) : ([[0, 0]] as const);
    const fitR = fit ? 0.95 * modelRadiusFactor(p.model) * p.height : 0;
    let placed = false;
    trunks.forEach(([ox, oz], i) => {
      const { x, z } = localOffset(p, -ox * p.height, oz * p.height);
      const size = trunks.length > 1 ? 0.75 + (spotHash(z, x, 3) % 5) * 0.08 : 1;
      if (this.placeRealModel(p, spotPick(models, x, z, i), x, z, height * size, p.yaw + 2.1 * i, { fitR }))
        placed = true;
    });
    for (const [model, dx, dz, tall, turn] of extras) this.beside(p, model, dx, dz, tall, p.yaw + turn);
    return placed;
  }

  /** A hill at the rim of the world, and a wide low one at its foot. */
  private placeHill(p: PlacedModel, model: string, height: number): boolean {
    if (!this.build.models.hasProp(model)) return false;
    const hill = (share: number, turn: number, y: number, wide: number): void =>
      this.placer.place(model, p.x, p.z, height * share, p.yaw + turn, {
        y: height * y,
        sx: wide,
        sz: wide,
        backdrop: true,
      });
    hill(1, 0, -0.14, 1.2);
    hill(0.36, 2.4, -0.05, 2.6);
    return true;
  }

  private construct(p: PlacedModel, piece: BuiltPiece): void {
    const pose = propPose(p);
    const h = p.height;
    const { building } = this;
    const radius = modelRadiusFactor(p.model) * h;
    switch (piece) {
      case "house":
      case "longhouse":
      case "hall": {
        const { width, depth } = this.footprint(p);
        if (piece === "house") building.house(pose, width, depth, 0.55 * h, 0.5 * h, "thatch");
        else if (piece === "longhouse") building.house(pose, width, depth, 0.6 * h, 0.48 * h, "thatch");
        else building.house(pose, width, depth, 0.55 * h, 0.42 * h, "slate", true);
        break;
      }
      case "tower":
        building.tower(pose, radius + 0.05, 0.74 * h, 0.36 * h);
        break;
      case "watchtower":
        building.watchtower(pose, radius * 1.75, h);
        break;
      case "well":
        building.well(pose, 0.78);
        this.beside(p, "ph/bucket", 0.42, 0.5, 0.34, p.yaw, { y: 0.85 }); // on the rim
        break;
      case "stall":
        building.stall(pose, 2.3, 1.5);
        this.beside(p, "ph/table", 0, 0, 0.82, p.yaw);
        this.beside(p, "ph/basket", -0.3, 0.05, 0.28, p.yaw + 0.3, { y: 0.8 });
        this.beside(p, "ph/lantern", 0.4, -0.1, 0.42, p.yaw, { y: 0.8 });
        this.beside(p, "ph/crate_a", 0.9, -0.95, 0.5, p.yaw + 0.2);
        this.beside(p, "ph/barrel", -1.05, -0.9, 0.85, 0);
        break;
      case "hay":
        building.hay(pose, 1);
        break;
      case "banner":
        building.banner(this.bannerPose(p), 1.25 * h);
        break;
    }
  }

  /** The arena's banners stand on its corner piers and look outward. */
  private bannerPose(p: PlacedModel): { x: number; y: number; z: number; yaw: number } {
    if (!this.build.arena) return { x: p.x, y: p.y ?? 0, z: p.z, yaw: p.yaw };
    const centre = rectCentre(this.build.arena);
    return { x: p.x, y: p.y ? WALL_TOP_HEIGHT : 0, z: p.z, yaw: Math.atan2(p.x - centre.x, p.z - centre.z) };
  }

  private footprint({ model, height }: PlacedModel): { width: number; depth: number } {
    const bounds = this.boundsOf(model);
    if (!bounds) return { width: 1.2 * height, depth: height };
    const share = 2 * height * FOOTPRINT_SHARE;
    return { width: bounds.halfX * share, depth: bounds.halfZ * share };
  }

  private beside(
    p: PlacedModel,
    model: string,
    dx: number,
    dz: number,
    height: number,
    yaw: number,
    options?: PlaceOptions,
  ): void {
    const { x, z } = localOffset(p, dx, dz);
    this.placeRealModel(p, model, x, z, height, yaw, options);
  }

  /** False when the model is not loaded. `p`: what it is a part of. */
  private placeRealModel(
    p: PlacedModel,
    model: string,
    x: number,
    z: number,
    height: number,
    yaw: number,
    { fitR = 0, y, seatR }: PlaceOptions = {},
  ): boolean {
    if (!this.build.models.hasProp(model)) return false;
    let wide = 1;
    const bounds = fitR > 0 ? this.boundsOf(model) : null;
    if (bounds) {
      const reach = Math.max(bounds.halfX, bounds.halfZ) * height;
      wide = Math.min(Math.max(fitR / Math.max(0.05, reach), 0.5), 2.2);
    }
    this.placer.place(model, x, z, height, yaw, {
      sx: wide,
      sz: wide,
      y,
      seatR,
      sway: swaysInWind(p),
      backdrop: p.kind === "backdrop",
    });
    return true;
  }

  private boundsOf(model: string): ReturnType<WorldBuild["models"]["propBounds"]> {
    let bounds = this.bounds.get(model);
    if (bounds === undefined) {
      bounds = this.build.models.propBounds(model);
      this.bounds.set(model, bounds);
    }
    return bounds;
  }
}
