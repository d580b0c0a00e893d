import { findControl, isClickedBy, whenReleased } from './press.ts';

/** Time that users need to notice that something else has taken the place of their target, in milliseconds. */
const reactionTime = 400;

/** Remembers when the current row was removed, and another one took its place. */
export class Replacement {
  #time = Number.NEGATIVE_INFINITY;

  /** Whether keys may still be meant for the removed row. */
  get isUnexpected(): boolean {
    return performance.now() - this.#time < reactionTime;
  }

  note(): void {
    this.#time = performance.now();
  }

  /** Call this when the user has chosen the current row. */
  forget(): void {
    this.#time = Number.NEGATIVE_INFINITY;
  }
}

/**
 * Focuses the control that takes the place of a removed one. At first, it ignores keys that were meant for that one.
 */
export function focusReplacement(control: HTMLElement): void {
  const ignore = (event: KeyboardEvent) => {
    if (!isClickedBy(control, event.key)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  control.addEventListener('keydown', ignore, { capture: true, signal: AbortSignal.timeout(reactionTime) });
  control.focus({ preventScroll: true });
}

/** Events that can follow the start of a press. */
const pressEvents = ['touchstart', 'mousedown', 'pointerup', 'touchend', 'mouseup', 'click', 'contextmenu'] as const;

/** Prevents a press that has just started from having any effect. The user can still scroll with it. */
function ignorePress(start: PointerEvent): void {
  const ended = new AbortController();
  const ignore = (event: Event) => {
    event.stopImmediatePropagation();
    if (event instanceof MouseEvent) event.preventDefault();
  };
  for (const type of pressEvents) window.addEventListener(type, ignore, { capture: true, signal: ended.signal });
  whenReleased(() => ended.abort());
  start.stopImmediatePropagation();
}

/**
 * Call this before an element moves that the user hasn't moved. For a moment, presses are ignored if they would have
 * had another target before: another control in the element, or one inside instead of outside.
 */
export function ignoreMisdirectedPresses(element: Element): void {
  const before = element.getBoundingClientRect();
  const findTarget = (target: EventTarget | null) =>
    target instanceof Element && element.contains(target) ? (findControl(target) ?? target.closest('[role]')) : null;
  const checkPress = (event: PointerEvent) => {
    const { clientX, clientY, target } = event;
    const { left, top } = element.getBoundingClientRect();
    const aimed = document.elementFromPoint(clientX + left - before.left, clientY + top - before.top);
    if (findTarget(aimed) !== findTarget(target)) ignorePress(event);
  };
  window.addEventListener('pointerdown', checkPress, { capture: true, signal: AbortSignal.timeout(reactionTime) });
}
