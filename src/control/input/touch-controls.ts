/**
 * Touch controls: a stick, a ring of buttons, and gestures on the world that turn the camera, zoom and tap. They all
 * use the same `InputState` as keys and mouse.
 */
import type { ArcRotateCamera } from "@babylonjs/core/Cameras/arcRotateCamera";
import { appendEl } from "#platform/page/elements";
import { CLASS_ICONS, HUD_ICONS, svgIcon, TOUCH_ICONS } from "#platform/page/line-icons";
import type { ClassId } from "#shared/protocol/words";
import { badgeCount } from "./badge-count";
import { toggleFullscreen } from "./full-screen";
import type { InputState } from "./input-state";
import type { ActionId } from "./key-bindings";
import { focusGame } from "./key-focus";
import { endPress, isPressTooMany } from "./touch-clicks";
import { isTouchTap, orbitByDrag, pinchRadius, quantizeStick, withinRadius } from "./touch-gestures";
import "./touch-controls.css";

export interface TouchControlsOptions {
  host: HTMLElement;
  canvas: HTMLCanvasElement;
  camera: ArcRotateCamera;
  input: InputState;
  onTap(x: number, y: number): void;
  /** Further buttons that open the chat, in windows that cover the round chat button. */
  chatButtons: readonly HTMLElement[];
  /** Called every 200 ms, as are the next two. */
  canInteract(): boolean;
  mounted(): boolean;
  cls(): ClassId | "";
  camFeel(): { sens: number; invertY: boolean };
}

interface Finger {
  x: number;
  y: number;
  startX: number;
  startY: number;
  startedAt: number;
  mayTap: boolean;
}

const POLL_MS = 200;
const DRAG_PX = 10;
/** Pixels that a finger moves to turn the camera by one radian. */
const TOUCH_ORBIT_SPEED = 180;
/**
 * A tap within this many button widths of the attack button's centre has missed the button: it is no tap on the world.
 */
const ATTACK_GUARD = 1.55;
const PORTRAIT = "(max-aspect-ratio: 20/21)";
const ZOOM = { min: 4, max: 15 };
const TILT = { min: 0.3, max: 1.42 };

const TOUCH_MENU_EXTRAS = [
  { id: "options", label: "Ayarlar", press: () => clickOn(".hud-gear") },
  { id: "help", label: "Yardım", press: () => clickOn(".onb-help-btn") },
  { id: "emote", label: "Hareketler", press: () => clickOn(".onb-emote-btn") },
  { id: "full", label: "Tam ekran", press: () => void toggleFullscreen() },
] as const;

/** Create it after all windows. While the controls are on, the body has the class `touch-ui`. */
export class TouchControls {
  private readonly root: HTMLElement;
  private readonly stickZone: HTMLElement;
  private readonly stickBase: HTMLElement;
  private readonly stickKnob: HTMLElement;
  private readonly attack: HTMLElement;
  private readonly mount: HTMLElement;
  private readonly interact: HTMLElement;
  private readonly chatButtons: readonly HTMLElement[];
  private readonly portraitHint: HTMLElement;
  /** A media query, because reading the window's size would force a layout of the whole page. */
  private readonly portrait = matchMedia(PORTRAIT);

  private readonly listening = new AbortController();

  private on = false;
  private poll: ReturnType<typeof setInterval> | undefined;
  private stick: { id: number; x: number; y: number } | null = null;
  private readonly fingers = new Map<number, Finger>();
  private pinch: { spread: number; radius: number } | null = null;
  private dragged = false;
  private unread = 0;
  private shownClass: ClassId | "" = "";

