/**
 * Downloads all game files in advance. The shell does the downloading. This controller decides which files, when and
 * how many at once, and what happens after a failure.
 */

import type { AssetBatch, AssetResult, AssetScan, DeviceStatus } from "#shared/protocol/shell-bridge";
import {
  type DownloadItem,
  type DownloadPlan,
  onMobileData,
  planDownloads,
  retryDelay,
  spaceShort,
} from "./download-plan";
import { type DownloadSettings, isUpdateDownload, offerWanted, shouldResume } from "./download-settings";

export interface AssetBridge {
  scan(): Promise<AssetScan>;
  fetch(path: string): void;
  cancel(): void;
  remove(hashes: readonly string[]): Promise<{ files: number; bytes: number }>;
  clear(): Promise<{ files: number; bytes: number }>;
  onBatch(handler: (batch: AssetBatch) => void): void;
}

export interface DownloadEnvironment {
  bridge: AssetBridge;
  load(): DownloadSettings;
  save(settings: DownloadSettings): void;
  /** Clock in ms. */
  now(): number;
  later(run: () => void, ms: number): void;
}

type Phase = "idle" | "running" | "paused" | "done";
type StopReason = "" | "space" | "failed" | "metered";

export interface DownloadState {
  /** The stored files have been checked. */
  ready: boolean;
  phase: Phase;
  stop: StopReason;
  missingBytes: number;
  missingFiles: number;
  allBytes: number;
  haveBytes: number;
  failed: number;
  /** Downloads are waiting for the connection to return. */
  waiting: boolean;
  /** Everything was downloaded once, and only files of a newer build are missing. */
  update: boolean;
  storeBytes: number;
  device: DeviceStatus;
  /** Bytes of free space that the device lacks. */
  short: number;
}

/** `completed`: the last file has just been downloaded. */
export type DownloadListener = (state: DownloadState, completed: boolean) => void;

const PARALLEL_FETCHES = 3;
const FAILURES_UNTIL_WAITING = 3;
const MOST_TRIES = 5;

export class DownloadController {
  private saved: DownloadSettings;
  private plan: DownloadPlan | null = null;
  private queue: DownloadItem[] = [];
  /** The running downloads by path, in the order in which they were started. */
  private readonly inflight = new Map<string, DownloadItem>();
  private readonly tries = new Map<string, number>();
  private failedItems: DownloadItem[] = [];
  private phase: Phase = "idle";
  private stop: StopReason = "";
  private allBytes = 0;
  private haveBytes = 0;
  /** Bytes that the running downloads have received so far. */
  private partial = 0;
  private storeBytes = 0;
  private failsInARow = 0;
  /** No new download starts before this time. */
  private holdUntil = 0;
  private device: DeviceStatus = { freeBytes: 0, minFreeBytes: 0, net: "unknown", metered: false };
  private startedOnCell = false;
  private cancels = 0;
  /** The running check of the stored files, or the running removal. */
  private scanning: Promise<void> | null = null;
  private readonly listeners: DownloadListener[] = [];

  constructor(private readonly env: DownloadEnvironment) {
    this.saved = env.load();
    env.bridge.onBatch((batch) => this.onBatch(batch));
  }

  onChange(listener: DownloadListener): void {
    this.listeners.push(listener);
  }

  settings(): Readonly<DownloadSettings> {
    return this.saved;
  }

  state(): DownloadState {
    const missing = [...this.queue, ...this.inflight.values(), ...this.failedItems];
    const missingBytes = totalBytes(missing);
    const running = this.phase === "running";
    return {
      ready: this.plan !== null,
      phase: this.phase,
      stop: this.stop,
      missingBytes,
      missingFiles: missing.length,
      allBytes: this.allBytes,
      haveBytes: Math.min(this.allBytes, this.haveBytes + (running ? this.partial : 0)),
      failed: this.failedItems.length,
      waiting: running && this.failsInARow >= FAILURES_UNTIL_WAITING,
      update: this.plan !== null && isUpdateDownload(this.saved, this.plan.buildId, missingBytes),
      storeBytes: this.storeBytes,
      device: this.device,
      short: spaceShort(missingBytes, this.device),
    };
  }

