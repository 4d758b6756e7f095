// @vitest-environment happy-dom
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { DiagnosticsPanel } from "./diagnostics-panel";

test("shows itself at the next frame, then twice a second", () => {
  const engine = new NullEngine();
  let channel = 0;
  const panel = new DiagnosticsPanel(document.body, {
    engine,
    scene: new Scene(engine),
    place: () => ({ map: "Ova", channel }),
  });
  const last = () => document.querySelector(".diag-panel")?.textContent?.split("\n").at(-1);
  panel.frame(0);
  expect(last()).toBe("");
  panel.toggle();
  panel.frame(3_599_000);
  expect(last()).toBe("Ova · açık 59 dk 59 sn");
  channel = 2;
  panel.frame(3_599_400);
  expect(last()).toBe("Ova · açık 59 dk 59 sn");
  panel.frame(3_600_000);
  expect(last()).toBe("Ova · Kanal 2 · açık 1 sa 0 dk");
});
