/**
 * The engine joins up to 300 kB of text for each shader, most of it for what a material doesn't use, and reads it all
 * to leave that out. Here the text is joined and read once for all shaders of a kind, and the engine gets only the part
 * that the defines of a shader ask for.
 * @engine Its test fails when this no longer fits.
 */

import type { _IProcessingOptions } from "@babylonjs/core/Engines/Processors/shaderProcessingOptions";
import { ProcessIncludes } from "@babylonjs/core/Engines/Processors/shaderProcessor";
import { ShaderStore } from "@babylonjs/core/Engines/shaderStore";
import { Effect } from "@babylonjs/core/Materials/effect";

/** Lines, or the branches of a condition: the first that holds counts. */
type Part = string | readonly Branch[];

interface Branch {
  /** As "#ifdef FOG" or "#else". */
  condition: string;
  parts: readonly Part[];
}

/** Defined names; null when only the engine knows whether a name is defined. */
type Defines = Map<string, true | null>;

/** Names that the engine or the browser sets, whatever the defines say. */
const SET_BY_ENGINE = /^(GL_|__|WEBGL|IS_NDC|USE_REVERSE|USE_EXACT)/;

/** Matches anywhere in a line, even in a comment, because the engine does so, too. */
const CONDITION = /^(.*;)?([^;]*#(if|elif|else|endif).*)/;
const DEFINE = /^\s*#define (\w+)/;
const DEFINED = /^(!?)defined\s*\((\w+)\)$/;

const shaders = new Map<string, readonly Part[]>();

/** Once, by the entry point, before any engine exists. */
export function readShadersOnce(): void {
  const prepare = Effect.prototype._processShaderCodeAsync;
  Effect.prototype._processShaderCodeAsync = function (processor, ...rest) {
    const { supportsUniformBuffers } = this._engine;
    const usual = processor ?? this._engine._getShaderProcessor(0);
    if (!usual) return prepare.call(this, processor, ...rest); // `NullEngine` has no shader code
    const own = Object.create(usual);
    own.preProcessShaderCode = (code: string) =>
      activeShaderCode(code, this.defines, this.getIndexParameters(), supportsUniformBuffers);
    return prepare.call(this, own, ...rest);
  };
}

/** `code`: as the engine stores it. `repeats`: how often some of its parts are repeated. */
export function activeShaderCode(code: string, defines: string, repeats: unknown, uniformBuffers: boolean): string {
  const key = JSON.stringify(repeats) + code;
  let parts = shaders.get(key);
  if (!parts) {
    parts = readParts(joinIncludes(code, repeats, uniformBuffers).split("\n").values());
    shaders.set(key, parts);
  }
  const names = defines.matchAll(/#define (\w+)/g);
  const lines: string[] = [];
  writeParts(parts, new Map([...names].map(([, name]) => [name!, true])), true, lines);
  return lines.join("\n");
}

function joinIncludes(code: string, indexParameters: unknown, supportsUniformBuffers: boolean): string {
  let joined = code;
  const includesShadersStore = ShaderStore.IncludesShadersStore;
  const options = { indexParameters, supportsUniformBuffers, includesShadersStore };
  ProcessIncludes(code, options as _IProcessingOptions, (whole: string) => {
    joined = whole;
  });
  return joined;
}

/** Reads up to the end of the branch, and writes the condition that follows into `end`. */
function readParts(lines: Iterator<string>, end = { condition: "" }): Part[] {
  const parts: Part[] = [];
  let text: string[] = [];
  const add = (...next: Part[]) => {
    if (text.length > 0) parts.push(text.join("\n"));
    text = [];
    parts.push(...next);
  };
  end.condition = "";
  for (let next = lines.next(); !next.done; next = lines.next()) {
    const line = next.value;
    const [, before, condition, kind] = (line.includes("#") && CONDITION.exec(line)) || [];
    if (before) text.push(before);
    if (kind === "if") add(readBranches(lines, condition!));
    else if (condition) {
      if (kind !== "endif") end.condition = condition;
      break;
    } else if (DEFINE.test(line)) add(line);
    else text.push(line);
  }
  add();
  return parts;
}

function readBranches(lines: Iterator<string>, first: string): Branch[] {
  const branches: Branch[] = [];
  const next = { condition: first };
  while (next.condition) {
    const { condition } = next;
    branches.push({ condition, parts: readParts(lines, next) });
  }
  return branches;
}

/** `isActive`: not behind a condition that is left to the engine. */
function writeParts(parts: readonly Part[], defines: Defines, isActive: boolean, lines: string[]): void {
  for (const part of parts) {
    if (typeof part !== "string") {
      writeBranches(part, defines, isActive, lines);
      continue;
    }
    lines.push(part);
    const name = DEFINE.exec(part)?.[1];
    if (name && !defines.get(name)) defines.set(name, isActive || null);
  }
}

function writeBranches(branches: readonly Branch[], defines: Defines, isActive: boolean, lines: string[]): void {
  let isOpen = false;
  for (const { condition, parts } of branches) {
    const holds = test(condition, defines);
    if (holds === false) continue;
    if (!holds) lines.push(isOpen ? condition : condition.replace("#elif", "#if"));
    else if (isOpen) lines.push("#else");
    isOpen ||= !holds;
    writeParts(parts, defines, isActive && !isOpen, lines);
    if (holds) break;
  }
  if (isOpen) lines.push("#endif");
}

/** Null when only the engine can decide. */
function test(condition: string, defines: Defines): boolean | null {
  const [directive = "", ...words] = condition.split("//")[0]!.trim().split(/\s+/);
  const isDefined = (name: string) => {
    if (SET_BY_ENGINE.test(name)) return null;
    return defines.get(name) ?? (defines.has(name) ? null : false);
  };
  if (directive === "#else") return true;
  if (directive === "#ifdef") return isDefined(words[0]!);
  if (directive === "#ifndef") return not(isDefined(words[0]!));
  const terms = words.join(" ");
  if (terms.includes("||")) return null;
  const answers = terms.split("&&").map((term) => {
    const [, negated, name] = DEFINED.exec(term.trim()) ?? [];
    if (!name) return null;
    return negated ? not(isDefined(name)) : isDefined(name);
  });
  if (answers.includes(false)) return false;
  return answers.includes(null) ? null : true;
}

function not(holds: boolean | null): boolean | null {
  return holds === null ? null : !holds;
}
