/*
 * Declares the row's properties and events. The events don't bubble, so a parent must listen on
 * the row itself.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

const eventOptions = { bubbles: false, cancelable: false };

export const metadata: ElementMetadata = {
  properties: {
    item: { type: 'object' },
    isPending: { type: 'boolean' },
    isEditable: { type: 'boolean' },
  },
  events: { openActivity: eventOptions, editActivity: eventOptions },
};
