// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { makeElement } from "#platform/page/elements";
import { setInterfaceScale } from "./interface-scale";

test("only a phone's keyboard leaves the interface as it is", () => {
  const scale = () => document.documentElement.style.getPropertyValue("--ui-scale");
  document.body.append(makeElement("input", {}));
  document.querySelector("input")!.focus();
  setInterfaceScale(0.9);
  expect(scale()).toBe("0.9");
  document.body.classList.add("touch-ui");
  setInterfaceScale(0.8);
  expect(scale()).toBe("0.9");
});
