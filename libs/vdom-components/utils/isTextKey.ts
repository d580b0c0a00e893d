/** Whether a key types or deletes text. In lists, the space bar chooses a row instead. */
export const isTextKey = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean =>
  ((key.length === 1 && key !== ' ') || key === 'Backspace') && !ctrlKey && !metaKey && !altKey;
