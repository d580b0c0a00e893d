/** In degrees. */
export interface MapPoint {
  readonly latitude: number;
  readonly longitude: number;
}

export interface MapBounds {
  readonly north: number;
  readonly south: number;
  /** Below -180 if the map shows the date line. `east` can be above 180 in that case. */
  readonly west: number;
  readonly east: number;
}

export interface MapMarker {
  readonly objectName: string;
  /** Singular name of the object type. */
  readonly objectLabel: string;
  readonly primaryKeyName: string;
  readonly primaryKeyValue: string | number;
  readonly iconName: string;
  readonly coordinates: readonly [latitude: number, longitude: number];
}

export interface MapDataset {
  readonly name: string;
  readonly markers: readonly MapMarker[];
}

export interface MapProperties {
  /** Required when the map is added to the page. */
  center: MapPoint | null | undefined;
  /** At 0, the world is 512 pixels wide. Each step doubles that. */
  zoomLevel: number;
  currentLocation: MapPoint | null | undefined;
}

export interface MapMoveDetail {
  readonly zoom: number;
  readonly center: { readonly lat: number; readonly lng: number };
}

/** Markers in one position share a pin, and so do those that are too close to each other at the current zoom. */
export interface MapPinDetail extends MapPoint {
  /** Latitude and longitude, separated by a comma. */
  readonly pinId: string;
  readonly markers: readonly MapMarker[];
}

/** Event details, by event name. The events bubble, and are only emitted for the user's actions. */
export interface MapEvents {
  readonly mapZoom: MapMoveDetail;
  readonly mapPan: MapMoveDetail;
  readonly mapClick: null;
  readonly mapPinSelect: MapPinDetail;
}
