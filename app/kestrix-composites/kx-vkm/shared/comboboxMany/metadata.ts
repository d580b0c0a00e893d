/*
 * Declares the element's properties and defaults; value is written back, since the view model
 * assigns a new list after each edit.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

export const metadata: ElementMetadata = {
  properties: {
    value: { type: 'array', writeback: true },
    options: { type: 'object|null' },
    maximumResultCount: { type: 'number', value: 5 },
    labelEdge: { type: 'string' },
    labelHint: { type: 'string' },
    describedBy: { type: 'string' },
    disabled: { type: 'boolean', value: false },
  },
};
