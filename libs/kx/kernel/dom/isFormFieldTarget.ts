/** Whether the target is a text field or another form field, which handles clicks and keys itself. */
export const isFormFieldTarget = (target: EventTarget | null): boolean =>
  target instanceof Element &&
  target.closest('input, textarea, select, [contenteditable=""], [contenteditable="true"]') !== null;

const textFields =
  'input:not([type="checkbox"], [type="radio"], [type="button"]), textarea, [contenteditable=""], [contenteditable="true"]';

/** Whether the user is in a text field inside an element. If the element is drawn again, the rest of the input is lost. */
export const isTypingIn = (element: Element): boolean =>
  document.activeElement?.matches(textFields) === true && element.contains(document.activeElement);
