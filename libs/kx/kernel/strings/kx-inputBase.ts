export const strings = {
  accessibleMaxLengthExceeded: 'The limit is {len} characters.',
  accessibleMaxLengthRemaining: '{chars} characters left.',
};
