import { expect, test } from "vitest";
import { faultsIn } from "./faults";
import { surplusIn } from "./surplus";

test.each([
  { rule: "the made files have everything that the game asks for", check: faultsIn },
  { rule: "players download no file that nothing asks for", check: surplusIn },
])("$rule", async ({ check }) => {
  const faults: string[] = [];
  for await (const fault of check("assets")) faults.push(fault);
  expect(faults).toEqual([]);
});
