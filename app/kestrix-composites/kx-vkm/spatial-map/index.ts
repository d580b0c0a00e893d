import { Composite } from 'kxs/kxcomposite';
import { metadata } from './metadata.ts';
import type { MapBounds, MapDataset, MapMarker, MapProperties } from './types.ts';
import view from './view.html?raw';
import { CorvaneMapsBasicViewModel } from './viewModel.ts';
import './styles.css';

export type { MapBounds, MapDataset, MapEvents, MapMarker, MapPoint } from './types.ts';

/** Map with pins. Its screen determines its size. All methods already work while the map is loading. */
export interface SpatialMapElement extends HTMLElement, MapProperties {
  /** Adds markers, and replaces earlier ones of the same records. */
  addDataset(dataset: MapDataset): void;
  removeMarkers(): void;
  removeMarkersByKey(keys: readonly MapMarker['primaryKeyValue'][], objectName: string): void;
  /** Highlights only the pin with this `pinId`. */
  selectPin(pinId: string | null): void;
  /** Sets the controls in front of the map. Pins that they cover are shown beside them. */
  avoidControls(controls: readonly Element[]): void;
  /** Undefined if the map has no center. */
  getBounds(): MapBounds | undefined;
}

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-spatial-map': SpatialMapElement;
  }
}

Composite.register('kx-vkm-spatial-map', { view, viewModel: CorvaneMapsBasicViewModel, metadata });
