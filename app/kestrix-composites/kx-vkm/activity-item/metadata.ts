import type { ElementMetadata } from 'kxs/kxcomposite';

const own = { bubbles: false, cancelable: false };

export const metadata: ElementMetadata = {
  properties: {
    item: { type: 'object' },
    isPending: { type: 'boolean' },
    isEditable: { type: 'boolean' },
  },
  events: { openActivity: own, editActivity: own },
};
