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
