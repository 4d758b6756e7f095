// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { sessionValue } from "./session-value";

test("where the browser refuses storage, a value still lasts over a reload of the page", () => {
  Object.defineProperty(window, "sessionStorage", {
    get() {
      throw new DOMException("The operation is insecure.", "SecurityError");
    },
  });
  sessionValue("token", "t1");
  sessionValue("map", "ova");
  sessionValue("map", null);
  expect([sessionValue("token"), sessionValue("map")]).toEqual(["t1", null]);
  expect(history.state).toMatchObject({ token: "t1" });
});