  /** Checks the stored files again. Parallel calls share one check. */
  refresh(): Promise<void> {
    return this.scanning ?? this.occupy(this.scan());
  }

  offerDue(): boolean {
    return this.plan !== null && this.phase === "idle" && offerWanted(this.saved, this.state().missingBytes);
  }

  answerOffer(): void {
    this.setOffer(false);
  }

  /** Sets whether the player is asked, once, after entering the game. */
  setOffer(wanted: boolean): void {
    this.remember({ offerAnswered: !wanted });
  }

  /** Continues a download that was started before the page was closed. Returns whether it runs now. */
  async resumeIfWanted(): Promise<boolean> {
    await this.refresh();
    return this.phase === "idle" && shouldResume(this.saved, this.queue.length, this.device) && this.begin(false);
  }

  /**
   * `mayUseCell`: the player has agreed to use mobile data. Checked here, because the network may have changed since
   * the page showed it.
   */
  async start(mayUseCell = false): Promise<boolean> {
    const { cancels } = this;
    if (this.phase !== "running") await this.refresh();
    if (this.cancels !== cancels) return false;
    // Another click may have started it during the check.
    return this.phase === "running" || this.begin(true, mayUseCell);
  }

  pause(): void {
    if (this.phase !== "running") return;
    this.halt("paused");
    this.remember({ want: "pause" });
    this.emit();
  }

  cancel(): void {
    if (this.phase !== "running" && this.phase !== "paused") return;
    this.cancels += 1;
    this.halt("idle");
    this.remember({ want: "off" });
    this.emit();
  }

  /** Removes all stored files. Returns the freed bytes. */
  async clearCache(): Promise<number> {
    let freed = 0;
    const lookBefore = this.scanning?.catch(() => {});
    const clear = async () => {
      await lookBefore; // an earlier check would still list the files that are removed now
      this.halt("idle");
      this.remember({ want: "off", completeBuild: "" });
      ({ bytes: freed } = await this.env.bridge.clear());
      await this.scan();
    };
    await this.occupy(clear());
    return freed;
  }

  private occupy(work: Promise<void>): Promise<void> {
    const own = work.finally(() => {
      if (this.scanning === own) this.scanning = null;
      this.emit();
    });
    this.scanning = own;
    return own;
  }

  private emit(completed = false): void {
    const state = this.state();
    for (const listener of this.listeners) listener(state, completed);
  }

  private remember(change: Partial<DownloadSettings>): void {
    this.saved = { ...this.saved, ...change };
    this.env.save(this.saved);
  }

  private async scan(): Promise<void> {
    const scan = await this.env.bridge.scan();
    const plan = planDownloads(scan);
    const { freeBytes, minFreeBytes, net, metered } = scan;
    this.device = { freeBytes, minFreeBytes, net, metered };
    this.storeBytes = Object.values(scan.stored).reduce((sum, size) => sum + size, 0);
    if (plan.stale.length > 0) {
      const { bytes } = await this.env.bridge.remove(plan.stale);
      this.storeBytes = Math.max(0, this.storeBytes - bytes);
    }
    if (this.phase === "running") return; // a running download keeps its queue
    this.adopt(plan);
  }

  private adopt(plan: DownloadPlan): void {
    this.plan = plan;
    this.allBytes = plan.haveBytes + plan.missingBytes;
    this.haveBytes = plan.haveBytes;
    this.queue = [...plan.items];
    this.failedItems = [];
    this.tries.clear();
    if (this.phase !== "paused") {
      this.phase = this.restingPhase();
      this.stop = "";
    }
    const { want, completeBuild } = this.saved;
    if (plan.items.length > 0) {
      if (want === "pause") this.phase = "paused";
    } else if (want !== "off" || completeBuild !== plan.buildId) {
      this.remember({ want: "off", completeBuild: plan.buildId });
    }
  }

  private restingPhase(): Phase {
    return this.queue.length === 0 && (this.plan?.haveFiles ?? 0) > 0 ? "done" : "idle";
  }

