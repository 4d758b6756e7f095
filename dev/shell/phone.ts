/** Runs before the game's own scripts. In the browser's console, `shell` controls the phone: `shell.post({ type: "back" })`. */

import { FakeShell } from "./fake-shell";

const shell = new FakeShell(location.origin, localStorage);
Object.assign(globalThis, { shell, ZevraNative: shell, ZevraSession: shell.session });
