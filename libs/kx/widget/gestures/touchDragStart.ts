import { dragByTouch, type FirstTouch } from './touchDrag.ts';

/** Time after which a resting finger picks up an item, in milliseconds. If it rests longer, a menu opens. */
const rest = 300;
/** Movement tolerance of a resting finger, in pixels. */
const slack = 8;

export interface TouchDragOptions {
  /**
   * Returns whether a finger can drag from here immediately, or only after resting, because other movements scroll.
   * Undefined if it can't drag from here. Elements that can be dragged immediately need `touch-action: none`.
   */
  getStart(target: Element): 'at once' | 'rested' | undefined;
  /**
   * Makes the element below the finger draggable. If it were draggable earlier, a long press would start a native drag
   * instead of opening a menu.
   */
  arm?(target: Element): void;
}

/** Lets fingers drag everything in an element that a mouse can drag. */
export function followTouchDrags(root: HTMLElement, { getStart, arm }: TouchDragOptions, signal: AbortSignal): void {
  let touch: FirstTouch | undefined;
  let isRested = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let endDrag: (() => void) | undefined;
  /** Events of the current press. Code that opens a menu for the press prevents the default of one of these events. */
  let presses: Event[] = [];

  const forget = () => {
    clearTimeout(timer);
    touch = undefined;
    isRested = false;
  };
  const start = ({ touches, target }: TouchEvent) => {
    forget();
    const [first] = touches;
    const directions = target instanceof Element && getStart(target);
    if (touches.length !== 1 || !first || !directions) return;
    touch = first;
    isRested = directions === 'at once';
    if (!isRested) timer = setTimeout(() => (isRested = true), rest);
  };
  const move = (event: TouchEvent) => {
    const now = event.touches[0];
    if (!touch || !now || event.touches.length !== 1) {
      forget();
      return;
    }
    const isFar = Math.hypot(now.clientX - touch.clientX, now.clientY - touch.clientY) > slack;
    if (!isRested) {
      if (isFar) forget();
      return;
    }
    if (event.cancelable) event.preventDefault();
    if (!isFar) return;
    const from = touch;
    forget();
    if (presses.some(({ defaultPrevented }) => defaultPrevented) || !(from.target instanceof Element)) return;
    arm?.(from.target);
    endDrag = dragByTouch(from);
  };
  const options = { signal, passive: true };
  root.addEventListener('pointerdown', (event) => (presses = [event]), options);
  root.addEventListener('contextmenu', (event) => presses.push(event), options);
  root.addEventListener('touchstart', start, options);
  root.addEventListener('touchmove', move, { signal, passive: false });
  root.addEventListener('touchend', forget, options);
  root.addEventListener('touchcancel', forget, options);
  signal.addEventListener('abort', () => {
    forget();
    endDrag?.();
  });
}
