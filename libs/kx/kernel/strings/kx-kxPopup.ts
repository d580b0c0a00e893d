export const strings = {
  ariaLiveRegionInitialFocusNone: 'A popup is open. Press F6 to go to it, or Escape to close it.',
  ariaLiveRegionInitialFocusFirstFocusable: 'You’re in a popup. Press Escape to close it.',
  ariaLiveRegionInitialFocusNoneTouch: 'A popup is open. The next link leads to it.',
  ariaLiveRegionInitialFocusFirstFocusableTouch: 'You’re in a popup. The link at its end closes it.',
  ariaFocusSkipLink: 'Go to the open popup',
  ariaCloseSkipLink: 'Close the popup',
};