  private begin(askedByPlayer: boolean, mayUseCell = true): boolean {
    if (!this.plan) return false;
    if (this.queue.length === 0) {
      this.phase = this.restingPhase();
      this.emit();
      return false;
    }
    if (spaceShort(totalBytes(this.queue), this.device) > 0) {
      this.phase = "idle";
      this.stop = "space";
      this.emit();
      return false;
    }
    if (onMobileData(this.device) && !mayUseCell) {
      this.halt("paused", "metered"); // continues only if the player agrees to use mobile data
      this.remember({ want: "pause" });
      this.emit();
      return false;
    }
    this.startedOnCell = onMobileData(this.device);
    if (askedByPlayer) this.remember({ want: "run", cellOk: this.startedOnCell });
    this.phase = "running";
    this.stop = "";
    this.partial = 0;
    this.failsInARow = 0;
    this.holdUntil = 0;
    this.pump();
    this.emit();
    return true;
  }

  private halt(phase: Phase, stop: StopReason = ""): void {
    this.env.bridge.cancel();
    this.queue.unshift(...this.inflight.values());
    this.inflight.clear();
    this.partial = 0;
    this.phase = phase;
    this.stop = stop;
  }

  private pump(): void {
    if (this.phase !== "running") return;
    const wait = this.holdUntil - this.env.now();
    if (wait > 0) {
      this.env.later(() => this.pump(), wait + 5);
      return;
    }
    const limit = this.failsInARow > 0 ? 1 : PARALLEL_FETCHES;
    while (this.inflight.size < limit) {
      const item = this.queue.shift();
      if (!item) break;
      this.inflight.set(item.path, item);
      this.env.bridge.fetch(item.path);
    }
    if (this.inflight.size === 0 && this.queue.length === 0) this.finish();
  }

  private finish(): void {
    this.partial = 0;
    if (this.failedItems.length > 0) {
      this.phase = "idle";
      this.stop = "failed";
      this.remember({ want: "off" });
      this.emit();
      return;
    }
    this.phase = "done";
    this.stop = "";
    this.remember({ want: "off", completeBuild: this.plan?.buildId ?? "" });
    this.emit(true);
  }

  private onBatch(batch: AssetBatch): void {
    const { freeBytes, minFreeBytes, net, metered, partial, results } = batch;
    this.device = { freeBytes, minFreeBytes, net, metered };
    this.partial = partial;
    for (const result of results) this.onResult(result);
    const isMissingSome = this.queue.length + this.inflight.size > 0;
    if (this.phase === "running" && isMissingSome && !this.startedOnCell && onMobileData(this.device)) {
      this.halt("paused", "metered");
      this.remember({ want: "pause" });
    }
    // The last file may arrive after the player has paused. Then nothing is left to resume.
    if (this.phase === "paused" && !isMissingSome && this.failedItems.length === 0) this.finish();
    this.pump();
    this.emit();
  }

  private onResult(result: AssetResult): void {
    if (result.ok) this.onFetched(result);
    else if (this.phase === "running" && result.error !== "cancelled") this.onFailed(result);
  }

  private onFetched({ path, already }: AssetResult): void {
    // After a pause, a cancelled download is back in the queue, but may still have finished.
    const item = this.inflight.get(path) ?? this.queue.find((queued) => queued.path === path);
    if (!item) return;
    if (!this.inflight.delete(path)) this.queue.splice(this.queue.indexOf(item), 1);
    if (!already) this.storeBytes += item.size;
    this.haveBytes += item.size;
    this.failsInARow = 0;
    this.holdUntil = 0;
  }

  private onFailed({ path, error }: AssetResult): void {
    const item = this.inflight.get(path);
    if (!item) return;
    this.inflight.delete(path);
    if (error === "space") {
      this.queue.unshift(item);
      this.halt("idle", "space");
      this.remember({ want: "off" });
      return;
    }
    const tries = (this.tries.get(path) ?? 0) + 1;
    this.tries.set(path, tries);
    if (error !== "net" || tries >= MOST_TRIES) {
      this.failedItems.push(item);
      return;
    }
    this.queue.push(item);
    this.failsInARow += 1;
    this.holdUntil = this.env.now() + retryDelay(this.failsInARow);
  }
}

function totalBytes(items: readonly DownloadItem[]): number {
  return items.reduce((sum, item) => sum + item.size, 0);
}
