/**
 * Removes the focus from the current field. Some inputs only pass typed text to the form when they lose the focus, and
 * tapping a button doesn't always have this effect.
 */
export function commitFocusedField(): void {
  const focused = document.activeElement;
  if (focused instanceof HTMLElement && focused.closest('kx-vkm-input-form')) focused.blur();
}

/**
 * Like `commitFocusedField`, but gives the focus back, so that the user can continue in the same field. Use this when
 * the page goes to the background.
 */
export function commitFocusedFieldInPlace(): void {
  const focused = document.activeElement;
  // A combobox is skipped, since it would open its list of choices again when it gets the focus back.
  if (!(focused instanceof HTMLElement) || focused.role === 'combobox') return;
  commitFocusedField();
  focused.focus({ preventScroll: true });
}
