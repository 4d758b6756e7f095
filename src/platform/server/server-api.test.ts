// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { ServerApi } from "./server-api";

test.each([
  { answer: "", isSaved: true },
  { answer: "<h1>Otel ağına hoş geldin</h1>", isSaved: false },
  { answer: '{"ok":tr', isSaved: false },
])("a success has no body or a whole one: $answer", async ({ answer, isSaved }) => {
  vi.stubGlobal("fetch", async () => new Response(answer));
  const saving = ServerApi.setEmail("t1", "eski", "ayla@posta.com");
  await (isSaved ? saving : expect(saving).rejects.toThrow("Sunucuya ulaşılamadı"));
  vi.unstubAllGlobals();
});
