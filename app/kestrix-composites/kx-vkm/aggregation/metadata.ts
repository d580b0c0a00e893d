/*
 * Declares the element's properties and events. The events don't bubble, so listen on the element
 * itself.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

const event = { bubbles: false, cancelable: false };

export const metadata: ElementMetadata = {
  properties: {
    items: { type: 'Array' },
    recurPattern: { type: 'Array' },
    itemKey: { type: 'object' },
  },
  events: { respondAppointment: event, toggleTask: event },
};
