const EVENTS = ["pointerdown", "pointermove", "pointerup"];
const LEFT = 1;

/**
 * Reports every press and release of the left mouse button. While another button is held, such as the right one that
 * turns the camera, browsers report them as `pointermove`, not as `pointerdown` and `pointerup`.
 */
export function onLeftButton(
  target: EventTarget,
  act: (event: PointerEvent, isDown: boolean) => void,
  capture = false,
): void {
  const listener = (event: Event) => {
    const { button, buttons } = event as PointerEvent;
    if (button === 0) act(event as PointerEvent, (buttons & LEFT) !== 0);
  };
  for (const type of EVENTS) target.addEventListener(type, listener, capture);
}
