import { clickPressedItem } from './clickPressedItem.ts';
import { findControl } from './press.ts';

/**
 * Makes sure that clicks reach the control that the user has pressed. In forms, the press itself often moves it: another
 * field loses the focus, and its hint or error disappears.
 */
if (typeof document !== 'undefined') {
  const findKey = (target: EventTarget | null) => (target instanceof Element ? findControl(target) : undefined);
  const findElement = (control: Element) => (control.checkVisibility() ? control : undefined);
  // Never ends, because there can be controls at any time.
  const { signal } = new AbortController();
  clickPressedItem(document.documentElement, { findKey, findElement, areControls: true }, signal);
}
