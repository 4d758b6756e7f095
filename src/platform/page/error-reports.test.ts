// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";

const beacon = vi.fn();
const request = vi.fn();
let reports: typeof import("./error-reports");

beforeEach(async () => {
  vi.resetModules(); // each test starts like a new page
  beacon.mockReset().mockReturnValue(true);
  request.mockReset().mockRejectedValue(new Error("offline"));
  vi.stubGlobal("fetch", request);
  Object.assign(navigator, { sendBeacon: beacon });
  reports = await import("./error-reports");
});

test("a page reports four failures and no more", () => {
  for (let count = 0; count < 6; count++) reports.reportClientError("error", new RangeError(`${count}`));
  expect(beacon.mock.calls.map(([, body]) => JSON.parse(body).message)).toEqual(
    [0, 1, 2, 3].map((n) => `RangeError: ${n}`),
  );
});

test.each([
  { rule: "refuses", send: () => false },
  {
    rule: "fails",
    send: () => {
      throw new TypeError("too long");
    },
  },
])("where the beacon $rule, the report outlives the page as a request", ({ send }) => {
  beacon.mockImplementation(send);
  Object.assign(reports.pageFacts, { mobile: true, safe: true });
  reports.reportClientError("rejection", "yok", "ayrıntı");
  const [address, { body, ...options }] = request.mock.calls[0]!;
  expect(address).toBe(`${location.origin}/api/client-error`);
  expect(options).toEqual({ method: "POST", keepalive: true, mode: "no-cors" });
  expect(JSON.parse(body)).toMatchObject({ kind: "rejection", message: "yok", stack: "", detail: "ayrıntı" });
  expect(JSON.parse(body).screen).toMatch(/^\d+x\d+@[\d.]+ mobil güvenli$/);
});

test("a promise that fails unheard tells why", () => {
  reports.installErrorHooks();
  window.dispatchEvent(Object.assign(new Event("unhandledrejection"), { reason: new RangeError("weg") }));
  expect(JSON.parse(beacon.mock.lastCall![1]).message).toBe("RangeError: weg");
});