  constructor(private readonly options: TouchControlsOptions) {
    this.root = appendEl("div", "touch-controls", options.host);
    this.root.hidden = true;
    this.root.addEventListener("contextmenu", (event) => event.preventDefault());

    this.stickZone = appendEl("div", "tc-stick-zone", this.root);
    this.stickBase = appendEl("div", "tc-stick-base", this.stickZone);
    this.stickBase.hidden = true;
    this.stickKnob = appendEl("div", "tc-stick-knob", this.stickBase);
    appendEl("span", "tc-stick-hint", this.stickZone, "Hareket"); // shown where the stick rests

    const right = appendEl("div", "tc-right", this.root);
    this.attack = roundButton(right, "tc-attack", "Saldır");
    const target = roundButton(right, "tc-target", "Sonraki hedef", TOUCH_ICONS.target);
    this.mount = roundButton(right, "tc-mount", "Binek", HUD_ICONS.mount);
    this.interact = roundButton(right, "tc-interact", "Al / Konuş");
    this.interact.hidden = true;
    appendEl("span", null, this.interact, "Al");
    appendEl("span", "tc-or", this.interact, "/");
    appendEl("span", null, this.interact, "Konuş");

    const top = appendEl("div", "tc-top", this.root);
    const chat = roundButton(top, "tc-chat", "Sohbet", TOUCH_ICONS.chat, 22);
    this.chatButtons = [chat, ...options.chatButtons];
    const menu = roundButton(top, "tc-menu", "Menü", HUD_ICONS.menu, 22);
    this.portraitHint = appendEl("div", "tc-portrait", this.root, "Daha iyi oynamak için telefonu yan çevir.");
    this.portraitHint.hidden = true;

    this.wireStick();
    holdButton(this.attack, (held) => options.input.setTouchAttack(held));
    this.wireTap(target, "targetNext");
    this.wireTap(this.mount, "mount");
    this.wireTap(this.interact, "interact");
    for (const button of this.chatButtons) {
      button.onclick = () => this.setChatOpen(!document.body.classList.contains("tc-chat-open"));
    }
    menu.onclick = () => this.setMenuOpen(!document.body.classList.contains("tc-menu-open"));
    this.addMenuExtras();
    this.wireSkillSlots();
    this.wireCanvas();
    this.watchChat();
    this.portrait.addEventListener("change", () => this.updatePortrait(), this.listening);
  }

  get enabled(): boolean {
    return this.on;
  }

  dispose(): void {
    this.setEnabled(false);
    this.listening.abort();
    this.root.remove();
  }

  setEnabled(on: boolean): void {
    if (on === this.on) return;
    this.on = on;
    this.root.hidden = !on;
    document.body.classList.toggle("touch-ui", on);
    if (on) {
      this.poll = setInterval(() => this.refresh(), POLL_MS);
      this.refresh();
    } else {
      clearInterval(this.poll);
      this.letGo();
    }
    this.updatePortrait();
  }

  /** Closes the chat and the menu; false if neither was open. */
  escape(): boolean {
    const { classList } = document.body;
    const isChatOpen = classList.contains("tc-chat-open");
    const wasOpen = isChatOpen || classList.contains("tc-menu-open");
    this.setMenuOpen(false);
    if (isChatOpen) this.setChatOpen(false);
    return wasOpen;
  }

  /** Opens the chat if it is closed, before the player types. */
  showChat(): void {
    if (this.on && !document.body.classList.contains("tc-chat-open")) this.setChatOpen(true);
  }

  private letGo(): void {
    const { input } = this.options;
    this.escape();
    this.fingers.clear();
    this.pinch = null;
    this.releaseStick();
    input.setTouchAttack(false);
    for (const action of ["targetNext", "mount", "interact"] as const) input.setTouchHeld(action, false);
    for (const button of this.root.querySelectorAll(".down")) button.classList.remove("down");
  }

  private refresh(): void {
    const { canInteract, mounted, cls } = this.options;
    let near = false;
    try {
      near = canInteract();
    } catch {
      // After an error there is nothing to interact with.
    }
    // Writing the same value would still cause a style recalculation.
    if (this.interact.hidden === near) this.interact.hidden = !near;
    this.mount.classList.toggle("active", mounted());
    const own = cls();
    if (own === "" || own === this.shownClass) return;
    this.shownClass = own;
    this.attack.dataset.cls = own;
    this.attack.replaceChildren(svgIcon(CLASS_ICONS[own] ?? CLASS_ICONS.warrior, 38));
  }

  private wireStick(): void {
    const zone = this.stickZone;
    zone.addEventListener("pointerdown", (event) => {
      if (!this.on || this.stick) return;
      event.preventDefault();
      zone.setPointerCapture(event.pointerId);
      this.stick = { id: event.pointerId, x: event.clientX, y: event.clientY };
      const corner = zone.getBoundingClientRect();
      this.stickBase.style.left = `${event.clientX - corner.left}px`;
      this.stickBase.style.top = `${event.clientY - corner.top}px`;
      this.stickBase.hidden = false;
      zone.classList.add("active");
      this.moveStick(event);
    });
    zone.addEventListener("pointermove", (event) => this.moveStick(event));
    const release = (event: PointerEvent) => {
      if (event.pointerId === this.stick?.id) this.releaseStick();
    };
    zone.addEventListener("pointerup", release);
    zone.addEventListener("pointercancel", release);
    zone.addEventListener("lostpointercapture", release);
  }

  private moveStick(event: PointerEvent): void {
    if (event.pointerId !== this.stick?.id) return;
    const pose = quantizeStick(event.clientX - this.stick.x, event.clientY - this.stick.y);
    this.stickKnob.style.transform = `translate(${pose.knobX.toFixed(1)}px, ${pose.knobY.toFixed(1)}px)`;
    this.options.input.setStick(pose.right, pose.forward);
  }

