/*
 * Declares the element's properties and events for the composite framework; neither event bubbles
 * or can be canceled, so hosts must listen on the element itself.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

export const metadata: ElementMetadata = {
  properties: {
    item: { type: 'object' },
    resourceName: { type: 'string' },
    lovData: { type: 'object' },
    cardType: { type: 'string' },
    showHideView: { type: 'boolean' },
    skeleton: { type: 'boolean' },
  },
  events: {
    cardAction: { bubbles: false, cancelable: false },
    cardButtonAction: { bubbles: false, cancelable: false },
  },
};
