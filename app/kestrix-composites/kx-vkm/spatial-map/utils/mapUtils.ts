import type { MultiPolygon } from 'geojson';
import { log } from 'vkcore';
import { say } from '../../../../i18n/map.ts';
import { MAP_STYLE_END_POINT } from '../../../../vocabulary/endPoints.ts';
import type { MapBounds, MapDataset, MapEvents, MapMarker, MapPoint } from '../types.ts';
import { type Area, Pins } from './pins.ts';
import { boundsOf, limitView, type MapView } from './projection.ts';
import { loadRenderer, type Renderer } from './renderer.ts';
import { Towns } from './towns.ts';

export interface InitialMap {
  readonly element: HTMLElement;
  readonly initZoom: number;
  readonly initLat: number;
  readonly initLon: number;
}

/** Ignores rounding errors of the renderers. */
const differ = (one: number, other: number) => Math.abs(one - other) > 1e-7;
const differInPlace = (one: MapPoint, other: MapPoint) =>
  differ(one.latitude, other.latitude) || differ(one.longitude, other.longitude);

/** Returns no outlines if they can't be loaded. Pins still show how far away customers are, and in which direction. */
async function loadCountryOutlines(): Promise<MultiPolygon> {
  try {
    return await (await import('./outlines.ts')).loadOutlines();
  } catch (error) {
    log.VKCoreLogger.getLogger().error('Failed to load the outlines of the map: ', error);
    return { type: 'MultiPolygon', coordinates: [] };
  }
}

/**
 * State of a map, independent of its renderer. All methods therefore work at any time, even while no renderer exists.
 */
export class MapUtils {
  readonly #pins = new Pins();
  /** Undefined if a map style is configured, since the style contains names of towns. */
  readonly #towns = MAP_STYLE_END_POINT ? undefined : new Towns();
  #container: HTMLElement | undefined;
  #renderer: Renderer | undefined;
  #abortController: AbortController | undefined;
  #size = { width: 0, height: 0 };
  /** Controls in front of the map. */
  #controls: readonly Element[] = [];
  #view: MapView = { latitude: 0, longitude: 0, zoom: 0 };
  /** The last view that the screen has set or was notified of. */
  #knownView = this.#view;
  #wasDragged = false;

