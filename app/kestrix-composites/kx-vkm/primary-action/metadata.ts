/*
 * Declares two text properties, empty by default, and a tap event that doesn't bubble.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

export const metadata: ElementMetadata = {
  properties: {
    icon: { type: 'string', value: '' },
    displayMode: { type: 'string', value: '' },
  },
  events: { primaryHeaderAction: { bubbles: false, cancelable: false } },
};
