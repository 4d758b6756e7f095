/**
 * Plays the Android app around the page: the same two bridge objects and the same events. It really fetches and checks
 * the files, but keeps only their hashes. Like a phone it has bars around the page, opens a keyboard for every text
 * field, and names its server with a slash at the end. Its fields may be changed at any time to bring the page into trouble.
 */

import type {
  AssetResult,
  AssetScan,
  DeployManifest,
  DeviceStatus,
  Insets,
  ShellEvent,
  ZevraNativeBridge,
  ZevraSessionBridge,
} from "#shared/protocol/shell-bridge";

const STATE_KEY = "fake-shell";
/** The results of this many ms are reported in one event. */
const BATCH_MS = 200;
/** Space for the status bar with the camera, and for the navigation buttons. Both stay at their end of a turned phone. */
const BARS: Readonly<Record<"upright" | "flat", Insets>> = {
  upright: { top: 36, right: 0, bottom: 48, left: 0 },
  flat: { top: 24, right: 48, bottom: 0, left: 36 },
};
/** Share of the screen's height that the keyboard covers. */
const KEYBOARD = { upright: 0.45, flat: 0.55 };
const KEYBOARD_OPENS_MS = 60;
const TEXT_FIELD = "input:not([type=checkbox], [type=radio], [type=range]), textarea";

interface ShellState {
  buildId: string;
  failed: string[];
  deviceToken: string;
  /** Size of each stored file by its hash. */
  stored: Record<string, number>;
}

export class FakeShell implements ZevraNativeBridge {
  version = 1;
  insets: Insets;
  device: DeviceStatus = { freeBytes: 8e9, minFreeBytes: 3e8, net: "wifi", metered: false };
  /** Set it to make all downloads fail with this error. */
  trouble: AssetResult["error"] | null = null;
  /** Set to false to play a damaged key store: it still returns its token, but stores no other. */
  keepsTokens = true;
  /** Set it to play a cache between app and server that answers with this old manifest. */
  cached: DeployManifest | null = null;
  /** Set to false to play a shell that changes to a new build only when the app is restarted. */
  changesBuildAtOnce = true;
  readonly session: ZevraSessionBridge;
  private readonly state: ShellState;
  private readonly fetches = new Map<string, AbortController>();
  private results: AssetResult[] = [];
  /** The manifest of the last scan. Downloads use it, so that they fetch exactly the files that were planned. */
  private scanned: Promise<DeployManifest> | null = null;
  private running: string;
  private readonly held = matchMedia("(orientation: portrait)");

  constructor(
    private readonly server: string,
    private readonly storage: Storage,
  ) {
    const fresh: ShellState = { buildId: "", failed: [], deviceToken: "", stored: {} };
    this.state = { ...fresh, ...JSON.parse(storage.getItem(STATE_KEY) ?? "{}") };
    this.running = this.state.buildId;
    this.session = {
      get: () => this.state.deviceToken,
      set: (token) => this.keepsTokens && this.keep({ deviceToken: token }),
      clear: () => this.keep({ deviceToken: "" }),
    };
    this.insets = BARS[this.way];
    this.held.addEventListener("change", () => {
      this.insets = BARS[this.way];
      this.post({ type: "insets", insets: this.insets });
    });
    for (const change of ["focusin", "focusout"]) {
      document.addEventListener(change, () => setTimeout(() => this.moveKeyboard(), KEYBOARD_OPENS_MS));
    }
  }

  private get way(): "upright" | "flat" {
    return this.held.matches ? "upright" : "flat";
  }

  private moveKeyboard(): void {
    const isOpen = document.activeElement?.matches(TEXT_FIELD);
    this.post({ type: "keyboard", height: isOpen ? Math.round(innerHeight * KEYBOARD[this.way]) : 0 });
  }

  /** Sends the page an event of the phone, such as its back button, keyboard or insets. */
  post(event: ShellEvent): void {
    (globalThis as { __zevraEvent?: (json: string) => void }).__zevraEvent?.(JSON.stringify(event));
  }

  info(): string {
    const { version: shell, running: buildId, insets } = this;
    const { failed } = this.state;
    const server = `${this.server}/`;
    return JSON.stringify({ shell, version: `${shell}.0`, buildId, failed, server, debug: true, insets });
  }

