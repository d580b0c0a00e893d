import { eatEvent } from '../../popup/eventSink.ts';
import { GestureRecognizer } from '../../widget/gestures/gestureRecognizer.ts';

/** Duration of a long press, in milliseconds. Longer than the press that opens a context menu. */
const pressTime = 750;
/** Maximum time between lifting the finger and the click, in milliseconds. */
const clickDelay = 50;

/** Suppresses the click that would follow a long press. */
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

/** Calls `callback` after a long press with a finger, and suppresses the browser's context menu. */
export function onLongPress(element: HTMLElement, callback: () => void, signal: AbortSignal): void {
  const recognizer = new GestureRecognizer(element, { press: pressTime }, ({ pointerType }) => {
    if (pointerType !== 'touch') return;
    swallowClick(element);
    callback();
  });
  signal.addEventListener('abort', () => recognizer.destroy(), { once: true });
  element.addEventListener('contextmenu', (event) => event.preventDefault(), { signal });
}
