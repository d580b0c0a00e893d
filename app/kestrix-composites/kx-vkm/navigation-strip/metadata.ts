/*
 * Declares the property and the event, which doesn't bubble.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

export const metadata: ElementMetadata = {
  properties: { items: { type: 'Array<object>' } },
  events: { itemSelection: { bubbles: false, cancelable: false } },
};
