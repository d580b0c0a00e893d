/*
 * Defines the defaults: without further settings, the strip takes a single choice, which a second
 * tap clears.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

export const metadata: ElementMetadata = {
  properties: {
    componentId: { type: 'string' },
    item: { type: 'object' },
    lovData: { type: 'array' },
    mode: { type: 'string', value: 'single', enumValues: ['single', 'multi'] },
    disableDeselect: { type: 'boolean', value: false },
  },
  events: { valueChange: { bubbles: false, cancelable: false } },
};