  private releaseStick(): void {
    this.stick = null;
    this.stickBase.hidden = true;
    this.stickZone.classList.remove("active");
    this.options.input.setStick(0, 0);
  }

  /** The action also stays held while the finger is down, so that the interact button keeps picking up loot. */
  private wireTap(button: HTMLElement, action: ActionId): void {
    const { input } = this.options;
    button.addEventListener("pointerdown", (event) => {
      event.preventDefault();
      this.setMenuOpen(false); // the menu would cover the window that opens now
      button.classList.add("down");
      input.press(action);
      input.setTouchHeld(action, true);
    });
    const release = () => {
      button.classList.remove("down");
      input.setTouchHeld(action, false);
    };
    button.addEventListener("pointerup", release);
    button.addEventListener("pointercancel", release);
    button.addEventListener("pointerleave", release);
  }

  private setMenuOpen(open: boolean): void {
    if (open && document.body.classList.contains("tc-chat-open")) this.setChatOpen(false);
    document.body.classList.toggle("tc-menu-open", open);
  }

  private setChatOpen(open: boolean): void {
    if (open) this.setMenuOpen(false);
    document.body.classList.toggle("tc-chat-open", open);
    for (const button of this.chatButtons) button.classList.toggle("active", open);
    this.showUnread(0);
    if (open) this.options.input.press("chat");
    else focusGame();
  }

  private showUnread(count: number): void {
    this.unread = count;
    for (const button of this.chatButtons) {
      button.classList.toggle("unread", count > 0);
      button.dataset.count = badgeCount(count);
    }
  }

  private watchChat(): void {
    const log = document.querySelector(".chat-log");
    if (!log) return;
    const observer = new MutationObserver((changes) => {
      if (!this.on || document.body.classList.contains("tc-chat-open")) return;
      const added = changes.reduce((sum, { addedNodes }) => sum + addedNodes.length, 0);
      if (added > 0) this.showUnread(this.unread + added);
    });
    observer.observe(log, { childList: true });
    this.listening.signal.addEventListener("abort", () => observer.disconnect());
  }

  private addMenuExtras(): void {
    const bar = this.options.host.querySelector(".hud-buttons");
    if (!bar) return;
    bar.addEventListener("click", () => this.setMenuOpen(false));
    for (const { id, label, press } of TOUCH_MENU_EXTRAS) {
      if (id === "full" && !document.fullscreenEnabled) continue; // iPhones have no full screen
      const button = appendEl("button", "hud-btn tc-extra", bar);
      button.dataset.id = id;
      button.dataset.label = label;
      button.ariaLabel = label;
      button.append(svgIcon(TOUCH_ICONS[id]));
      button.onclick = press;
    }
  }

  /**
   * Translates a touch on a slot of the skill bar into what the slot listens to. For skills that is a `mousedown`, at
   * once. Items also get a `click`, and only when the finger is lifted: a long press removes the item from its slot, and
   * must not use it up first. A finger that has slid off by a slot's width takes its press back, as on a button.
   */
  private wireSkillSlots(): void {
    const onPress = (event: PointerEvent) => {
      const slot = event.target instanceof Element && event.target.closest<HTMLElement>(".skillbar .skill");
      if (!this.on || !slot || event.pointerType === "mouse") return;
      event.preventDefault();
      slot.classList.add("tc-down");
      const { clientX, clientY, pointerId } = event;
      const mouse = { bubbles: true, cancelable: true, button: 0, clientX, clientY };
      const waits = slot.dataset.touchMenu !== undefined;
      const press = () => {
        slot.dispatchEvent(new MouseEvent("mousedown", mouse));
        if (waits) slot.dispatchEvent(new MouseEvent("click", mouse));
      };
      if (!waits) press();
      else endPress(); // else the browser would click once more
      const release = (up: PointerEvent) => {
        if (up.pointerId !== pointerId) return;
        slot.classList.remove("tc-down");
        removeEventListener("pointerup", release, true);
        removeEventListener("pointercancel", release, true);
        const { width } = slot.getBoundingClientRect();
        const isOnSlot = up.type === "pointerup" && withinRadius(up.clientX, up.clientY, clientX, clientY, width);
        if (waits && isOnSlot && !slot.classList.contains("touch-lifted")) press();
      };
      addEventListener("pointerup", release, true);
      addEventListener("pointercancel", release, true);
    };
    const { signal } = this.listening;
    this.options.host.addEventListener("pointerdown", onPress, { capture: true, passive: false, signal });
  }

