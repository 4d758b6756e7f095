// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { makeElement } from "./elements";
import { onSubmit } from "./form-parts";

afterEach(() => void vi.restoreAllMocks());

test.each([
  { device: "a phone, whose keyboard would hide the answer", coarse: true, stays: false },
  { device: "a desk", coarse: false, stays: true },
])("on $device, a sent form keeps the focus: $stays", ({ coarse, stays }) => {
  vi.spyOn(window, "matchMedia").mockReturnValue({ matches: coarse } as MediaQueryList);
  const field = makeElement("input", {});
  const form = makeElement("form", {}, field);
  document.body.replaceChildren(form);
  const send = vi.fn();
  onSubmit(form, send);
  field.focus();

  form.requestSubmit();
  expect(send).toHaveBeenCalledOnce();
  expect(document.activeElement === field).toBe(stays);
});
