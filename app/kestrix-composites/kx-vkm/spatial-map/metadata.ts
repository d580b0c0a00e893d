/*
 * Declares the public interface of the map element for its registration, and maps its methods to
 * the underscored names they have internally.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

/**
 * Listeners on an ancestor receive these events too, but `preventDefault` has no effect on them.
 */
const bubbling = { bubbles: true, cancelable: false };

export const metadata: ElementMetadata = {
  properties: {
    center: { type: 'object' },
    zoomLevel: { type: 'number', value: 11 },
    currentLocation: { type: 'object' },
  },
  methods: {
    addDataset: { internalName: '_addDataset' },
    removeMarkers: { internalName: '_removeMarkers' },
    removeMarkersByKey: { internalName: '_removeMarkersByKey' },
    selectPin: { internalName: '_selectPin' },
    avoidControls: { internalName: '_avoidControls' },
    getBounds: { internalName: '_getBounds' },
  },
  events: { mapZoom: bubbling, mapPan: bubbling, mapClick: bubbling, mapPinSelect: bubbling },
};
