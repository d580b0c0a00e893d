/*
 * Declares the element's properties with their defaults, its three slots, and "tryAgain", which
 * doesn't bubble, so listeners belong on the element itself.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

export const metadata: ElementMetadata = {
  properties: {
    type: { type: 'string', value: '' },
    objectLabelSingular: { type: 'string', value: '' },
    action: { type: 'string', value: '' },
    canRetry: { type: 'boolean', value: false },
  },
  events: { tryAgain: { bubbles: false, cancelable: false } },
  slots: { '': {}, title: {}, message: {} },
};
