import { say } from '../../../../i18n/map.ts';
import type { MapMarker, MapPinDetail, MapPoint } from '../types.ts';
import { PinLayer } from './pinLayer.ts';
import { type MapView, offsetOf, type Pixels, project } from './projection.ts';

/** Pins that are closer to each other than this, in pixels, are merged. */
const minDistance = 32;
/**
 * Maximum distance in pixels by which a pin moves to be clear of the controls. Otherwise, it would seem to be in another
 * town.
 */
const maxShift = 80;
/** Size of a pin above its tip, with a margin. */
const pinSize = { width: 36, height: 42 };

/** Area of a control in front of the map, in pixels from the middle of the map. */
export type Area = Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>;

interface Pin extends MapPoint {
  readonly button: HTMLButtonElement;
  /** Includes the markers of merged pins. */
  markers: readonly MapMarker[];
}

const positionOf = ({ coordinates: [latitude, longitude] }: MapMarker) => `${latitude},${longitude}`;

const idOfRecord = (objectName: string, key: MapMarker['primaryKeyValue']) => `${objectName}/${key}`;

const distanceOf = (one: Pixels, other: Pixels) => Math.hypot(one.x - other.x, one.y - other.y);

/** Whether one of these controls covers the pin with this tip, or a part of it. */
const isCovered = ({ x, y }: Pixels, controls: readonly Area[]) =>
  controls.some(
    ({ left, right, top, bottom }) =>
      x + pinSize.width / 2 > left && x - pinSize.width / 2 < right && y > top && y - pinSize.height < bottom,
  );

/** Returns the positions next to each control at which it doesn't cover the pin, nearest first. */
const findClearPositions = ({ x, y }: Pixels, controls: readonly Area[]): readonly Pixels[] =>
  controls
    .flatMap(({ left, right, top, bottom }) => [
      { x: left - pinSize.width / 2, y },
      { x: right + pinSize.width / 2, y },
      { x, y: top },
      { x, y: bottom + pinSize.height },
    ])
    .filter((position) => !isCovered(position, controls))
    .toSorted((one, other) => distanceOf(one, { x, y }) - distanceOf(other, { x, y }));

function createElement<Tag extends 'div' | 'span' | 'button'>(tag: Tag, className: string): HTMLElementTagNameMap[Tag] {
  return Object.assign(document.createElement(tag), { className });
}

/** Shows the icon of a single record, or the number of records. */
function updateLabel({ button, markers }: Pin): void {
  const onlyMarker = markers.length === 1 ? markers[0] : undefined;
  const content = createElement('span', onlyMarker ? 'vkm-icon' : 'spatial-map-count');
  content.textContent = onlyMarker ? onlyMarker.iconName : String(markers.length);
  content.ariaHidden = 'true';
  button.replaceChildren(content);
  button.ariaLabel = onlyMarker ? onlyMarker.objectLabel : say('map.RECORDS', markers.length);
}

/** All marks on the map, independent of the renderer: a pin for each position with markers, and the user's location. */
export class Pins {
  readonly layer = new PinLayer();

  readonly #markers = new Map<string, MapMarker>();
  readonly #pins = new Map<string, Pin>();
  readonly #locationMark = Object.assign(createElement('div', 'spatial-map-location'), { role: 'img' });
  #selectedId: string | null = null;
  #view: MapView = { latitude: 0, longitude: 0, zoom: 0 };
  #size = { width: 0, height: 0 };
  #controls: readonly Area[] = [];

  add(markers: readonly MapMarker[]): void {
    for (const marker of markers) this.#markers.set(idOfRecord(marker.objectName, marker.primaryKeyValue), marker);
    this.#updatePins();
  }

  remove(keys: readonly MapMarker['primaryKeyValue'][], objectName: string): void {
    for (const key of keys) this.#markers.delete(idOfRecord(objectName, key));
    this.#updatePins();
  }

  clear(): void {
    this.#markers.clear();
    this.#updatePins();
  }

  /**
   * Merges the pins again when the zoom has changed, or if there are controls. During the user's gesture, `controls` is
   * undefined, and no pins are merged or separated.
   */
  move(view: MapView, width: number, height: number, controls: readonly Area[] | undefined): void {
    if (controls) {
      const isChanged = view.zoom !== this.#view.zoom || controls.length > 0 || this.#controls.length > 0;
      this.#view = view;
      this.#size = { width, height };
      this.#controls = controls;
      if (isChanged) this.#updatePins();
    }
    this.layer.move(view, width, height, !controls);
  }

