import type { ElementMetadata } from 'kxs/kxcomposite';

const own = { bubbles: false, cancelable: false };

export const metadata: ElementMetadata = {
  properties: {
    allowSearch: { type: 'string' },
    props: { type: 'object' },
    otherActions: { type: 'array' },
    resetFlag: { type: 'any' },
  },
  events: {
    primaryAction: own,
    titleAction: own,
    searchAction: own,
    secondaryAction: own,
    otherAction: own,
    toggleSavedSearch: own,
    changeSavedSearch: own,
  },
  slots: { footer: {} },
};
