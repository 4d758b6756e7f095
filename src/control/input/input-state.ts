/**
 * Combines keys, mouse and touch: how the player wants to move, whether the attack is held, which action was pressed.
 * The rest of the game needn't know which device it came from.
 */
import { isFinger } from "./finger";
import { type ActionId, isBindable, isWindowAction, type KeyBindings, keyBindings } from "./key-bindings";
import { takesTyping } from "./key-focus";
import { onLeftButton } from "./left-button";

interface PendingClick {
  x: number;
  y: number;
  at: number;
  timer: ReturnType<typeof setTimeout>;
}

/** A press that is shorter and moves less than this is a click on the ground; any other is an attack. */
const CLICK = { ms: 170, px: 6 };

const MOVE_ACTIONS: ReadonlySet<string> = new Set(["moveForward", "moveBack", "moveLeft", "moveRight"]);
/** Keys with which browsers scroll, search, open menus or move the focus. */
const PAGE_KEYS = /^(.|Tab|F\d+)$/u;

/** The callbacks get coordinates in page pixels. */
export class InputState {
  /** `released`: a key was let go. */
  onChange: ((released?: boolean) => void) | null = null;
  onAttackChange: (() => void) | null = null;
  onAction: ((action: ActionId) => void) | null = null;
  /** If it returns true, a left press doesn't attack at once, because it may become a click on the ground. */
  deferAttack: ((x: number, y: number) => boolean) | null = null;
  onGroundClick: ((x: number, y: number) => void) | null = null;
  onBlur: (() => void) | null = null;

  private readonly down = new Set<string>();
  private readonly touchHeld = new Set<ActionId>();
  private readonly stick = { right: 0, forward: 0 };
  private readonly keyAxes = { right: 0, forward: 0 };
  private mouseAttack = false;
  private touchAttack = false;
  private pending: PendingClick | null = null;

  constructor(
    target: EventTarget,
    canvas: HTMLCanvasElement,
    private readonly keys: KeyBindings = keyBindings(),
  ) {
    target.addEventListener("keydown", (event) => this.keyDown(event as KeyboardEvent));
    target.addEventListener("keyup", (event) => this.keyUp(event as KeyboardEvent));
    target.addEventListener("blur", () => {
      this.clear();
      this.onBlur?.();
    });
    // After the Escape that leaves full screen, Chromium sends no `keyup` for held keys.
    target.addEventListener("fullscreenchange", () => {
      if (!document.fullscreenElement) this.releaseKeys();
    });
    onLeftButton(target, (event, isDown) => {
      if (!isDown) this.leftUp(event);
      else if (event.target === canvas && !isFinger(event)) this.leftDown(event);
    });
    keys.onChange(() => {
      this.onChange?.();
      this.onAttackChange?.();
    });
  }

  /** The stick of the touch controls. */
  get isStickPushed(): boolean {
    return this.stick.right !== 0 || this.stick.forward !== 0;
  }

  /** Each from -1 to 1. Reuses its result. */
  get axes(): Readonly<{ right: number; forward: number }> {
    if (this.isStickPushed) return this.stick;
    this.keyAxes.right = Number(this.held("moveRight")) - Number(this.held("moveLeft"));
    this.keyAxes.forward = Number(this.held("moveForward")) - Number(this.held("moveBack"));
    return this.keyAxes;
  }

  get attackHeld(): boolean {
    return this.mouseAttack || this.touchAttack || this.held("attack");
  }

  actionHeld(action: ActionId): boolean {
    return this.touchHeld.has(action) || this.held(action);
  }

  setStick(right: number, forward: number): void {
    if (this.stick.right === right && this.stick.forward === forward) return;
    this.stick.right = right;
    this.stick.forward = forward;
    this.onChange?.();
  }

  setTouchAttack(on: boolean): void {
    if (this.touchAttack === on) return;
    this.touchAttack = on;
    this.onAttackChange?.();
  }

  setTouchHeld(action: ActionId, on: boolean): void {
    if (on) this.touchHeld.add(action);
    else this.touchHeld.delete(action);
  }

  /** Does the same as pressing the action's key. */
  press(action: ActionId): void {
    this.onAction?.(action);
  }