  private wireCanvas(): void {
    const { canvas } = this.options;
    const eager = { passive: false, signal: this.listening.signal };
    canvas.addEventListener("pointerdown", (event) => this.fingerDown(event), eager);
    canvas.addEventListener("pointermove", (event) => this.fingerMove(event), eager);
    canvas.addEventListener("pointerup", (event) => this.fingerUp(event, true), eager);
    canvas.addEventListener("pointercancel", (event) => this.fingerUp(event, false), eager);
    // Prevents browser gestures: after a quick drag, browsers treat the next tap on a button as part of a swipe.
    const noGesture = (event: TouchEvent) => {
      if (this.on && event.cancelable) event.preventDefault();
    };
    for (const area of [canvas, this.stickZone]) area.addEventListener("touchstart", noGesture, eager);
  }

  private fingerDown(event: PointerEvent): void {
    if (!this.on || event.pointerType === "mouse") return;
    event.preventDefault();
    if (document.body.classList.contains("tc-menu-open")) {
      this.setMenuOpen(false);
      return;
    }
    this.options.canvas.setPointerCapture(event.pointerId);
    const { clientX: x, clientY: y, timeStamp: startedAt } = event;
    if (this.fingers.size === 0) this.dragged = false;
    this.fingers.set(event.pointerId, { x, y, startX: x, startY: y, startedAt, mayTap: !isPressTooMany() });
    this.measurePinch();
    if (this.pinch) this.dragged = true;
  }

  /** Call it whenever a finger comes or leaves: only the first two count. */
  private measurePinch(): void {
    this.pinch = this.fingers.size < 2 ? null : { spread: this.spread(), radius: this.options.camera.radius };
  }

  private fingerMove(event: PointerEvent): void {
    const finger = this.fingers.get(event.pointerId);
    if (!this.on || !finger) return;
    event.preventDefault();
    const dx = event.clientX - finger.x;
    const dy = event.clientY - finger.y;
    finger.x = event.clientX;
    finger.y = event.clientY;
    const { camera } = this.options;
    if (this.pinch && this.fingers.size >= 2) {
      const { lowerRadiusLimit: lowest, upperRadiusLimit: highest } = camera;
      const { radius, spread } = this.pinch;
      camera.radius = pinchRadius(radius, spread, this.spread(), lowest ?? ZOOM.min, highest ?? ZOOM.max);
      return;
    }
    this.dragged ||= Math.hypot(finger.x - finger.startX, finger.y - finger.startY) > DRAG_PX;
    if (!this.dragged) return;
    const { sens, invertY } = this.options.camFeel();
    const divisor = TOUCH_ORBIT_SPEED / Math.min(4, Math.max(0.1, sens || 1));
    const { lowerBetaLimit: lowest, upperBetaLimit: highest } = camera;
    const turned = orbitByDrag(camera, dx, invertY ? -dy : dy, divisor, lowest ?? TILT.min, highest ?? TILT.max);
    camera.alpha = turned.alpha;
    camera.beta = turned.beta;
  }

  private fingerUp(event: PointerEvent, isLifted: boolean): void {
    const finger = this.fingers.get(event.pointerId);
    if (!finger) return;
    this.fingers.delete(event.pointerId);
    this.measurePinch();
    const { clientX: x, clientY: y } = event;
    const travel = Math.hypot(x - finger.startX, y - finger.startY);
    const isTap = isLifted && finger.mayTap && this.on && !this.dragged && this.fingers.size === 0;
    if (isTap && isTouchTap(event.timeStamp - finger.startedAt, travel) && !this.isMissedBlow(x, y)) {
      this.options.onTap(x, y);
    }
  }

  private isMissedBlow(x: number, y: number): boolean {
    const { left, top, width, height } = this.attack.getBoundingClientRect();
    return withinRadius(x, y, left + width / 2, top + height / 2, width * ATTACK_GUARD);
  }

  private spread(): number {
    const [a, b] = this.fingers.values();
    return a && b ? Math.hypot(a.x - b.x, a.y - b.y) : 0;
  }

  private updatePortrait(): void {
    this.portraitHint.hidden = !this.on || !this.portrait.matches;
  }
}

function roundButton(host: HTMLElement, className: string, label: string, icon?: string, size?: number): HTMLElement {
  const button = appendEl("button", `tc-btn ${className}`, host);
  button.ariaLabel = label;
  if (icon) button.append(svgIcon(icon, size));
  return button;
}

function holdButton(button: HTMLElement, onHold: (held: boolean) => void): void {
  button.addEventListener("pointerdown", (event) => {
    event.preventDefault();
    button.setPointerCapture(event.pointerId);
    button.classList.add("down");
    onHold(true);
  });
  const release = () => {
    button.classList.remove("down");
    onHold(false);
  };
  button.addEventListener("pointerup", release);
  button.addEventListener("pointercancel", release);
  button.addEventListener("lostpointercapture", release);
}

function clickOn(selector: string): void {
  document.querySelector<HTMLElement>(selector)?.click();
}
