/**
 * English labels for moving an item by cutting and pasting.
 */
export const strings = {
  labelCut: 'Cut',
  labelPasteBefore: 'Paste before',
  labelPasteAfter: 'Paste after',
};
