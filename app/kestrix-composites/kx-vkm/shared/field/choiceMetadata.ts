import type { ElementMetadata } from 'kxs/kxcomposite';

/** Metadata of inputs that offer a list of values. */
export const choiceMetadata: ElementMetadata = {
  properties: {
    item: { type: 'object' },
    lovData: { type: 'array' },
  },
  events: { valueChange: { bubbles: false, cancelable: false } },
};
