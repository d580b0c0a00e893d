/** What `code` of a keyboard event says for the keys that the client knows. */
export const KeyCode = {
  Backspace: 'Backspace',
  Down: 'ArrowDown',
  End: 'End',
  Esc: 'Escape',
  Home: 'Home',
  PageDown: 'PageDown',
  PageUp: 'PageUp',
  Return: 'Enter',
  Space: 'Space',
  Tab: 'Tab',
  Up: 'ArrowUp',
} as const;
