/*
 * Declares the PIN input's properties with their defaults, such as four boxes, and an event that
 * doesn't bubble.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

export const metadata: ElementMetadata = {
  properties: {
    numOfInputs: { type: 'number', value: 4 },
    showError: { type: 'boolean', value: false },
    buttonText: { type: 'string', value: '' },
    invalidNotificationText: { type: 'string', value: '' },
  },
  events: { pinCollection: { bubbles: false, cancelable: false } },
};
