import type { ElementMetadata } from 'kxs/kxcomposite';

/** Of inputs that offer a list of values. */
export const choiceMetadata: ElementMetadata = {
  properties: {
    item: { type: 'object' },
    lovData: { type: 'array' },
  },
  events: { valueChange: { bubbles: false, cancelable: false } },
};
