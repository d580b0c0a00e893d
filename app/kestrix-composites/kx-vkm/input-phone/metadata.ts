/*
 * Declares the `item` property and the `valueChange` event, which doesn't bubble.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

export const metadata: ElementMetadata = {
  properties: { item: { type: 'object' } },
  events: { valueChange: { bubbles: false, cancelable: false } },
};
