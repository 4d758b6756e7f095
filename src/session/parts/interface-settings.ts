/** Applies the options of display and camera, at the start and at every change. */
import { appendEl } from "#platform/page/elements";
import type { SettingsState } from "#platform/settings/settings-store";
import { fpsText } from "#session/fps-text";
import type { LoadedWorld } from "#session/load-map";
import type { WorldSession } from "#session/session-state";
import { setInterfaceScale } from "#ui/frame/interface-scale";
import type { ViewParts } from "./build-views";

const PING_EVERY_MS = 3000;
const FPS_EVERY_MS = 500;

export interface FpsMeter {
  /** @frame */
  frame(now: number): void;
}

export function followInterfaceSettings(session: WorldSession, world: LoadedWorld, { hud }: ViewParts): FpsMeter {
  const { settings, camera, engine } = world;
  const meter = appendEl("div", "fps-meter", hud.root);
  let ping: number | null = null;
  let pingTimer: ReturnType<typeof setInterval> | undefined;

  const askPing = () => {
    if (session.ended) return;
    if (session.connection.isDown) ping = null;
    session.connection.ping((ms) => {
      ping = ms;
    });
  };

  const apply = (state: Readonly<SettingsState>) => {
    const { uiScale, camSens: sens, invertY, maxZoom, showNames, showFps } = state;
    setInterfaceScale(uiScale);
    camera.setFeel({ sens, invertY, maxZoom });
    hud.root.classList.toggle("hide-names", !showNames);
    meter.hidden = !showFps;
    if (showFps === (pingTimer !== undefined)) return;
    clearInterval(pingTimer);
    pingTimer = undefined;
    if (!showFps) return;
    askPing();
    pingTimer = setInterval(askPing, PING_EVERY_MS);
  };
  apply(settings.state);
  settings.onChange(apply);
  // A phone may have been turned or unfolded.
  addEventListener("resize", () => setInterfaceScale(settings.state.uiScale));

  let frames = 0;
  let shownAt: number | null = null;
  let shown = "";
  return {
    frame(now) {
      frames++;
      if (meter.hidden || (shownAt !== null && now - shownAt < FPS_EVERY_MS)) return;
      const fps = shownAt === null ? engine.getFps() : (frames * 1000) / (now - shownAt);
      frames = 0;
      shownAt = now;
      const text = fpsText(fps, ping);
      if (text === shown) return;
      shown = text;
      meter.textContent = text;
    },
  };
}
