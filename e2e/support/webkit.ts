/**
 * Safari's engine, in the small browser that comes with Debian's driver for it. It draws WebGL in software, but only
 * if there is a display.
 */

import { spawn } from "node:child_process";
import { openDisplay } from "./display";
import { freePort } from "./free-port";
import { neededProgram } from "./programs";
import type { TourBrowser } from "./tour";

/** How the driver writes keys that are no letters. */
const KEYS: Readonly<Record<string, string>> = { Tab: "\uE004", Enter: "\uE007", Escape: "\uE00C" };
const BUTTONS = { left: 0, right: 2 };

export async function launchWebkit(): Promise<TourBrowser> {
  const display = await openDisplay();
  const port = await freePort();
  // Turns off the compositing thread: the software renderer sometimes crashes when two threads use it.
  const env = { ...display.env, WEBKIT_DISABLE_COMPOSITING_MODE: "1" };
  const driver = spawn(neededProgram("webkit"), [`--port=${port}`], { stdio: "ignore", env });
  const ask = async <Answer>(method: string, path: string, body?: object): Promise<Answer> => {
    const response = await fetch(`http://127.0.0.1:${port}${path}`, { method, body: JSON.stringify(body) });
    const { value } = (await response.json()) as { value: Answer };
    if (!response.ok) throw new Error(`${method} ${path}: ${JSON.stringify(value)}`);
    return value;
  };
  while (!(await fetch(`http://127.0.0.1:${port}/status`).catch(() => null)))
    await new Promise((passed) => setTimeout(passed, 100));
  const { sessionId } = await ask<{ sessionId: string }>("POST", "/session", { capabilities: {} });
  const session = `/session/${sessionId}`;
  const act = (type: "key" | "pointer", action: object) =>
    ask<void>("POST", `${session}/actions`, { actions: [{ type, id: type, actions: [action] }] });

  return {
    goto: (url) => ask("POST", `${session}/url`, { url }),
    evaluate(run, ...args) {
      const script = `const done = arguments[arguments.length - 1];
        Promise.resolve((${run})(...[...arguments].slice(0, -1))).then(done);`;
      return ask("POST", `${session}/execute/async`, { script, args });
    },
    buttons: ["left"], // when the right one is released, the driver reports the left one
    mouse: {
      move: (x, y) => act("pointer", { type: "pointerMove", duration: 0, x: Math.round(x), y: Math.round(y) }),
      down: ({ button = "left" } = {}) => act("pointer", { type: "pointerDown", button: BUTTONS[button] }),
      up: ({ button = "left" } = {}) => act("pointer", { type: "pointerUp", button: BUTTONS[button] }),
    },
    keyboard: {
      down: (key) => act("key", { type: "keyDown", value: KEYS[key] ?? key }),
      up: (key) => act("key", { type: "keyUp", value: KEYS[key] ?? key }),
    },
    screenshot: async () => Buffer.from(await ask<string>("GET", `${session}/screenshot`), "base64"),
    async close() {
      await ask("DELETE", session);
      driver.kill();
      display.close();
    },
  };
}
