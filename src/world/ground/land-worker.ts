import { servePage } from "#platform/page/serve-page";
import { finish } from "#shared/steps";
import { type LandPlan, landShapeSteps } from "./land-shape";

servePage((plan: LandPlan) => {
  const shape = finish(landShapeSteps(plan));
  const { base, layers } = shape.ground;
  const meshes = [...base.values(), ...layers.values()];
  const buffers = meshes.flatMap((mesh) => Object.values(mesh).map(({ buffer }) => buffer));
  buffers.push(...shape.grass.map(({ tufts }) => tufts.buffer));
  if (shape.heights) buffers.push(shape.heights.h.buffer);
  postMessage(shape, { transfer: buffers });
});
