import { relative, resolve } from "node:path";
import { expect, test, vi } from "vitest";
import { Outbox } from "./outbox";

test("a letter that opens an account lies outside the folder that the server hands out", async () => {
  const log = vi.spyOn(console, "log").mockReturnValue();
  await new Outbox().send("anne@example.com", "Şifre", "bağlantı");
  const [, file] = /: (.+)$/.exec(log.mock.calls[0]![0])!;
  expect(relative(resolve(), file!)).toMatch(/^\.\./);
});
