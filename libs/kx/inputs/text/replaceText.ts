/**
 * Replaces the text of a field. If all of it is selected, for example after the user has pressed Tab, the new text is
 * selected as well, so that the user still types over it.
 */
export function replaceText(input: HTMLInputElement | HTMLTextAreaElement, text: string): void {
  const { selectionStart, selectionEnd, value } = input;
  // Setting the text moves the caret, even if the text is the same.
  if (value === text) return;
  const isSelected = selectionStart === 0 && selectionEnd === value.length && value !== '';
  input.value = text;
  if (isSelected && input === document.activeElement) input.select();
}
