/*
 * Maps the element's public method names to those of its view model.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

export const metadata: ElementMetadata = {
  methods: {
    open: { internalName: 'openSheet' },
    close: { internalName: 'closeSheet' },
  },
};
