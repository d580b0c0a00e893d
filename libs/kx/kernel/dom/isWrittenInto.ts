/** Whether a click or a key there is for text that the user writes. */
export const isWrittenInto = (target: EventTarget | null): boolean =>
  target instanceof Element &&
  target.closest('input, textarea, select, [contenteditable=""], [contenteditable="true"]') !== null;
