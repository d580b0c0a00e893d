/**
 * Removes the focus from the current field. Some texts are accepted only then, and tapping a button doesn't always do
 * it.
 */
export function commitFocusedField(): void {
  const focused = document.activeElement;
  if (focused instanceof HTMLElement && focused.closest('kx-vkm-input-form')) focused.blur();
}

/** Use this when the page goes to the background. The user can continue in the same field when they return. */
export function commitFocusedFieldInPlace(): void {
  const focused = document.activeElement;
  // Its list of choices would open again.
  if (!(focused instanceof HTMLElement) || focused.role === 'combobox') return;
  commitFocusedField();
  focused.focus({ preventScroll: true });
}
