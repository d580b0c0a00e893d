import type { ElementMetadata } from 'kxs/kxcomposite';

const own = { bubbles: false, cancelable: false };

export const metadata: ElementMetadata = {
  properties: {
    feed: { type: 'object' },
    label: { type: 'string' },
    scroller: { type: 'string' },
    rights: { type: 'object' },
  },
  events: { openActivity: own, editActivity: own, tryAgain: own },
};
