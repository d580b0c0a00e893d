import { dragByTouch, type FirstTouch } from './touchDrag.ts';

/** A finger that rests so long, in milliseconds, takes an item up. Menus open for those that rest on. */
const rest = 300;
/** So far a finger may stray, in pixels, and still rests. */
const slack = 8;

export interface TouchDragOptions {
  /**
   * Whether a finger drags from here at once, or only after a rest, since others scroll; undefined where it never does. Places for the
   * first need `touch-action: none`.
   */
  getStart(target: Element): 'at once' | 'rested' | undefined;
  /** Makes draggable what the finger is on. Before that, browsers would begin a drag of their own where menus are asked for. */
  arm?(target: Element): void;
}

/** Has fingers drag in an element what a mouse can drag there. */
export function followTouchDrags(root: HTMLElement, { getStart, arm }: TouchDragOptions, signal: AbortSignal): void {
  let touch: FirstTouch | undefined;
  let isRested = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let endDrag: (() => void) | undefined;
  /** Code that opens a menu for the finger prevents the default of one of these. */
  let presses: Event[] = [];

  const forget = () => {
    clearTimeout(timer);
    touch = undefined;
    isRested = false;
  };
  const start = ({ touches, target }: TouchEvent) => {
    forget();
    const [first] = touches;
    const way = target instanceof Element && getStart(target);
    if (touches.length !== 1 || !first || !way) return;
    touch = first;
    isRested = way === 'at once';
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
