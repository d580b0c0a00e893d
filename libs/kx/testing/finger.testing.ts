/** A point on an element, as fractions of its width and height. Defaults to the center. */
type Place = readonly [element: Element, x?: number, y?: number];

function locate([element, x = 0.5, y = 0.5]: Place) {
  const { left, top, width, height } = element.getBoundingClientRect();
  const [clientX, clientY] = [left + width * x, top + height * y];
  return { clientX, clientY, pageX: clientX + scrollX, pageY: clientY + scrollY };
}

/** Puts a finger down on an element. `move` returns whether the browser may scroll. */
export function putFingerDown(...from: Place) {
  const [target] = from;
  const pointer = { pointerType: 'touch', isPrimary: true, bubbles: true, cancelable: true };
  let position = locate(from);
  const send = (type: string): boolean => {
    const touch = new Touch({ identifier: 1, target, ...position });
    const touches = type === 'touchstart' || type === 'touchmove' ? [touch] : [];
    const init = { touches, changedTouches: [touch], bubbles: true, cancelable: true };
    return target.dispatchEvent(new TouchEvent(type, init));
  };
  target.dispatchEvent(new PointerEvent('pointerdown', { ...pointer, ...position }));
  send('touchstart');
  return {
    move(...to: Place): boolean {
      position = locate(to);
      target.dispatchEvent(new PointerEvent('pointermove', { ...pointer, ...position }));
      return send('touchmove');
    },
    lift(): void {
      target.dispatchEvent(new PointerEvent('pointerup', { ...pointer, ...position }));
      send('touchend');
    },
    /** Simulates an interruption, such as an incoming call. */
    cancel(): void {
      send('touchcancel');
    },
  };
}
