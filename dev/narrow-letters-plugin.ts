/**
 * Browsers keep a script with one byte a character, or with two as soon as a single one needs more than Latin letters. The
 * few that do are written as escapes, which halves the memory of the world's script.
 */
import type { Plugin } from "vite";

export function narrowLetters(): Plugin {
  return {
    name: "narrow-letters",
    apply: "build",
    generateBundle(_, bundle) {
      for (const part of Object.values(bundle)) if (part.type === "chunk") part.code = escapeWide(part.code);
    },
  };
}

/** For built code: letters of other scripts stand only in its texts there. */
export function escapeWide(code: string): string {
  return code.replace(/[^\0-\xff]/g, (letter) => `\\u${letter.charCodeAt(0).toString(16).padStart(4, "0")}`);
}
