/*
 * Declares the panel's properties and events. The events don't bubble, so the panel emits those of
 * its rows again as its own.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

const eventOptions = { bubbles: false, cancelable: false };

export const metadata: ElementMetadata = {
  properties: {
    feed: { type: 'object' },
    label: { type: 'string' },
    scroller: { type: 'string' },
    rights: { type: 'object' },
  },
  events: { openActivity: eventOptions, editActivity: eventOptions, tryAgain: eventOptions },
};
