/**
 * English texts that tell where an open popup is and how to leave it. They differ by initial focus
 * and by touch, which relies on links instead of keys.
 */
export const strings = {
  ariaLiveRegionInitialFocusNone: 'A popup is open. Press F6 to go to it, or Escape to close it.',
  ariaLiveRegionInitialFocusFirstFocusable: 'You’re in a popup. Press Escape to close it.',
  ariaLiveRegionInitialFocusNoneTouch: 'A popup is open. Use the next link to go to it.',
  ariaLiveRegionInitialFocusFirstFocusableTouch: 'You’re in a popup. Use the link at its end to close it.',
  ariaFocusSkipLink: 'Go to the open popup',
  ariaCloseSkipLink: 'Close the popup',
};
