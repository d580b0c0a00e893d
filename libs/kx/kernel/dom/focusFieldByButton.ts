import { recentTouchEnd } from './recentInput.ts';

/**
 * Keeps the focus in a field, and the phone's keyboard open, when the user presses a button of the field. If the focus is
 * elsewhere, it moves to the field, where the user's next keys belong. Taps move it to the button instead, because the
 * keyboard would open.
 */
export function focusFieldByButton(button: HTMLElement, field: HTMLElement): void {
  button.addEventListener('mousedown', (event) => {
    const hasFocus = field === document.activeElement;
    if (!hasFocus && recentTouchEnd()) return;
    event.preventDefault();
    if (!hasFocus) field.focus({ preventScroll: true });
  });
}
