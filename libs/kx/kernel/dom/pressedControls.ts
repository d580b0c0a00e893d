import { clickPressedItem, isInFollowedItems } from './clickPressedItem.ts';

const controls =
  'a, button, input, label, select, summary, textarea, [role=button], [role=checkbox], [role=combobox], [role=radio], [role=switch], .kx-text-field-container';

/**
 * Makes sure that clicks reach the control that the user has pressed. In forms, the press itself often moves it: another
 * field loses the focus, and its hint or error disappears. Collections do this for the controls in their items.
 */
if (typeof document !== 'undefined') {
  const findKey = (target: EventTarget | null) =>
    target instanceof Element && !isInFollowedItems(target) ? (target.closest(controls) ?? undefined) : undefined;
  const findElement = (control: Element) => (control.checkVisibility() ? control : undefined);
  // Never ends, because there can be controls at any time.
  const { signal } = new AbortController();
  clickPressedItem(document.documentElement, { findKey, findElement, areControls: true }, signal);
}
