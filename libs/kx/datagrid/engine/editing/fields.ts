import { enableAllFocusableElements, getFocusableElementsInNode } from '../../../kernel/dom/keyboardFocus.ts';

const isField = (element: Element): element is HTMLInputElement | HTMLTextAreaElement =>
  element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement;

/** Moves the focus to the first control inside an element. Returns false when there is none. */
export function enterFirstField(element: HTMLElement, { isOverwriting = false } = {}): boolean {
  enableAllFocusableElements(element);
  const [first] = getFocusableElementsInNode(element).filter((each) => each !== element);
  if (!first) return false;
  first.focus();
  if (!isField(first)) return true;
  if (isOverwriting) first.select();
  // Fields of numbers and dates know no places in their text.
  else if (first.selectionStart !== null) first.setSelectionRange(first.value.length, first.value.length);
  return true;
}

/** Writes a text over what is selected in the field that has the focus, as if the user had typed it there. */
export function typeInto(field: Element | null, text: string): void {
  if (!field || !isField(field) || text === '') return;
  if (field.selectionStart === null) field.value = text;
  else field.setRangeText(text, field.selectionStart, field.selectionEnd ?? field.value.length, 'end');
  field.dispatchEvent(new InputEvent('input', { bubbles: true, data: text, inputType: 'insertText' }));
}