  /** Releases everything without calling the callbacks. */
  clear(): void {
    this.dropPendingClick();
    this.down.clear();
    this.touchHeld.clear();
    this.stick.right = this.stick.forward = 0;
    this.mouseAttack = this.touchAttack = false;
  }

  private held(action: ActionId): boolean {
    const keys = this.keys.bindings[action]; // called in every frame: destructuring would allocate
    return (keys[0] !== null && this.down.has(keys[0])) || (keys[1] !== null && this.down.has(keys[1]));
  }

  private keyDown(event: KeyboardEvent): void {
    // Escape also works in text fields, where it closes the window around them.
    if (event.metaKey || (event.code !== "Escape" && takesTyping(event.target))) return;
    const action = this.keys.action(event.code);
    if (this.isShortcut(event, action)) return;
    if (isGamesAlone(event, action)) event.preventDefault();
    if (this.down.has(event.code)) return;
    this.down.add(event.code);
    if (action === null) return;
    // Ignores repeats: Enter closes the chat field, and while it is still held, its repeats arrive in the world.
    if (!this.tellHold(action) && !event.repeat) this.onAction?.(action);
  }

  /**
   * Browser shortcuts such as Ctrl+C (copy) and Ctrl+5 (change the tab) must not open a window or use up a potion. If
   * the player has bound Ctrl itself to an action, they do count as game keys.
   */
  private isShortcut({ code, ctrlKey, altKey }: KeyboardEvent, action: ActionId | null): boolean {
    const isBrowsers = isWindowAction(action) || code.startsWith("Digit");
    if (!ctrlKey || altKey || !isBrowsers) return false; // AltGr is reported as Ctrl and Alt together
    return this.keys.action("ControlLeft") === null && this.keys.action("ControlRight") === null;
  }

  private keyUp(event: KeyboardEvent): void {
    if (event.key === "Alt") event.preventDefault(); // Firefox would open its menu bar
    if (event.key === "Meta") {
      this.releaseKeys(); // while Command is held, macOS sends no `keyup` for other keys
      return;
    }
    if (!this.down.delete(event.code)) return;
    const action = this.keys.action(event.code);
    if (action !== null) this.tellHold(action, true);
  }

  private releaseKeys(): void {
    this.down.clear();
    this.onChange?.();
    this.onAttackChange?.();
  }

  /** Calls the callbacks of held actions (walking, attacking). Returns false for all other actions. */
  private tellHold(action: ActionId, released = false): boolean {
    if (isMoveAction(action)) this.onChange?.(released);
    else if (action === "attack") this.onAttackChange?.();
    else return false;
    return true;
  }

  private leftDown(event: PointerEvent): void {
    if (this.mouseAttack || this.pending) return;
    const { clientX: x, clientY: y } = event;
    if (!this.deferAttack?.(x, y)) {
      this.startMouseAttack();
      return;
    }
    const timer = setTimeout(() => this.startMouseAttack(), CLICK.ms);
    this.pending = { x, y, at: event.timeStamp, timer };
  }

  private leftUp(event: PointerEvent): void {
    const click = this.pending;
    this.dropPendingClick();
    if (this.mouseAttack) {
      this.mouseAttack = false;
      this.onAttackChange?.();
    }
    // Compares the events' own times: on a busy page, the timer may run before a release that happened earlier.
    if (click && isShortClick(event.timeStamp - click.at, event.clientX - click.x, event.clientY - click.y)) {
      this.onGroundClick?.(event.clientX, event.clientY);
    }
  }

  private startMouseAttack(): void {
    this.mouseAttack = true;
    this.onAttackChange?.();
  }

  private dropPendingClick(): void {
    if (this.pending) clearTimeout(this.pending.timer);
    this.pending = null;
  }
}

/** Whether the browser's own action for this key has to be prevented. */
function isGamesAlone({ key, code, ctrlKey, altKey }: KeyboardEvent, action: ActionId | null): boolean {
  if (ctrlKey || !isBindable(code)) return false;
  return action !== null || (!altKey && PAGE_KEYS.test(key));
}

function isShortClick(ms: number, dx: number, dy: number): boolean {
  return ms < CLICK.ms && Math.hypot(dx, dy) <= CLICK.px;
}

function isMoveAction(action: ActionId): boolean {
  return MOVE_ACTIONS.has(action);
}
