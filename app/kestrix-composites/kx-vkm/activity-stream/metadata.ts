/*
 * Declares the element's public properties and methods. `showStreamList` needs writeback because
 * the view model itself sets it to false.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

export const metadata: ElementMetadata = {
  properties: {
    currentRow: { type: 'object' },
    routerState: { type: 'object' },
    currentStateId: { type: 'string' },
    localStore: { type: 'object' },
    showStreamList: { type: 'boolean', writeback: true },
  },
  methods: { toggleActivities: {}, restoreActivities: {}, storeStreamListScrollPosition: {} },
};
