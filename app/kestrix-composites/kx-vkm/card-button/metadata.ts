/*
 * Declares the properties of the button, of which only `invertColor` has a default value, and an
 * event that neither bubbles nor can be cancelled.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

export const metadata: ElementMetadata = {
  properties: {
    componentId: { type: 'string' },
    text: { type: 'string' },
    icon: { type: 'string' },
    hasState: { type: 'boolean' },
    selected: { type: 'boolean' },
    action: { type: 'string' },
    uppercaseText: { type: 'boolean' },
    mode: { type: 'string' },
    invertColor: { type: 'boolean', value: false },
  },
  events: { buttonTap: { bubbles: false, cancelable: false } },
};
