/*
 * Connects the composite's properties and methods to a single `MapUtils`, which does the work on
 * the map. `connected` starts the map from the center and zoom level in the properties, and later
 * changes from outside are passed on one property at a time. The current location takes the same
 * path at the start and after each such change.
 */
import type { ViewModel, ViewModelContext, ViewModelPropertyChange } from 'kxs/kxcomposite';
import { log } from 'vkcore';
import { say } from '../../../i18n/map.ts';
import type { MapBounds, MapDataset, MapMarker, MapProperties } from './types.ts';
import { MapUtils } from './utils/mapUtils.ts';

export class CorvaneMapsBasicViewModel implements ViewModel<MapProperties> {
  readonly #map = new MapUtils();

  constructor(private readonly context: ViewModelContext<MapProperties>) {}

  readonly translate = say;

  /**
   * An arrow function, so that `this` is kept when the view calls it as a plain handler.
   */
  readonly zoomIn = () => this.#map.zoomBy(1);

  readonly zoomOut = () => this.#map.zoomBy(-1);

  connected(): void {
    const logger = log.VKCoreLogger.getLogger();
    this.#createMap().catch((error: unknown) => {
      // The name and message of an `Error` aren't enumerable, so `JSON.stringify` would turn the
      // error itself into `{}`.
      const details = error instanceof Error ? { name: error.name, message: error.message } : error;
      logger.error(JSON.stringify(details), 'CorvaneMapsBasicViewModel: connected');
    });
  }

  disconnected(): void {
    this.#map.destroy();
  }

  propertyChanged({ property, updatedFrom }: ViewModelPropertyChange): void {
    // Skips values that the component writes itself, which would otherwise be applied to the map a
    // second time.
    if (updatedFrom !== 'external') return;
    const { center, zoomLevel } = this.context.properties;
    if (property === 'zoomLevel') this.#map.setMapZoomLevel(zoomLevel);
    // Without a center, the map stays where it is.
    if (property === 'center' && center) this.#map.setMapCenter(center);
    if (property === 'currentLocation') this.#showLocation();
  }

  _addDataset(dataset: MapDataset): void {
    this.#map.addDataset(dataset);
  }

  _removeMarkers(): void {
    this.#map.removeDataset();
  }

  _removeMarkersByKey(keys: readonly MapMarker['primaryKeyValue'][], objectName: string): void {
    this.#map.removeDatasetByKey(keys, objectName);
  }

  _selectPin(pinId: string | null): void {
    this.#map.selectPin(pinId);
  }

  _avoidControls(controls: readonly Element[]): void {
    this.#map.avoidControls(controls);
  }

  _getBounds(): MapBounds | undefined {
    return this.#map.getBounds();
  }

  async #createMap(): Promise<void> {
    const { center, zoomLevel } = this.context.properties;
    const element = this.context.element.firstElementChild;
    // Rejects the promise instead of throwing in `connected`, so a missing center is logged there
    // and no map is initialized.
    if (!center || !(element instanceof HTMLElement)) throw new Error('The map has no center');
    const initialized = this.#map.initializeMap({
      element,
      initZoom: zoomLevel,
      initLat: center.latitude,
      initLon: center.longitude,
    });
    // Must come before the await. Otherwise, it would move the map away from a center that the screen sets in the
    // meantime.
    this.#showLocation();
    // Passes a failed initialization on to the `catch` in `connected`.
    await initialized;
  }

  #showLocation(): void {
    const { currentLocation } = this.context.properties;
    if (currentLocation) this.#map.updateMapCenter(currentLocation.latitude, currentLocation.longitude);
    else this.#map.removeCurrentLocation();
  }
}
