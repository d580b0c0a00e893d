/*
 * Declares the element's public methods and, where the names differ, the internal ones they map
 * to.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

export const metadata: ElementMetadata = {
  methods: {
    show: { internalName: 'showBar' },
    hide: { internalName: 'hideBar' },
    populateNavigationItems: { internalName: '_populateNavigationPaneItems' },
    hideSearchAndNavigation: {},
    toggleDrawer: {},
  },
};
