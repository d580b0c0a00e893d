/**
 * Closes a phone's keyboard, which would cover half of the results. With a mouse and a real keyboard, the field keeps the
 * focus, so that the user can correct the text.
 */
export function closePhoneKeyboard(field: HTMLElement | null): void {
  if (matchMedia('(pointer: coarse)').matches) field?.blur();
}
