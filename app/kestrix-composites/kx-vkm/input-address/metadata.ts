/*
 * Declares the address form's properties and its change event, which doesn't bubble.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

export const metadata: ElementMetadata = {
  properties: {
    items: { type: 'array' },
    child: { type: 'object' },
  },
  events: { addressItemValueChange: { bubbles: false, cancelable: false } },
};
