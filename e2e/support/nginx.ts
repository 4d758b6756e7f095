/**
 * The game as the README tells others to run it: its nginx lines and its command, with another folder and other ports.
 */

import { execSync, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, readFileSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { inject } from "vitest";
import { until } from "./enter-world";
import { freePort } from "./free-port";
import { neededProgram } from "./programs";

const README = readFileSync("README.md", "utf8");
const [SITE] = /^ {4}upstream zevra .*\n(?: {4}.*\n)+/m.exec(README)!;
const [, DEPLOY] = /^ {4}(npm run deploy .*)$/m.exec(README)!;

export interface WebServer {
  url: string;
  /** Folder that it hands out. */
  root: string;
  /** The server's log of requests. */
  log(): string;
  stop(): Promise<void>;
}

export async function startNginx(gameServer: string): Promise<WebServer> {
  const folder = mkdtempSync(`${inject("page")}-nginx-`);
  const root = join(folder, "site");
  execSync(replaceAll(DEPLOY!, { "/srv/zevra": `"${root}"` }), { stdio: ["ignore", "ignore", "inherit"] });
  const port = await freePort(); // chosen after the build, during which another program could take it
  const site = replaceAll(SITE!, {
    "127.0.0.1:4000": new URL(gameServer).host,
    "listen 80": `listen ${port}`,
    "/srv/zevra": `"${root}"`,
    "/opt/zevra-online/nginx.conf": `"${resolve("nginx.conf")}"`,
  });
  const log = join(folder, "access.log");
  const temporary = ["client_body", "proxy", "fastcgi", "uwsgi", "scgi"].map(
    (kind) => `${kind}_temp_path "${folder}/${kind}";`,
  );
  const settings = `
    ${process.getuid?.() === 0 ? "user root;" : ""}
    daemon off; pid "${folder}/pid"; error_log stderr;
    events {}
    http { include /etc/nginx/mime.types; access_log "${log}"; ${temporary.join(" ")}
    ${site} }`;
  writeFileSync(join(folder, "nginx.conf"), settings);
  const words = ["-e", "stderr", "-p", folder, "-c", join(folder, "nginx.conf")];
  const nginx = spawn(neededProgram("nginx"), words, { stdio: ["ignore", "ignore", "inherit"] });
  const url = `http://127.0.0.1:${port}`;
  await until(() => fetch(url, { method: "HEAD" }).catch(() => null));
  return {
    url,
    root,
    log: () => readFileSync(log, "utf8"),
    async stop() {
      nginx.kill();
      await once(nginx, "exit");
    },
  };
}

function replaceAll(text: string, others: Readonly<Record<string, string>>): string {
  return Object.entries(others).reduce((changed, [known, other]) => {
    if (!changed.includes(known)) throw new Error(`The README no longer has ${known}.`);
    return changed.replaceAll(known, other);
  }, text);
}
