// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { ServerApi } from "#platform/server/server-api";
import { showLoginScreen } from "./login-screens";

const field = (name: string) => document.querySelector<HTMLInputElement>(`[name=${name}]`)!;

/** Returns whether the browser would go on to submit the form, which signs in. */
function pressEnter(name: string, repeat = false): boolean {
  return field(name).dispatchEvent(
    new KeyboardEvent("keydown", { key: "Enter", repeat, bubbles: true, cancelable: true }),
  );
}

test("Enter after the e-mail address registers instead of signing in", () => {
  vi.spyOn(ServerApi, "status").mockResolvedValue({} as never);
  const register = vi.spyOn(ServerApi, "register").mockReturnValue(new Promise(() => {}));
  void showLoginScreen(document.body, null);
  expect(["username", "password", "email"].map((name) => pressEnter(name))).toEqual([true, true, true]);

  field("username").value = "ayla_1";
  field("password").value = "uzun-sifre";
  field("email").value = "ayla@example.org";
  expect(["email", "consent"].map((name) => pressEnter(name))).toEqual([false, false]);
  expect(document.querySelector(".form-error")?.textContent).toContain("işaretlemelisin");
  field("consent").checked = true;
  expect(pressEnter("consent", true)).toBe(false);
  expect(register).not.toHaveBeenCalled();
  expect(pressEnter("email")).toBe(false);
  expect(register).toHaveBeenCalledExactlyOnceWith("ayla_1", "uzun-sifre", "ayla@example.org");
  expect(pressEnter("password")).toBe(true);
});
