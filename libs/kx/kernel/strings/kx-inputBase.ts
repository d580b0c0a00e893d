export const strings = {
  accessibleMaxLengthExceeded: 'No more than {len} characters fit.',
  accessibleMaxLengthRemaining: '{chars} characters left.',
};
