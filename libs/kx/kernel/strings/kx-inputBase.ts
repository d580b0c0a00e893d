/**
 * English texts for a character limit and the characters left.
 */
export const strings = {
  accessibleMaxLengthExceeded: 'The limit is {len} characters.',
  accessibleMaxLengthRemaining: 'Characters left: {chars}.',
};
