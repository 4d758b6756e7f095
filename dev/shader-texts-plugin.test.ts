import { expect, test } from "vitest";
import { withoutUnused } from "./shader-texts-plugin";

test.each([
  [
    "what is never on goes, the rest of its block stays",
    "#ifdef DECAL\na\n#elif defined(FOG)\nb\n#else\nc\n#endif",
    "#if defined(FOG)\nb\n#else\nc\n#endif",
  ],
  ["what is always so needs no question", "#ifndef CLIPPLANE2\na\n#else\nb\n#endif", "a"],
  [
    "a last branch that is always so",
    "#ifdef FOG\na\n#elif !defined(SPOTLIGHT{X})\nb\n#else\nc\n#endif",
    "#ifdef FOG\na\n#else\nb\n#endif",
  ],
  ["one of several conditions", "#if defined(FOG) && (defined(DETAIL) || defined(DECAL))\na\n#endif\nb", "b"],
  [
    "what the shader decides",
    "#if defined(FOG) || defined(DETAIL)\n#ifdef DETAIL\na\n#endif\nb\n#endif",
    "#if defined(FOG) || defined(DETAIL)\nb\n#endif",
  ],
  ["numbers", "#if LIGHTS>0\na\n#endif", "#if LIGHTS>0\na\n#endif"],
  ["a file of which nothing is left", "#ifdef DECAL\na\n#endif", "\n"],
  ["a block that another file ends", "#ifdef DECAL\na", "#ifdef DECAL\na"],
])("%s", (_, text, kept) => {
  expect(withoutUnused(text)).toBe(kept);
});
