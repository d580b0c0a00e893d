/*
 * Declares the slim header's properties and events to the component framework. The browser test
 * listens for the keys of `events`, so an event missing here goes unnoticed there.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

const notBubbling = { bubbles: false, cancelable: false };

export const metadata: ElementMetadata = {
  properties: {
    allowSearch: { type: 'string' },
    props: { type: 'object' },
    otherActions: { type: 'array' },
    resetFlag: { type: 'any' },
  },
  events: {
    primaryAction: notBubbling,
    titleAction: notBubbling,
    searchAction: notBubbling,
    secondaryAction: notBubbling,
    otherAction: notBubbling,
    toggleSavedSearch: notBubbling,
    changeSavedSearch: notBubbling,
  },
};
