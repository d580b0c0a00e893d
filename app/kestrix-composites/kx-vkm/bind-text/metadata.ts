/*
 * Declares the element's public properties and its event, which doesn't bubble, so hosts listen on
 * the element itself.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

export const metadata: ElementMetadata = {
  properties: {
    item: { type: 'object' },
    showText: { type: 'string' },
    showBooleanLabelOnly: { type: 'boolean' },
    showUrlLabel: { type: 'boolean', value: true },
  },
  events: { itemAction: { bubbles: false, cancelable: false } },
};
