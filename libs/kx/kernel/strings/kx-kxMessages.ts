/**
 * English texts that announce messages and the way to them, worded separately for touch and
 * keyboard.
 */
export const strings = {
  labelLandmark: 'Messages',
  ariaLiveRegion: {
    navigationFromKeyboard: 'You’re in the messages. Press F6 to go back to where you were.',
    navigationToTouch: 'There are new messages at the beginning of the page.',
    navigationToKeyboard: 'There are new messages. Press F6 to go to them.',
  },
};
