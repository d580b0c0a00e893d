const startOfNumber = /^[\p{Nd}+(.,٫−\- ]$/u;

/** Whether the input contains a digit that typing wouldn't replace. */
function hasDigits({ target }: Event): boolean {
  if (!(target instanceof HTMLInputElement)) return false;
  const { value, selectionStart, selectionEnd } = target;
  return /\p{Nd}/u.test(value.slice(0, selectionStart ?? 0) + value.slice(selectionEnd ?? value.length));
}

/**
 * Ignores letters and signs in front of a number. Later ones must appear, since the number would otherwise change without
 * a notice: "3x12000" to 312000, or "555 0142 #7" to 55501427. Shortcuts and keys that type nothing always work, so that
 * users can leave the field.
 */
export function allowOnlyNumbers(event: KeyboardEvent): void {
  const { key, ctrlKey, metaKey, altKey } = event;
  if (key.length !== 1 || ctrlKey || metaKey || altKey) return;
  if (!startOfNumber.test(key) && !hasDigits(event)) event.preventDefault();
}
