// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { sessionTokenStore } from "#platform/server/session-stores";
import { AccountWindow } from "./account-settings";

const DEVICE = "d".repeat(64);
const reload = vi.fn();
let answers: Record<string, [status: number, body: object]>;
let sent: { path: string; body: Record<string, unknown> }[];

beforeEach(() => {
  localStorage.setItem("mmo_device", DEVICE);
  sessionTokenStore.set("t1");
  reload.mockClear();
  vi.spyOn(location, "reload").mockImplementation(reload);
  vi.stubGlobal("confirm", () => true);
  sent = [];
  const devices = [
    { id: 1, label: "Telefon", current: false, lastUsedAt: Date.now() },
    { id: 2, label: "", current: true, lastUsedAt: Date.now() },
  ];
  answers = {
    "/api/account": [200, { username: "ayla", email: null }],
    "/api/account/devices": [200, { remembered: true, devices }],
  };
  vi.stubGlobal("fetch", async (address: string, { body }: { body: string }) => {
    const path = new URL(address).pathname;
    sent.push({ path, body: JSON.parse(body) });
    const [status, answer] = answers[path] ?? [200, {}];
    return new Response(JSON.stringify(answer), { status });
  });
  document.body.replaceChildren();
  new AccountWindow(document.body).open();
});

const bodyOf = (path: string) => sent.findLast((request) => request.path === path)?.body;
const fill = (name: string, text: string) => {
  document.querySelector<HTMLInputElement>(`[name=${name}]`)!.value = text;
};
const press = (label: string) =>
  vi.waitFor(() => {
    const button = [...document.querySelectorAll("button")].find(({ textContent }) => textContent === label);
    if (!button || button.disabled) throw new Error(`"${label}" cannot be pressed: ${document.body.textContent}`);
    button.click();
  });
const shows = (text: string) => vi.waitFor(() => expect(document.body.textContent).toContain(text));

test("after a password change the window goes on with the new session and device", async () => {
  answers["/api/account/password"] = [200, { token: "t2", deviceToken: "e".repeat(64) }];
  fill("acc-old", "eski");
  fill("acc-new", "yeni-sifre");
  await press("Şifreyi Değiştir");
  await shows("İki yeni şifre aynı değil");
  expect(bodyOf("/api/account/password")).toBeUndefined();

  fill("acc-new2", "yeni-sifre");
  await press("Şifreyi Değiştir");
  await shows("diğer cihazlardaki oturumlar kapatıldı");
  expect(bodyOf("/api/account/password")).toEqual({ token: "t1", oldPassword: "eski", newPassword: "yeni-sifre" });
  expect(bodyOf("/api/account/devices")).toEqual({ token: "t2" });
  expect(localStorage.getItem("mmo_device")).toBe("e".repeat(64));
});

test("whoever opens the window next finds no password typed in", () => {
  const fields = [...document.querySelectorAll<HTMLInputElement>("input[type=password]")];
  for (const field of fields) field.value = "gizli";
  document.querySelector<HTMLElement>(".pp-close")!.click();
  expect(fields.map(({ value }) => value).join("")).toBe("");
});

test("another device is signed out alone, this one ends the session", async () => {
  await press("Çıkışını yap");
  await vi.waitFor(() => expect(bodyOf("/api/account/devices/revoke")).toEqual({ token: "t1", id: 1 }));
  expect(reload).not.toHaveBeenCalled();
  await press("Bu cihazdan çık");
  await vi.waitFor(() => expect(reload).toHaveBeenCalled());
  expect(bodyOf("/api/logout")).toEqual({ token: "t1", device: DEVICE });
  expect(sessionTokenStore.get()).toBeNull();
});

test("a refused sign-out everywhere leaves this device signed in", async () => {
  answers["/api/account/logout-all"] = [500, { message: "Şu an olmuyor" }];
  await press("Tüm Cihazlardan Çık");
  await shows("Şu an olmuyor");
  expect([sessionTokenStore.get(), localStorage.getItem("mmo_device")]).toEqual(["t1", DEVICE]);
  expect(reload).not.toHaveBeenCalled();
});

test("an account is deleted only after the typed word", async () => {
  const alert = vi.fn();
  vi.stubGlobal("alert", alert);
  answers["/api/account/delete/status"] = [200, { pending: false, dueAt: 0, graceDays: 30 }];
  answers["/api/account/delete/request"] = [200, { message: "İsteğin alındı" }];
  await press("Hesabımı sil…");
  expect(document.body.textContent, "the server has not told the term yet").toContain("hesabın bir süre bekler");
  await shows("hesabın 30 gün bekler");
  fill("accdel-word", "evet");
  await press("Hesabımı kalıcı olarak sil");
  await shows("Onay için kutuya SİL yazmalısın.");
  expect(bodyOf("/api/account/delete/request")).toBeUndefined();

  fill("accdel-pass", "gizli");
  fill("accdel-word", " sil ");
  await press("Hesabımı kalıcı olarak sil");
  await vi.waitFor(() => expect(reload).toHaveBeenCalled());
  expect(bodyOf("/api/account/delete/request")).toEqual({ token: "t1", password: "gizli", confirm: " sil " });
  expect(alert).toHaveBeenCalledWith("İsteğin alındı");
});
