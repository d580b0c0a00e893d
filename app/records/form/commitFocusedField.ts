/** Fields take over some texts only when they are left, and a tap on a button need not do that. */
export function commitFocusedField(): void {
  const focused = document.activeElement;
  if (focused instanceof HTMLElement && focused.closest('kx-vkm-input-form')) focused.blur();
}

/** For a page that goes to the background: the user goes on in the same field when they are back. */
export function commitFocusedFieldInPlace(): void {
  const focused = document.activeElement;
  // A list to choose from would open again.
  if (!(focused instanceof HTMLElement) || focused.role === 'combobox') return;
  commitFocusedField();
  focused.focus({ preventScroll: true });
}
