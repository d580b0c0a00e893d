import { dragByTouch, type FirstTouch } from './touchDrag.ts';

/** A finger that rests so long, in milliseconds, takes an item up. Menus open for those that rest on. */
const rest = 300;
/** So far a finger may stray, in pixels, and still rests. */
const slack = 8;

export interface TouchDragOptions {
  /** Whether a finger drags from here at once, without a rest. Such places need `touch-action: none`. */
  isHandle(target: Element): boolean;
  /** Makes draggable what the finger is on, if it may be dragged. */
  arm(target: Element): void;
}

/** Has fingers drag in an element what a mouse can drag there. */
export function followTouchDrags(root: HTMLElement, { isHandle, arm }: TouchDragOptions, signal: AbortSignal): void {
  let touch: FirstTouch | undefined;
  let isRested = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let endDrag: (() => void) | undefined;
  /** Whoever opens a menu for the finger prevents the default of one of these. */
  let presses: Event[] = [];

  const forget = () => {
    clearTimeout(timer);
    touch = undefined;
    isRested = false;
  };
  const start = ({ touches, target }: TouchEvent) => {
    forget();
    const [first] = touches;
    if (touches.length !== 1 || !first || !(target instanceof Element)) return;
    touch = first;
    isRested = isHandle(target);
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
    arm(from.target);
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
