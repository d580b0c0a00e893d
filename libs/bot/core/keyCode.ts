/** Values of a keyboard event's `code`. */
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
