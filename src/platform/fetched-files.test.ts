import { afterEach, expect, test, vi } from "vitest";
import { fetchAhead, takeFetched } from "./fetched-files";

afterEach(() => void vi.unstubAllGlobals());

test("a file crosses the line once, for whoever comes first", async () => {
  const asked = vi.fn(async (path: string) => new Response(path, { status: path === "/gone" ? 404 : 200 }));
  vi.stubGlobal("fetch", asked);
  const text = async (path: string) => {
    const bytes = await takeFetched(path);
    return bytes && new TextDecoder().decode(bytes);
  };

  const coming = fetchAhead("/tree");
  expect(await text("/tree"), "still on its way").toBe("/tree");
  await coming;
  expect(await text("/tree"), "nobody keeps it any longer").toBeNull();
  await fetchAhead("/tree");
  expect(await text("/stone"), "its owner loads it by himself").toBeNull();
  await fetchAhead("/stone");
  await fetchAhead("/gone");
  expect(await text("/gone")).toBeNull();
  expect(asked.mock.calls.map(([path]) => path)).toEqual(["/tree", "/gone"]);
});
