/*
 * Declares the element's properties. `value` is the only one with writeback, since the view model
 * assigns the user's choice to it.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

export const metadata: ElementMetadata = {
  properties: {
    value: { type: 'object|null', writeback: true },
    data: { type: 'object|null' },
    itemText: { type: 'string', value: 'label' },
    labelEdge: { type: 'string' },
    labelHint: { type: 'string' },
    describedBy: { type: 'string' },
    disabled: { type: 'boolean', value: false },
  },
};
