/** Stores points on the surface of weapons, from which sparks rise. The vertices themselves are freed after loading. */
import { VertexBuffer } from "@babylonjs/core/Buffers/buffer";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { Geometry } from "@babylonjs/core/Meshes/geometry";

const PLACES = 96;

type Triangle = readonly [Vector3, Vector3, Vector3];

/** By geometry, because copies of a model share it. */
const kept = new WeakMap<Geometry, readonly Vector3[]>();

/** Call it before the vertices are freed. */
export function keepSurfacePlaces(mesh: AbstractMesh): void {
  if (mesh.geometry) kept.set(mesh.geometry, spread(trianglesOf(mesh)));
}

/** Empty if `keepSurfacePlaces` was never called for the mesh. */
export function surfacePlaces({ geometry }: AbstractMesh): readonly Vector3[] {
  return (geometry && kept.get(geometry)) ?? [];
}

function trianglesOf(mesh: AbstractMesh): Triangle[] {
  const positions = mesh.getVerticesData(VertexBuffer.PositionKind) ?? [];
  const indices = mesh.getIndices() ?? [];
  const corner = (at: number) => Vector3.FromArray(positions, 3 * (indices[at] ?? at));
  const count = Math.floor((indices.length || positions.length / 3) / 3);
  return Array.from({ length: count }, (_, n) => [corner(3 * n), corner(3 * n + 1), corner(3 * n + 2)]);
}

/** Distributes the points by area, because a hilt has more triangles than the whole blade. */
function spread(triangles: readonly Triangle[]): Vector3[] {
  const areas = triangles.map(([a, b, c]) => Vector3.Cross(b.subtract(a), c.subtract(a)).length());
  const whole = areas.reduce((sum, area) => sum + area, 0);
  const places: Vector3[] = [];
  let passed = 0;
  triangles.forEach(([a, b, c], n) => {
    passed += areas[n]! / whole;
    while (places.length < Math.round(passed * PLACES)) {
      const edge = Vector3.Lerp(a, b, Math.random());
      places.push(Vector3.Lerp(c, edge, Math.sqrt(Math.random())));
    }
  });
  return places;
}
