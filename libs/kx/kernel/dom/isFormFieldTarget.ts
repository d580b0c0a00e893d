/** Whether the target is a text field or another form field, which handles clicks and keys itself. */
export const isFormFieldTarget = (target: EventTarget | null): boolean =>
  target instanceof Element &&
  target.closest('input, textarea, select, [contenteditable=""], [contenteditable="true"]') !== null;
