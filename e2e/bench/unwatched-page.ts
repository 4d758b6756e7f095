/**
 * A phone's page that takes as much memory as a player's. The usual test driver watches the network of its pages, and
 * the browser then keeps a copy of everything that they have fetched: 20 to 40 MB.
 */

import { setTimeout as wait } from "node:timers/promises";
import type { Browser, CDPSession } from "playwright-core";
import { SIZES } from "../support/game";

const LOOK_AGAIN_MS = 200;

interface Answer {
  id?: number;
  error?: { message: string };
  result: { result?: { value: never }; exceptionDetails?: { text: string; exception?: { description?: string } } };
}

export class UnwatchedPage {
  private readonly answers = new Map<number, (answer: Answer) => void>();
  private asked = 0;

  private constructor(
    private readonly browser: CDPSession,
    private readonly sessionId: string,
    private readonly browserContextId: string,
  ) {
    browser.on("Target.receivedMessageFromTarget", ({ message }) => {
      const answer: Answer = JSON.parse(message);
      if (answer.id !== undefined) this.answers.get(answer.id)?.(answer);
    });
  }

  /** `prepare` runs in the page before the game does. */
  static async open(browser: Browser, url: string, prepare: readonly (() => void)[]): Promise<UnwatchedPage> {
    const session = await browser.newBrowserCDPSession();
    const { browserContextId } = await session.send("Target.createBrowserContext");
    const { targetId } = await session.send("Target.createTarget", { url: "about:blank", browserContextId });
    const { sessionId } = await session.send("Target.attachToTarget", { targetId });
    const page = new UnwatchedPage(session, sessionId, browserContextId);
    const { viewport, deviceScaleFactor, isMobile: mobile } = SIZES.phone;
    await page.send("Page.enable");
    await page.send("Emulation.setDeviceMetricsOverride", { ...viewport, deviceScaleFactor, mobile });
    await page.send("Emulation.setTouchEmulationEnabled", { enabled: true });
    for (const script of prepare) {
      await page.send("Page.addScriptToEvaluateOnNewDocument", { source: `(${script})()` });
    }
    await page.send("Page.navigate", { url });
    return page;
  }

  async send(method: string, params: object = {}): Promise<Answer["result"]> {
    const id = ++this.asked;
    const answered = new Promise<Answer>((done) => this.answers.set(id, done));
    const message = JSON.stringify({ id, method, params });
    await this.browser.send("Target.sendMessageToTarget", { sessionId: this.sessionId, message });
    const { error, result } = await answered;
    this.answers.delete(id);
    if (error) throw new Error(`${method}: ${error.message}`);
    return result;
  }

  /** Runs in the page, as if the player had just pressed something. */
  async run<T, V extends unknown[]>(act: (...values: V) => T, ...values: V): Promise<T> {
    const expression = `(${act})(...${JSON.stringify(values)})`;
    const { result, exceptionDetails } = await this.send("Runtime.evaluate", {
      expression,
      returnByValue: true,
      userGesture: true,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result?.value as T;
  }

  async waitUntil<V extends unknown[]>(reached: (...values: V) => boolean, ...values: V): Promise<void> {
    while (!(await this.run(reached, ...values))) await wait(LOOK_AGAIN_MS);
  }

  async close(): Promise<void> {
    await this.browser.send("Target.disposeBrowserContext", { browserContextId: this.browserContextId });
    await this.browser.detach();
  }
}
