/** With `&app`, installs the fake Android shell. This has to run first, because the page looks for its shell when it starts. */

import { FakeShell } from "../shell/fake-shell";

declare global {
  interface Window {
    ZevraNative?: FakeShell;
  }
}

if (new URLSearchParams(location.search).has("app")) {
  window.ZevraNative = new FakeShell(`${location.origin}/nowhere`, localStorage); // an address without a newer build
}
await import("./main");
