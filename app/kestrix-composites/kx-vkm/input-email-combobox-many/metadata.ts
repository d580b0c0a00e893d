/*
 * Describes the element's two properties and an event that can't be canceled.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

export const metadata: ElementMetadata = {
  properties: {
    item: { type: 'object' },
    lovData: { type: 'array' },
  },
  events: { valueChange: { bubbles: false, cancelable: false } },
};
