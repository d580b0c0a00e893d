/** Maximum time between a touch and the mouse and focus events that browsers send for it, in milliseconds. */
const recentDuration = 800;

/** Minimum duration of a long press, in milliseconds. Shorter touches are taps. */
export const PRESS_HOLD_THRESHOLD = 500;

/** Times of the last events of each kind, anywhere in the page. */
const lastEventTimes = {
  touchStart: Number.NEGATIVE_INFINITY,
  touchEnd: Number.NEGATIVE_INFINITY,
  pointer: Number.NEGATIVE_INFINITY,
  tab: Number.NEGATIVE_INFINITY,
};

type Input = keyof typeof lastEventTimes;

const isRecent = (input: Input) => performance.now() - lastEventTimes[input] < recentDuration;

function trackInput(input: Input, ...types: readonly string[]): void {
  const listener = () => {
    lastEventTimes[input] = performance.now();
  };
  for (const type of types) document.addEventListener(type, listener, { capture: true, passive: true });
}

// These listeners are never removed. They must exist before the first touch, because callers only ask after it.
if (typeof document !== 'undefined') {
  trackInput('touchStart', 'touchstart');
  trackInput('touchEnd', 'touchend', 'touchcancel');
  trackInput('pointer', 'pointerdown', 'pointerup', 'pointercancel');
  const handleKey = ({ key }: KeyboardEvent) => {
    lastEventTimes.pointer = Number.NEGATIVE_INFINITY;
    lastEventTimes.tab = key === 'Tab' ? performance.now() : Number.NEGATIVE_INFINITY;
  };
  document.addEventListener('keydown', handleKey, { capture: true, passive: true });
}

/** Whether a touch has just started. Current mouse and focus events may then come from it. */
export function recentTouchStart(): boolean {
  return isRecent('touchStart');
}

export function recentTouchEnd(): boolean {
  return isRecent('touchEnd');
}

/** Whether a pointer was used recently, and no key since. A current focus event then doesn't come from the keyboard. */
export function recentPointer(): boolean {
  return isRecent('pointer');
}

/** Whether the Tab key was pressed recently, and no other input since. A current focus event may then come from it. */
export function recentTab(): boolean {
  return isRecent('tab') && !isRecent('pointer');
}

export function isTouchSupported(): boolean {
  return navigator.maxTouchPoints > 0;
}
