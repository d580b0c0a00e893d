import { enableAllFocusableElements, getFocusableElementsInNode } from '../../../kernel/dom/keyboardFocus.ts';
import { isField } from '../../../kernel/dom/typeByKey.ts';

/** Moves the focus to the first control in an element. Returns false if there is none. */
export function enterFirstField(element: HTMLElement, { isOverwriting = false } = {}): boolean {
  enableAllFocusableElements(element);
  const [first] = getFocusableElementsInNode(element).filter((each) => each !== element);
  if (!first) return false;
  first.focus();
  if (!isField(first)) return true;
  if (isOverwriting) first.select();
  // Number and date fields don't support positions in their text.
  else if (first.selectionStart !== null) first.setSelectionRange(first.value.length, first.value.length);
  return true;
}

/** Unfinished input: the index of the field, its text, and the position of the caret. */
export interface UnfinishedInput {
  readonly field: number;
  readonly text: string;
  readonly caret: number | null;
}

const fieldsIn = (element: HTMLElement) => [...element.querySelectorAll('input, textarea')].filter(isField);

/** Returns the unfinished input of the focused field. Undefined if the focus isn't in a field of the element. */
export function readUnfinishedInput(element: HTMLElement): UnfinishedInput | undefined {
  const field = fieldsIn(element).find((each) => each === document.activeElement);
  return field && { field: fieldsIn(element).indexOf(field), text: field.value, caret: field.selectionStart };
}

/** Restores unfinished input, whatever the new fields of the element contain. */
export function restoreUnfinishedInput(element: HTMLElement, { field: index, text, caret }: UnfinishedInput): void {
  const field = fieldsIn(element)[index];
  if (!field) return;
  field.focus();
  if (field.value !== text) {
    field.select();
    document.execCommand(text ? 'insertText' : 'delete', false, text);
  }
  if (caret !== null && field.selectionStart !== null) field.setSelectionRange(caret, caret);
}
