import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import type { MapBounds, MapDataset, MapMarker, MapProperties } from './types.ts';
import view from './view.html?raw';
import { CorvaneMapsBasicViewModel } from './viewModel.ts';
import './styles.css';

export type { MapBounds, MapDataset, MapEvents, MapMarker, MapPoint } from './types.ts';

/** A map with pins. It is as large as its screen makes it, and takes orders while it is still being built. */
export interface SpatialMapElement extends HTMLElement, MapProperties {
  /** Earlier markers stay, but for those of the same records. */
  addDataset(dataset: MapDataset): void;
  removeMarkers(): void;
  removeMarkersByKey(keys: readonly MapMarker['primaryKeyValue'][], objectName: string): void;
  /** Highlights the pin with this `pinId`, and no other. */
  selectPin(pinId: string | null): void;
  /** Undefined without a centre. */
  getBounds(): MapBounds | undefined;
}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-spatial-map': SpatialMapElement;
  }
}

Composite.register('kx-vkm-spatial-map', { view, viewModel: CorvaneMapsBasicViewModel, metadata });
