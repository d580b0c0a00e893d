/** In degrees. */
export interface MapPoint {
  readonly latitude: number;
  readonly longitude: number;
}

export interface MapBounds {
  readonly north: number;
  readonly south: number;
  /** Below -180, and east above 180, where the map shows the date line. */
  readonly west: number;
  readonly east: number;
}

export interface MapMarker {
  readonly objectName: string;
  /** The singular. */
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
  /** Needed from the start. */
  center: MapPoint | null | undefined;
  /** At 0 the world is 512 pixels wide, and each step doubles that. */
  zoomLevel: number;
  currentLocation: MapPoint | null | undefined;
}

export interface MapMoveDetail {
  readonly zoom: number;
  readonly center: { readonly lat: number; readonly lng: number };
}

/** All markers at one position share a pin. */
export interface MapPinDetail extends MapPoint {
  /** The latitude, a comma and the longitude. */
  readonly pinId: string;
  readonly markers: readonly MapMarker[];
}

/** The details of what the user does, by the name of the event. They bubble. What the screen sets raises none. */
export interface MapEvents {
  readonly mapZoom: MapMoveDetail;
  readonly mapPan: MapMoveDetail;
  readonly mapClick: null;
  readonly mapPinSelect: MapPinDetail;
}
