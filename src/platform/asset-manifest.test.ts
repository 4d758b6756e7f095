import { expect, test } from "vitest";
import { parseAssetManifest, versionedUrl } from "./asset-manifest";

const hashes = parseAssetManifest(
  [
    "root.txt\tRRRRRRRR",
    "\tno name",
    "",
    "/icons",
    "kılıç.webp\tab-_4567",
    "no tab",
    "/sfx/ambience/",
    "rain.ogg\t12345678",
  ].join("\n"),
);

test.each([
  { url: "/sfx/ambience/rain.ogg", versioned: "/sfx/ambience/rain.ogg?v=12345678" },
  { url: "/root.txt", versioned: "/root.txt?v=RRRRRRRR" },
  { url: `/icons/${encodeURIComponent("kılıç")}.webp`, versioned: "/icons/k%C4%B1l%C4%B1%C3%A7.webp?v=ab-_4567" },
  { url: "/icons/%.webp", versioned: "/icons/%.webp" },
  { url: "/icons/unknown.webp", versioned: "/icons/unknown.webp" },
  { url: "/root.txt?x=1", versioned: "/root.txt?x=1" },
  { url: "/root.txt#a", versioned: "/root.txt#a" },
  { url: "//host/root.txt", versioned: "//host/root.txt" },
  { url: "https://host/root.txt", versioned: "https://host/root.txt" },
  { url: "root.txt", versioned: "root.txt" },
])("$url", ({ url, versioned }) => {
  expect(versionedUrl(url, hashes)).toBe(versioned);
  expect(versionedUrl(url, new Map())).toBe(url);
});
