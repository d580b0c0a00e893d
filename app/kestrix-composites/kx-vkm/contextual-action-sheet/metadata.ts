/*
 * Publishes the view model's openSheet and closeSheet as open and close, beside `items`.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

export const metadata: ElementMetadata = {
  properties: { items: { type: 'array' } },
  methods: {
    open: { internalName: 'openSheet' },
    close: { internalName: 'closeSheet' },
  },
};
