// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { ServerApi } from "./server-api";

test.each([
  { answer: "", isSaved: true },
  { answer: "OK", isSaved: true },
  { answer: "<h1>Otel ağına hoş geldin</h1>", isSaved: false },
  { answer: '{"ok":tr', isSaved: false },
])("neither a web page nor half an answer is a success: $answer", async ({ answer, isSaved }) => {
  vi.stubGlobal("fetch", async () => new Response(answer));
  const saving = ServerApi.setEmail("t1", "eski", "ayla@posta.com");
  await (isSaved ? saving : expect(saving).rejects.toThrow("Sunucuya ulaşılamadı"));
  vi.unstubAllGlobals();
});

test("a server that refuses in a plain word is believed", async () => {
  vi.stubGlobal("fetch", async () => new Response("Unauthorized", { status: 401 }));
  await expect(ServerApi.location("t1")).rejects.toMatchObject({ status: 401, message: "Sunucu hatası (401)" });
  vi.unstubAllGlobals();
});
