import { expect, test } from "vitest";
import { escapeWide } from "./narrow-letters-plugin";

test("built texts read the same, and patterns match the same", () => {
  const code = '["Işığı söndür 🗡", `\\\\ğ`, "Kılıç ş🗡".match(/[ş🗡]+$/u)[0]]';
  const narrow = escapeWide(code);
  expect(narrow).toMatch(/^[\0-\xff]+$/);
  expect(new Function(`return ${narrow}`)()).toEqual(["Işığı söndür 🗡", "\\ğ", "ş🗡"]);
});
