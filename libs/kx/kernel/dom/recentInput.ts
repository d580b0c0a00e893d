/** Browsers send mouse and focus events up to this long after the touch that causes them, in milliseconds. */
const shortWhile = 800;

/** A touch that lasts this long, in milliseconds, is a press and no tap. */
export const PRESS_HOLD_THRESHOLD = 500;

/** When these last happened anywhere in the page. */
const last = {
  touchStart: Number.NEGATIVE_INFINITY,
  touchEnd: Number.NEGATIVE_INFINITY,
  pointer: Number.NEGATIVE_INFINITY,
  tab: Number.NEGATIVE_INFINITY,
};

type Input = keyof typeof last;

const isRecent = (input: Input) => performance.now() - last[input] < shortWhile;

function note(input: Input, ...types: readonly string[]): void {
  const listener = () => {
    last[input] = performance.now();
  };
  for (const type of types) document.addEventListener(type, listener, { capture: true, passive: true });
}

// For as long as the page lives: callers that ask about the first touch have no chance to listen before it.
if (typeof document !== 'undefined') {
  note('touchStart', 'touchstart');
  note('touchEnd', 'touchend', 'touchcancel');
  note('pointer', 'pointerdown', 'pointerup', 'pointercancel');
  const followKey = ({ key }: KeyboardEvent) => {
    last.pointer = Number.NEGATIVE_INFINITY;
    last.tab = key === 'Tab' ? performance.now() : Number.NEGATIVE_INFINITY;
  };
  document.addEventListener('keydown', followKey, { capture: true, passive: true });
}

/** Whether a touch has just begun, so that the mouse and focus events of this moment may come from it. */
export function recentTouchStart(): boolean {
  return isRecent('touchStart');
}

export function recentTouchEnd(): boolean {
  return isRecent('touchEnd');
}

/** Whether a pointer was used just before, and no key since: a focus of this moment does not come from the keyboard. */
export function recentPointer(): boolean {
  return isRecent('pointer');
}

/** Whether the Tab key was the last one, just before: it may be what moves the focus at this moment. */
export function recentTab(): boolean {
  return isRecent('tab') && !isRecent('pointer');
}

export function isTouchSupported(): boolean {
  return navigator.maxTouchPoints > 0;
}
