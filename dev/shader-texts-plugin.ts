/**
 * The engine's shaders have parts for everything that it can do, and the page goes through all of their text for each
 * shader that it prepares. The build leaves out what no material of the game ever switches on.
 */
import type { Plugin } from "vite";

/** Switches that are always off: names of defines, with the place of a light's number. */
const UNUSED = new RegExp(
  `^(?:${[
    "ORDER_INDEPENDENT_TRANSPARENCY\\w*",
    "(?:RECT)?AREALIGHT\\S*",
    "SPOTLIGHT\\S*",
    "IESLIGHTTEXTURE\\S*",
    "PROJECTEDLIGHTTEXTURE\\S*",
    "SHADOWCUBE\\S*",
    "MULTIVIEW",
    "LOGARITHMICDEPTH",
    "CLIPPLANE\\d?",
    "DECAL",
    "DETAIL",
    "PARALLAX\\w*",
    "REFRACTION",
    "SUBSURFACE",
    "SS_\\w+",
    "ANISOTROPIC\\w*",
    "IRIDESCENCE\\w*",
  ].join("|")})$`,
);
const TEXT = /(const shader = `)([^`]*)(`;)/;

export function shaderTexts(): Plugin {
  return {
    name: "shader-texts",
    apply: "build",
    transform: {
      filter: { id: /\/@babylonjs\/core\/Shaders\/.*\.js$/ },
      handler: (code) => ({
        code: code.replace(TEXT, (_, start, text, end) => start + withoutUnused(text) + end),
        map: null,
      }),
    },
  };
}

interface Branch {
  /** The line that begins it. */
  line: string;
  /** Null when only the shader's defines can tell. */
  holds: boolean | null;
  body: string[];
}

export function withoutUnused(text: string): string {
  const open: { branches: Branch[]; outer: string[] }[] = [];
  let out: string[] = [];
  for (const line of text.split("\n")) {
    const [, word, condition = ""] = /^\s*#(ifdef|ifndef|if|elif|else|endif)\b(.*)$/.exec(line) ?? [];
    if (!word) {
      out.push(line);
      continue;
    }
    if (word.startsWith("if")) open.push({ branches: [], outer: out });
    const block = open.at(-1);
    if (!block) return text; // ends what another file begins
    if (word === "endif") {
      open.pop();
      out = block.outer;
      out.push(...merged(block.branches, line));
    } else {
      out = [];
      block.branches.push({ line, holds: truth(word, condition), body: out });
    }
  }
  if (open.length > 0) return text;
  return out.join("\n") || "\n"; // for one without any text the engine would ask the server
}

function merged(branches: readonly Branch[], end: string): string[] {
  const lines: string[] = [];
  for (const { line, holds, body } of branches) {
    if (holds === false) continue;
    const isFirst = lines.length === 0;
    if (holds && isFirst) return body;
    lines.push(holds ? "#else" : isFirst ? line.replace("#elif", "#if") : line, ...body);
    if (holds) break;
  }
  return lines.length > 0 ? [...lines, end] : [];
}

function truth(word: string, condition: string): boolean | null {
  if (word === "else") return true;
  if (word === "ifdef") return isOn(condition.trim());
  if (word === "ifndef") return not(isOn(condition.trim()));
  return evaluate(condition.replace(/\/\/.*/, "").trim());
}

function evaluate(condition: string): boolean | null {
  for (const [operator, decides] of [
    ["||", true],
    ["&&", false],
  ] as const) {
    const parts = split(condition, operator);
    if (parts.length === 1) continue;
    const values = parts.map(evaluate);
    if (values.includes(decides)) return decides;
    return values.includes(null) ? null : !decides;
  }
  if (condition.startsWith("!")) return not(evaluate(condition.slice(1).trim()));
  if (condition.startsWith("(")) return evaluate(condition.slice(1, -1).trim());
  const define = /^defined\s*\(([^()]+)\)$/.exec(condition)?.[1] ?? condition;
  return isOn(define.trim());
}

/** At the operators that stand in no brackets. */
function split(condition: string, operator: string): string[] {
  const parts: string[] = [];
  let [start, depth] = [0, 0];
  for (let i = 0; i < condition.length; i++) {
    if (condition[i] === "(") depth++;
    if (condition[i] === ")") depth--;
    if (depth > 0 || !condition.startsWith(operator, i)) continue;
    parts.push(condition.slice(start, i).trim());
    start = i + operator.length;
  }
  return [...parts, condition.slice(start).trim()];
}

function isOn(define: string): false | null {
  return UNUSED.test(define) ? false : null;
}

function not(value: boolean | null): boolean | null {
  return value === null ? null : !value;
}
