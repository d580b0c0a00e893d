/** Maximum time between a touch and the mouse and focus events that browsers send for it, in milliseconds. */
const recentDuration = 800;

/** Maximum time between two letters that belong together, in milliseconds. Some users look for each key. */
const typingPause = 1000;

/** Time that browsers take to scroll smoothly after the last movement, in milliseconds. */
const smoothScrollTime = 200;

/** Minimum duration of a long press, in milliseconds. Shorter touches are taps. */
export const PRESS_HOLD_THRESHOLD = 500;

/** Times of the last events of each kind, anywhere in the page. */
const lastEventTimes = {
  touchStart: Number.NEGATIVE_INFINITY,
  touchEnd: Number.NEGATIVE_INFINITY,
  pointer: Number.NEGATIVE_INFINITY,
  tab: Number.NEGATIVE_INFINITY,
  scroll: Number.NEGATIVE_INFINITY,
};

/** Keys of users who look at the page, and not only at their keyboard. */
const movingKeys = /^(Arrow|End|Escape|Home|Page|Tab)/;

/** Times of the first and the last letter that the user has typed without a pause. */
const typing = { start: Number.NEGATIVE_INFINITY, end: Number.NEGATIVE_INFINITY };

/** The last key event. A strong reference would keep its element in memory. */
let lastKey: WeakRef<KeyboardEvent> | undefined;

/** The element that the user has last pressed or focused. */
let lastUsed: WeakRef<Element> | undefined;

type Input = keyof typeof lastEventTimes;

const isRecent = (input: Input) => performance.now() - lastEventTimes[input] < recentDuration;

const isTyping = () => performance.now() - typing.end < typingPause;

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
  trackInput('scroll', 'wheel', 'touchmove');
  const handleKey = (event: KeyboardEvent) => {
    const { key } = event;
    lastKey = new WeakRef(event);
    lastEventTimes.pointer = Number.NEGATIVE_INFINITY;
    lastEventTimes.tab = key === 'Tab' ? performance.now() : Number.NEGATIVE_INFINITY;
    if (movingKeys.test(key)) typing.end = Number.NEGATIVE_INFINITY;
    if (key.length > 1 || key === ' ') return;
    if (!isTyping()) typing.start = performance.now();
    typing.end = performance.now();
  };
  document.addEventListener('keydown', handleKey, { capture: true, passive: true });
  const handleUse = ({ target }: Event) => {
    if (target instanceof Element) lastUsed = new WeakRef(target);
  };
  for (const type of ['pointerdown', 'focusin']) document.addEventListener(type, handleUse, { capture: true });
}

/** Returns the element from which the Tab key continues while nothing has the focus. */
export function getLastUsedElement(): Element | undefined {
  return lastUsed?.deref();
}

/**
 * Returns when the user pressed the key that is being handled, which can be earlier if the page is busy. Without a key,
 * returns the present time.
 */
export function getKeyTime(): number {
  const key = lastKey?.deref();
  return key && key.eventPhase !== Event.NONE ? key.timeStamp : performance.now();
}

/** Whether the user has been typing since before a time, without a pause. They may still be looking at the keys. */
export function hasTypedSince(time: number): boolean {
  return typing.start < time && isTyping();
}

/** Whether the user has scrolled since a time. */
export function hasScrolledSince(time: number): boolean {
  return lastEventTimes.scroll + smoothScrollTime > time;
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
