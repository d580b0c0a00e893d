/*
 * The event doesn't bubble, so listeners belong on the element itself.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

export const metadata: ElementMetadata = {
  properties: { item: { type: 'object' } },
  events: { childDispatch: { bubbles: false, cancelable: false } },
};
