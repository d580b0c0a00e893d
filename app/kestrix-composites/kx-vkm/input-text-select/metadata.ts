/*
 * Declares the place input's properties and events. Neither event bubbles, so listeners belong on
 * the element itself.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

export const metadata: ElementMetadata = {
  properties: {
    item: { type: 'object' },
    options: { type: 'array' },
    changedValue: { type: 'array' },
  },
  events: {
    valueChange: { bubbles: false, cancelable: false },
    search: { bubbles: false, cancelable: false },
  },
};
