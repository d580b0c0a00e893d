import { observable } from 'kxs/kxobservable';
import type { MapEvents, MapMarker, MapPoint } from '../../kestrix-composites/kx-vkm/spatial-map/index.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { Constants } from '../../vocabulary/index.ts';
import { findZoomLevel, pinIdOf, type Radius, radiusOf } from './geo.ts';
import { MapCommands } from './mapCommands.ts';

/** State of the map when the user left it. */
export interface MapSnapshot {
  readonly center: MapPoint;
  readonly currentLocation: MapPoint | null;
  readonly zoom: number;
  readonly isOutsideSearchedArea: boolean;
}

/** Height of a selected pin above the place that it marks, in pixels. */
const pinHeight = 55;

/** State of the map, whether it was set by the screen or by the user. */
export class ShownMap {
  /** There is no map while this is null. */
  readonly center = observable<MapPoint | null>(null);
  readonly currentLocation = observable<MapPoint | null>(null);
  readonly mapZoom = observable(0);
  /** True when the user has moved the map away from the searched area. */
  readonly showSearchThisAreaOption = observable(false);
  screenWidth = 0;
  /** The zoom for the filter's radius. */
  defaultZoom = 0;

  readonly #commands: MapCommands;

  constructor(findPage: () => HTMLElement | undefined) {
    this.#commands = new MapCommands(findPage);
  }

  show(point: MapPoint, radius: Radius): void {
    this.defaultZoom = findZoomLevel(point.latitude, radius, this.screenWidth);
    this.center.value = point;
    this.mapZoom.value = this.defaultZoom;
  }

  get snapshot(): MapSnapshot | undefined {
    const center = this.center.peek();
    if (!center) return undefined;
    const [zoom, isOutsideSearchedArea] = [this.mapZoom.peek(), this.showSearchThisAreaOption.peek()];
    return { center, currentLocation: this.currentLocation.peek(), zoom, isOutsideSearchedArea };
  }

  restore({ center, currentLocation, zoom, isOutsideSearchedArea }: MapSnapshot): void {
    this.defaultZoom = zoom;
    this.center.value = center;
    this.mapZoom.value = zoom;
    // Setting the user's position also moves the map there, so the center has to be set again afterwards.
    this.#commands.runWhenReady(() => {
      this.currentLocation.value = currentLocation;
      this.center.value = { ...center };
    });
    this.showSearchThisAreaOption.value = isOutsideSearchedArea;
  }

  readonly onMapZoom = (event: CustomEvent<MapEvents['mapZoom']>): void => {
    const isZoomedOut = this.mapZoom.peek() > event.detail.zoom;
    this.#acceptUserView(event);
    if (isZoomedOut) this.showSearchThisAreaOption.value = true;
  };

  readonly onMapPan = (event: CustomEvent<MapEvents['mapPan']>): void => {
    this.#acceptUserView(event);
    this.showSearchThisAreaOption.value = true;
  };

  /** Returns the radius of the visible area in miles, or 0 without a map. */
  _getRadiusForViewPort(): number {
    const bounds = this.#commands.map?.getBounds();
    return bounds ? radiusOf(bounds) : 0;
  }

  addMarkers(markers: readonly MapMarker[]): void {
    this.#commands.runWhenReady((map) => map.addDataset({ name: 'nearby-object-markers', markers }));
  }

  removeMarkers(): void {
    this.#commands.runWhenReady((map) => map.removeMarkers());
  }

  avoidControls(controls: readonly Element[]): void {
    this.#commands.runWhenReady((map) => map.avoidControls(controls));
  }

  /**
   * Moves the map up or down so that the pin at a point is between `top` and `bottom`, which are positions in the
   * window.
   */
  reveal({ latitude }: MapPoint, top: number, bottom: number): void {
    const [center, bounds, frame] = [
      this.center.peek(),
      this.#commands.map?.getBounds(),
      this.#commands.map?.getBoundingClientRect(),
    ];
    if (!center || !bounds || !frame?.height) return;
    const degreesPerPixel = (bounds.north - bounds.south) / frame.height;
    const tip = frame.top + (bounds.north - latitude) / degreesPerPixel;
    if (tip - pinHeight >= top && tip <= bottom) return;
    const target = (top + bottom + pinHeight) / 2;
    this.center.value = { ...center, latitude: center.latitude - (tip - target) * degreesPerPixel };
  }

  /** Highlights the pin at a point. Null removes the highlight. */
  _updatePinCSS(point: MapPoint | null): void {
    this.#commands.runWhenReady((map) => map.selectPin(point && pinIdOf(point)));
  }

  #acceptUserView(event: CustomEvent<MapEvents['mapZoom']>): void {
    event.stopPropagation();
    const { zoom, center } = event.detail;
    const { lat: latitude, lng: longitude } = center;
    this.mapZoom.value = zoom;
    const previousCenter = this.center.peek();
    if (previousCenter?.latitude === latitude && previousCenter?.longitude === longitude) return;
    const { defaultZoom } = this;
    logGesture(Constants.AROUND_ME_MAP_ZOOM_OR_PAN, 'AROUND_ME', { zoom, defaultZoom });
    this.center.value = { latitude, longitude };
  }
}