  ready(): void {}

  clearFailed(): void {
    this.keep({ failed: [] });
  }

  openExternal(address: string): void {
    console.info("Opened outside:", address);
  }

  exitApp(): void {
    console.info("The app closes");
  }

  log(line: string): void {
    console.info("Shell log:", line);
  }

  async update(): Promise<void> {
    try {
      const manifest = await this.manifest();
      if (manifest.minShell > this.version) {
        this.post({ type: "update", state: "failed", reason: "shell" });
        return;
      }
      const sizes = manifest.code.map((path) => manifest.files[path]![0]);
      const total = sizes.reduce((sum, size) => sum + size, 0);
      let done = 0;
      for (const path of manifest.code) {
        await this.store(manifest, path);
        done += manifest.files[path]![0];
        this.post({ type: "update", state: "progress", done, total });
      }
      this.keep({ buildId: manifest.buildId });
      if (this.changesBuildAtOnce) this.running = manifest.buildId;
      this.post({ type: "update", state: "done" });
    } catch (failure) {
      console.info("Update failed:", failure);
      this.post({ type: "update", state: "failed" });
    }
  }

  async assetScan(id: number): Promise<void> {
    this.scanned = this.manifest();
    const manifest = await this.scanned.catch(() => null);
    const { stored } = this.state;
    const scan: AssetScan | null = manifest && {
      ...this.device,
      buildId: manifest.buildId,
      files: manifest.files,
      stored,
      trial: false,
    };
    this.post({ type: "assetScan", id, scan });
  }

  async assetFetch(path: string): Promise<void> {
    const abort = new AbortController();
    this.fetches.set(path, abort);
    try {
      if (this.trouble) throw new FetchTrouble(this.trouble);
      await this.store(await (this.scanned ?? this.manifest()), path, abort.signal);
      this.report({ path, ok: true });
    } catch (failure) {
      const error = failure instanceof FetchTrouble ? failure.kind : abort.signal.aborted ? "cancelled" : "net";
      this.report({ path, ok: false, error });
    }
    this.fetches.delete(path);
  }

  assetCancel(): void {
    for (const abort of this.fetches.values()) abort.abort();
  }

  assetRemove(id: number, hashes: string): void {
    this.remove(id, JSON.parse(hashes));
  }

  assetClear(id: number): void {
    this.remove(id, Object.keys(this.state.stored));
  }

  private remove(id: number, hashes: readonly string[]): void {
    const stored = { ...this.state.stored };
    let bytes = 0;
    for (const hash of hashes) {
      bytes += stored[hash] ?? 0;
      delete stored[hash];
    }
    this.keep({ stored });
    this.post({ type: "assetRemoved", id, files: hashes.length, bytes });
  }

  private async manifest(): Promise<DeployManifest> {
    if (this.cached) return this.cached;
    const response = await fetch(`${this.server}/app-manifest.json`, { cache: "no-store" });
    return response.json();
  }

  /** Fails if the file's size or hash differs from the manifest. */
  private async store(manifest: DeployManifest, path: string, signal?: AbortSignal): Promise<void> {
    const [size, hash] = manifest.files[path] ?? [0, ""];
    const response = await fetch(`${this.server}/${path}`, { signal });
    const content = await response.arrayBuffer();
    const digest = new Uint8Array(await crypto.subtle.digest("SHA-256", content));
    const found = Array.from(digest.subarray(0, 8), (byte) => byte.toString(16).padStart(2, "0")).join("");
    if (!response.ok || content.byteLength !== size || found !== hash) throw new FetchTrouble("file");
    this.keep({ stored: { ...this.state.stored, [hash]: size } });
  }

  private report(result: AssetResult): void {
    if (this.results.length === 0) {
      setTimeout(() => {
        const { results } = this;
        this.results = [];
        this.post({ type: "assets", ...this.device, partial: 0, results });
      }, BATCH_MS);
    }
    this.results.push(result);
  }

  private keep(change: Partial<ShellState>): true {
    Object.assign(this.state, change);
    this.storage.setItem(STATE_KEY, JSON.stringify(this.state));
    return true;
  }
}

class FetchTrouble extends Error {
  constructor(readonly kind: NonNullable<AssetResult["error"]>) {
    super(kind);
  }
}
