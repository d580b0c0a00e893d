import { isFormFieldTarget } from '../../kernel/dom/isFormFieldTarget.ts';
import { dragByTouch, type FirstTouch } from './touchDrag.ts';

/** Time after which a resting finger picks up an item, in milliseconds. If it rests longer, a menu opens. */
const restTime = 300;
/** Movement tolerance of a resting finger, in pixels. */
const tolerance = 8;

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
export function enableTouchDrags(root: HTMLElement, { getStart, arm }: TouchDragOptions, signal: AbortSignal): void {
  let touch: FirstTouch | undefined;
  let pressed: Element | undefined;
  let canDrag = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let endDrag: (() => void) | undefined;
  /** Events of the current press. Code that opens a menu for the press prevents the default of one of these events. */
  let pressEvents: Event[] = [];

  const reset = () => {
    clearTimeout(timer);
    touch = undefined;
    canDrag = false;
  };
  const start = ({ touches }: TouchEvent) => {
    reset();
    const [first] = touches;
    // If data has just moved an item away, the press was sent to it, but the touch wasn't.
    const target = pressEvents[0]?.target;
    if (touches.length !== 1 || !first || !(target instanceof Element)) return;
    // Browsers move touches to the nearest field, such as the check box of the row.
    const element = isFormFieldTarget(target) ? document.elementFromPoint(first.clientX, first.clientY) : target;
    // In text fields, a long press selects text.
    const startMode = element && !isFormFieldTarget(element) && getStart(element);
    if (!startMode) return;
    pressed = element;
    touch = first;
    canDrag = startMode === 'at once';
    if (!canDrag) timer = setTimeout(() => (canDrag = true), restTime);
  };
  const move = (event: TouchEvent) => {
    const now = event.touches[0];
    if (!touch || !now || event.touches.length !== 1) {
      reset();
      return;
    }
    const isFar = Math.hypot(now.clientX - touch.clientX, now.clientY - touch.clientY) > tolerance;
    if (!canDrag) {
      if (isFar) reset();
      return;
    }
    if (event.cancelable) event.preventDefault();
    if (!isFar) return;
    const from = touch;
    reset();
    if (pressEvents.some(({ defaultPrevented }) => defaultPrevented)) return;
    if (pressed) arm?.(pressed);
    endDrag = dragByTouch(from);
  };
  const options = { signal, passive: true };
  root.addEventListener('pointerdown', (event) => (pressEvents = [event]), options);
  root.addEventListener('contextmenu', (event) => pressEvents.push(event), options);
  root.addEventListener('touchstart', start, options);
  root.addEventListener('touchmove', move, { signal, passive: false });
  root.addEventListener('touchend', reset, options);
  root.addEventListener('touchcancel', reset, options);
  signal.addEventListener('abort', () => {
    reset();
    endDrag?.();
  });
}
