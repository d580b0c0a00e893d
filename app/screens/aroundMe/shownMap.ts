import { observable } from 'kxs/kxobservable';
import type { MapEvents, MapMarker, MapPoint } from '../../kestrix-composites/kx-vkm/spatial-map/index.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { Constants } from '../../vocabulary/index.ts';
import { findZoomLevel, pinIdOf, type Radius, radiusOf } from './geo.ts';
import { MapLine } from './mapLine.ts';

/** Where the user has left the map. */
export interface MapPlace {
  readonly center: MapPoint;
  readonly currentLocation: MapPoint | null;
  readonly zoom: number;
  readonly isElsewhere: boolean;
}

/** What the map shows, whether the screen or the user has brought it there. */
export class ShownMap {
  /** Without one there is no map. */
  readonly center = observable<MapPoint | null>(null);
  readonly currentLocation = observable<MapPoint | null>(null);
  readonly mapZoom = observable(0);
  /** The user has moved on from the area that was searched. */
  readonly showSearchThisAreaOption = observable(false);
  screenWidth = 0;
  /** The one that the radius of the filter asks for. */
  defaultZoom = 0;

  readonly #line: MapLine;

  constructor(findPage: () => HTMLElement | undefined) {
    this.#line = new MapLine(findPage);
  }

  show(point: MapPoint, radius: Radius): void {
    this.defaultZoom = findZoomLevel(point.latitude, radius, this.screenWidth);
    this.center.value = point;
    this.mapZoom.value = this.defaultZoom;
  }

  get place(): MapPlace | undefined {
    const center = this.center.peek();
    if (!center) return undefined;
    const [zoom, isElsewhere] = [this.mapZoom.peek(), this.showSearchThisAreaOption.peek()];
    return { center, currentLocation: this.currentLocation.peek(), zoom, isElsewhere };
  }

  returnTo({ center, currentLocation, zoom, isElsewhere }: MapPlace): void {
    this.defaultZoom = zoom;
    this.center.value = center;
    this.mapZoom.value = zoom;
    // A map goes to where the user is as soon as it hears of that.
    this.#line.tell(() => {
      this.currentLocation.value = currentLocation;
      this.center.value = { ...center };
    });
    this.showSearchThisAreaOption.value = isElsewhere;
  }

  readonly onMapZoom = (event: CustomEvent<MapEvents['mapZoom']>): void => {
    const isZoomedOut = this.mapZoom.peek() > event.detail.zoom;
    this.#follow(event);
    if (isZoomedOut) this.showSearchThisAreaOption.value = true;
  };

  readonly onMapPan = (event: CustomEvent<MapEvents['mapPan']>): void => {
    this.#follow(event);
    this.showSearchThisAreaOption.value = true;
  };

  /** In miles, or 0 without a map. */
  _getRadiusForViewPort(): number {
    const bounds = this.#line.map?.getBounds();
    return bounds ? radiusOf(bounds) : 0;
  }

  addMarkers(markers: readonly MapMarker[]): void {
    this.#line.tell((map) => map.addDataset({ name: 'nearby-object-markers', markers }));
  }

  removeMarkers(): void {
    this.#line.tell((map) => map.removeMarkers());
  }

  /** Highlights the pin at a point, or none. */
  _updatePinCSS(point: MapPoint | null): void {
    this.#line.tell((map) => map.selectPin(point && pinIdOf(point)));
  }

  #follow(event: CustomEvent<MapEvents['mapZoom']>): void {
    event.stopPropagation();
    const { zoom, center } = event.detail;
    const { lat: latitude, lng: longitude } = center;
    this.mapZoom.value = zoom;
    const before = this.center.peek();
    if (before?.latitude === latitude && before?.longitude === longitude) return;
    const { defaultZoom } = this;
    logGesture(Constants.AROUND_ME_MAP_ZOOM_OR_PAN, 'AROUND_ME', { zoom, defaultZoom });
    this.center.value = { latitude, longitude };
  }
}
