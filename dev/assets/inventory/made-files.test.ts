import { expect, test } from "vitest";
import { faultsIn } from "./faults";

test("the made files have everything that the game asks for", async () => {
  const faults: string[] = [];
  for await (const fault of faultsIn("assets")) faults.push(fault);
  expect(faults).toEqual([]);
});