  /** Selects this pin, or the one with which it was merged. */
  select(pinId: string | null): void {
    this.#selectedId = pinId;
    for (const { button, markers } of this.#pins.values())
      button.ariaPressed = String(markers.some((marker) => positionOf(marker) === pinId));
  }

  setLocation(location: MapPoint | undefined): void {
    this.#locationMark.ariaLabel = say('map.CURRENT_LOCATION');
    if (location) this.layer.put(this.#locationMark, location);
    else this.layer.remove(this.#locationMark);
  }

  get points(): readonly MapPoint[] {
    return [...this.#pins.values()];
  }

  /** Returns the pin that contains this node. */
  find(part: Node): MapPinDetail | undefined {
    for (const [pinId, { button, ...pin }] of this.#pins) if (button.contains(part)) return { pinId, ...pin };
    return undefined;
  }

  /**
   * Groups the markers by position, and merges pins that would cover each other. Remaining pins keep their button, and
   * with it the focus.
   */
  #updatePins(): void {
    const markersByPosition = new Map<string, MapMarker[]>();
    for (const marker of this.#markers.values()) {
      const position = positionOf(marker);
      markersByPosition.set(position, [...(markersByPosition.get(position) ?? []), marker]);
    }
    for (const pin of this.#pins.values()) pin.markers = [];
    // Pins by their square on the map, so that each one is only compared with those around it.
    const squares = new Map<string, Pin[]>();
    for (const markers of markersByPosition.values()) {
      const [latitude, longitude] = markers[0]?.coordinates ?? [0, 0];
      const { x, y } = project({ latitude, longitude }, this.#view.zoom);
      const [column, row] = [Math.floor(x / minDistance), Math.floor(y / minDistance)];
      const isNear = (pin: Pin) => {
        const position = project(pin, this.#view.zoom);
        return Math.hypot(position.x - x, position.y - y) < minDistance;
      };
      const pinsAround = [column - 1, column, column + 1].flatMap((nearColumn) =>
        [row - 1, row, row + 1].flatMap((nearRow) => squares.get(`${nearColumn},${nearRow}`) ?? []),
      );
      let pin = pinsAround.find(isNear);
      if (!pin) {
        pin = this.#pinAt(latitude, longitude);
        const square = `${column},${row}`;
        squares.set(square, [...(squares.get(square) ?? []), pin]);
      }
      pin.markers = [...pin.markers, ...markers];
    }
    this.#uncoverPins();
    for (const [id, pin] of this.#pins) {
      if (pin.markers.length > 0) {
        updateLabel(pin);
      } else {
        this.layer.remove(pin.button);
        this.#pins.delete(id);
      }
    }
    this.select(this.#selectedId);
  }

  /**
   * Moves each pin behind a control to the nearest position beside it, or merges it with the pin that is there. Does
   * nothing if users must move the map to see the pin's place.
   */
  #uncoverPins(): void {
    const { width, height } = this.#size;
    const isVisible = ({ x, y }: Pixels) => Math.abs(x) < width / 2 && Math.abs(y - pinSize.height / 2) < height / 2;
    const pins = [...this.#pins.values()]
      .filter(({ markers }) => markers.length > 0)
      .map((pin) => ({ pin, offset: offsetOf(pin, this.#view) }));
    const coveredPins = pins.filter(({ offset }) => isCovered(offset, this.#controls));
    const shownPins = pins.filter(({ offset }) => !isCovered(offset, this.#controls));
    for (const { pin } of shownPins) this.layer.shift(pin.button, { x: 0, y: 0 });
    for (const { pin, offset } of coveredPins) {
      const position = findClearPositions(offset, this.#controls).find(isVisible);
      const target = position && distanceOf(position, offset) <= maxShift ? position : offset;
      const pinThere = shownPins.find((other) => distanceOf(other.offset, target) < minDistance);
      if (pinThere && target !== offset) {
        pinThere.pin.markers = [...pinThere.pin.markers, ...pin.markers];
        pin.markers = [];
      } else {
        this.layer.shift(pin.button, { x: target.x - offset.x, y: target.y - offset.y });
        shownPins.push({ pin, offset: target });
      }
    }
  }

  #pinAt(latitude: number, longitude: number): Pin {
    const id = `${latitude},${longitude}`;
    const existingPin = this.#pins.get(id);
    if (existingPin) return existingPin;
    const button = Object.assign(createElement('button', 'spatial-map-pin'), { type: 'button' });
    const pin = { latitude, longitude, button, markers: [] };
    this.#pins.set(id, pin);
    this.layer.put(button, pin);
    return pin;
  }
}