  /** Loads the renderer and the outlines only now, since most pages have no map. */
  async initializeMap({ element: container, initZoom, initLat, initLon }: InitialMap): Promise<void> {
    this.destroy();
    this.#abortController = new AbortController();
    const { signal } = this.#abortController;
    this.#container = container;
    this.#show({ latitude: initLat, longitude: initLon, zoom: initZoom });
    const [createRenderer, outlines] = await Promise.all([loadRenderer(), loadCountryOutlines()]);
    if (signal.aborted) return;
    this.#renderer = createRenderer({
      container,
      outlines,
      view: this.#view,
      label: say('map.MAP'),
      onMove: (view) => this.#acceptUserView(view),
      onMoveEnd: () => this.#reportMove(),
    });
    const { surface } = this.#renderer;
    if (this.#towns) surface.append(this.#towns.layer.element);
    surface.append(this.#pins.layer.element);
    surface.addEventListener('pointerdown', () => this.#beginGesture(), { signal });
    surface.addEventListener('click', (event) => this.#reportTap(event), { signal });
    const resizeObserver = new ResizeObserver(() => {
      this.#size = { width: container.clientWidth, height: container.clientHeight };
      this.#placePins();
    });
    resizeObserver.observe(container);
    signal.addEventListener('abort', () => resizeObserver.disconnect());
  }

  /** Also releases the WebGL context, since a page can only have a few. */
  destroy(): void {
    this.#abortController?.abort();
    this.#renderer?.destroy();
    this.#renderer = undefined;
  }

  /** Moves to the user's location and marks it. */
  updateMapCenter(latitude: number, longitude: number): void {
    this.#pins.setLocation({ latitude, longitude });
    this.setMapCenter({ latitude, longitude });
  }

  removeCurrentLocation(): void {
    this.#pins.setLocation(undefined);
  }

  setMapCenter({ latitude, longitude }: MapPoint): void {
    this.#show({ ...this.#view, latitude, longitude });
  }

  setMapZoomLevel(zoom: number): void {
    this.#show({ ...this.#view, zoom });
  }

  /** Zooms as if the user had made a gesture, so this emits events. */
  zoomBy(steps: number): void {
    this.#acceptUserView({ ...this.#view, zoom: this.#view.zoom + steps });
    this.#renderer?.show(this.#view);
    this.#reportMove();
  }

  addDataset({ markers }: MapDataset): void {
    this.#pins.add(markers);
    this.#placePins();
  }

  removeDataset(): void {
    this.#pins.clear();
  }

  removeDatasetByKey(keys: readonly MapMarker['primaryKeyValue'][], objectName: string): void {
    this.#pins.remove(keys, objectName);
    this.#placePins();
  }

  selectPin(pinId: string | null): void {
    this.#pins.select(pinId);
  }

  /** Sets the controls in front of the map. Pins that they cover are shown beside them. */
  avoidControls(controls: readonly Element[]): void {
    this.#controls = controls;
    this.#placePins();
  }

  getBounds(): MapBounds | undefined {
    return this.#container && boundsOf(this.#view, this.#container.clientWidth, this.#container.clientHeight);
  }

  #show(requestedView: MapView): void {
    const view = limitView(requestedView);
    if (!Object.values(view).every(Number.isFinite)) return;
    // Screens set the center that they were just notified of. Drawing it again would interrupt the user's next gesture.
    if (differInPlace(view, this.#view) || differ(view.zoom, this.#view.zoom)) {
      this.#renderer?.show(view);
      this.#view = view;
    }
    this.#knownView = this.#view;
    this.#placePins();
  }

  #findControlAreas(): readonly Area[] {
    const map = this.#container?.getBoundingClientRect();
    if (!map) return [];
    const middle = { x: map.x + map.width / 2, y: map.y + map.height / 2 };
    return this.#controls
      .map((control) => control.getBoundingClientRect())
      .filter(({ width }) => width > 0)
      .map(({ x, y, width, height }) => new DOMRect(x - middle.x, y - middle.y, width, height));
  }

  #beginGesture(): void {
    this.#wasDragged = false;
  }

  /** Stores the view to which the user has moved the map. */
  #acceptUserView(view: MapView): void {
    this.#wasDragged = true;
    this.#view = limitView(view);
    this.#placePins(true);
  }

  #placePins(isDragged = false): void {
    const { width, height } = this.#size;
    this.#towns?.move(this.#view, width, height, isDragged);
    this.#pins.move(this.#view, width, height, isDragged ? undefined : this.#findControlAreas());
  }

  #reportMove(): void {
    const [before, view] = [this.#knownView, this.#view];
    this.#placePins();
    this.#knownView = view;
    const detail = { zoom: view.zoom, center: { lat: view.latitude, lng: view.longitude } };
    if (differ(before.zoom, view.zoom)) this.#emit('mapZoom', detail);
    else if (differInPlace(before, view)) this.#emit('mapPan', detail);
  }

  #reportTap({ target, detail: clicks }: MouseEvent): void {
    // A mouse also clicks at the end of a drag. Keyboard clicks, which have a click count of 0, never end a drag.
    if ((this.#wasDragged && clicks > 0) || !(target instanceof Node)) return;
    const pin = this.#pins.find(target);
    if (pin) this.#emit('mapPinSelect', pin);
    else this.#emit('mapClick', null);
  }

  #emit<Name extends keyof MapEvents>(name: Name, detail: MapEvents[Name]): void {
    this.#container?.dispatchEvent(new CustomEvent(name, { detail, bubbles: true }));
  }
}
