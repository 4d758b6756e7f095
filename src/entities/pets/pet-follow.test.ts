import { expect, test } from "vitest";
import { advancePetFollow, makePetFollow, PET_FOLLOW, petHopTo } from "./pet-follow";

const owner = { x: 0, z: 0, facing: 0 };
const petAt = (distance: number) => makePetFollow(owner, distance);

test.each([
  { gap: 1.8, stays: true },
  { gap: 1.9, stays: false },
])("$gap m behind a standing owner", ({ gap, stays }) => {
  const pet = petAt(gap);
  for (let i = 0; i < 60; i++) advancePetFollow(pet, owner, 0, 1 / 60, PET_FOLLOW.dist);
  const away = Math.hypot(pet.x, pet.z);
  if (stays) expect(away).toBeCloseTo(gap);
  else expect(away).toBeLessThanOrEqual(PET_FOLLOW.dist + 0.05 + 1e-9);
});

test("left 20 m behind, it hops to its place", () => {
  const pet = petAt(20);
  advancePetFollow(pet, owner, 6.5, 0.1, PET_FOLLOW.dist);
  expect(pet.hop).toMatchObject({ duration: 0.635, to: { x: -1.5 } });
  expect(pet.hop!.height).toBeCloseTo(1.09);
  advancePetFollow(pet, owner, 6.5, 0.635, PET_FOLLOW.dist);
  expect(pet).toMatchObject({ x: -1.5, y: 0, mode: "idle" });
});

test("times and places that make no sense leave it where it is", () => {
  const pet = petAt(PET_FOLLOW.dist);
  petHopTo(pet, Number.NaN, 3);
  advancePetFollow(pet, owner, 6.5, Number.NaN, PET_FOLLOW.dist);
  expect(pet).toMatchObject({ x: -1.5, hop: null, clock: 0 });
});

test("sent on in the middle of a hop, it does not fall to the ground", () => {
  const pet = petAt(PET_FOLLOW.dist);
  petHopTo(pet, 7, 0);
  advancePetFollow(pet, owner, 6.5, 0.25, PET_FOLLOW.dist);
  const { y } = pet;
  petHopTo(pet, 0, 7);
  advancePetFollow(pet, owner, 6.5, 0.01, PET_FOLLOW.dist);
  expect(Math.abs(pet.y - y)).toBeLessThan(0.1);
});
