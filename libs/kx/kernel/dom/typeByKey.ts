import { isMetaKeyPressed } from './domUtils.ts';

export const isField = (element: Element | null): element is HTMLInputElement | HTMLTextAreaElement =>
  element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement;

/** Applies a key to the focused field. For keys that were pressed before the field existed. */
export function typeByKey(event: KeyboardEvent): void {
  const { key, altKey } = event;
  if (!isField(document.activeElement)) return;
  // With Alt, the same keys type characters such as @.
  if (isMetaKeyPressed(event) && !altKey) {
    if (key === 'a') document.execCommand('selectAll');
    return;
  }
  // Only `execCommand` works like typing: it fires all events, respects the limits of the field, and can be undone.
  if (key.length === 1) document.execCommand('insertText', false, key);
  else if (key === 'Backspace') document.execCommand('delete');
  else if (key === 'Delete') document.execCommand('forwardDelete');
}
