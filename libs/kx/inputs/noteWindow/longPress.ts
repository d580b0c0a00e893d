import { eatEvent } from '../../popup/eventSink.ts';
import { GestureRecognizer } from '../../widget/gestures/gestureRecognizer.ts';

/** Longer than the press that opens a context menu, in milliseconds. */
const pressTime = 750;
/** A click comes at most this long after the finger went up, in milliseconds. */
const clickDelay = 50;

/** Keeps a long press from ending in a click. */
function swallowClick(element: HTMLElement): void {
  const ended = new AbortController();
  const { signal } = ended;
  const swallow = (event: Event) => {
    eatEvent(event);
    ended.abort();
  };
  element.addEventListener('click', swallow, { capture: true, signal });
  for (const type of ['pointerup', 'pointercancel']) {
    document.addEventListener(type, () => setTimeout(() => ended.abort(), clickDelay), { capture: true, signal });
  }
}

/** Tells when a finger stays on an element, in place of the browser's own menu. */
export function onLongPress(element: HTMLElement, tell: () => void, signal: AbortSignal): void {
  const recognizer = new GestureRecognizer(element, { press: pressTime }, ({ pointerType }) => {
    if (pointerType !== 'touch') return;
    swallowClick(element);
    tell();
  });
  signal.addEventListener('abort', () => recognizer.destroy(), { once: true });
  element.addEventListener('contextmenu', (event) => event.preventDefault(), { signal });
}
