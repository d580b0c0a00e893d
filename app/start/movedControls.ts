import type { Runtime } from 'vkcore';

const controls = 'main :is(a, button, input, label, textarea)';
/** Movement of the pointer that still counts as a tap, in pixels. */
const tolerance = 8;

interface Press {
  readonly control: Element;
  readonly top: number;
  readonly x: number;
  readonly y: number;
}

const topOf = (element: Element) => element.getBoundingClientRect().top;

/**
 * Completes taps on controls that move before the release. In forms, the tap itself moves them, because it takes the
 * focus from another field, whose list or hint then closes. Browsers send these controls no click.
 */
export function clickMovedControls({ ended }: Runtime): void {
  const options = { signal: ended, capture: true };
  let press: Press | undefined;
  const endPress = () => {
    press = undefined;
  };

  document.addEventListener(
    'pointerdown',
    ({ target, button, clientX: x, clientY: y }) => {
      const control = button === 0 && target instanceof Element ? target.closest(controls) : null;
      press = control ? { control, top: topOf(control), x, y } : undefined;
    },
    options,
  );
  document.addEventListener('pointercancel', endPress, options);
  document.addEventListener(
    'click',
    (event) => {
      if (press && event.composedPath().includes(press.control)) endPress();
    },
    options,
  );
  document.addEventListener(
    'mouseup',
    ({ clientX, clientY }) => {
      const pressed = press;
      if (!pressed || Math.hypot(clientX - pressed.x, clientY - pressed.y) > tolerance) return;
      // The browser's click follows immediately, if there is one.
      setTimeout(() => {
        if (press !== pressed) return;
        endPress();
        const { control, top } = pressed;
        if (!control.isConnected || topOf(control) === top) return;
        const click = { bubbles: true, cancelable: true, composed: true, view: window, detail: 1, clientX, clientY };
        control.dispatchEvent(new MouseEvent('click', click));
      });
    },
    options,
  );
}
