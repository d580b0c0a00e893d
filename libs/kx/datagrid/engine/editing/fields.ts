import { enableAllFocusableElements, getFocusableElementsInNode } from '../../../kernel/dom/keyboardFocus.ts';

const isField = (element: Element | null): element is HTMLInputElement | HTMLTextAreaElement =>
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

/** Does in the field that has the focus what a key would have done there, had the field been there in time. */
export function typeByKey(key: string): void {
  if (!isField(document.activeElement)) return;
  // Nothing else writes as the user does: with all events, within the limits of the field, and so that it can be undone.
  if (key.length === 1) document.execCommand('insertText', false, key);
  else if (key === 'Backspace') document.execCommand('delete');
  else if (key === 'Delete') document.execCommand('forwardDelete');
}

/** What the user was writing, and where in it they were. */
export interface Writing {
  readonly field: number;
  readonly text: string;
  readonly caret: number | null;
}

const fieldsIn = (element: HTMLElement) => [...element.querySelectorAll('input, textarea')].filter(isField);

/** Undefined when the focus is in no field of the element. */
export function readWriting(element: HTMLElement): Writing | undefined {
  const field = fieldsIn(element).find((each) => each === document.activeElement);
  return field && { field: fieldsIn(element).indexOf(field), text: field.value, caret: field.selectionStart };
}

/** Takes the user back to where they were writing, whatever the new fields of the element hold. */
export function resumeWriting(element: HTMLElement, { field: index, text, caret }: Writing): void {
  const field = fieldsIn(element)[index];
  if (!field) return;
  field.focus();
  if (field.value !== text) {
    field.select();
    document.execCommand(text ? 'insertText' : 'delete', false, text);
  }
  if (caret !== null && field.selectionStart !== null) field.setSelectionRange(caret, caret);
}
