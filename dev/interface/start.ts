/** `&app`: as inside the app on a phone, with its bars and its keyboard. The page looks for its shell before all else. */

import { FakeShell } from "../shell/fake-shell";

declare global {
  interface Window {
    ZevraNative?: FakeShell;
  }
}

if (new URLSearchParams(location.search).has("app")) {
  window.ZevraNative = new FakeShell(`${location.origin}/nowhere`, localStorage); // no newer build to load
}
await import("./main");
