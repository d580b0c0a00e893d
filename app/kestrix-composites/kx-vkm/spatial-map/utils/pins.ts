import { say } from '../../../../i18n/map.ts';
import type { MapMarker, MapPinDetail, MapPoint } from '../types.ts';
import { PinLayer } from './pinLayer.ts';

interface Pin extends MapPoint {
  readonly button: HTMLButtonElement;
  markers: readonly MapMarker[];
}

const idOfRecord = (objectName: string, key: MapMarker['primaryKeyValue']) => `${objectName}/${key}`;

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

  select(pinId: string | null): void {
    this.#selectedId = pinId;
    for (const [id, { button }] of this.#pins) button.ariaPressed = String(id === pinId);
  }

  setLocation(location: MapPoint | undefined): void {
    this.#locationMark.ariaLabel = say('map.CURRENT_LOCATION');
    if (location) this.layer.put(this.#locationMark, location);
    else this.layer.remove(this.#locationMark);
  }

  /** Returns the pin that contains this node. */
  find(part: Node): MapPinDetail | undefined {
    for (const [pinId, { button, ...pin }] of this.#pins) if (button.contains(part)) return { pinId, ...pin };
    return undefined;
  }

  /** Groups the markers by position. Remaining pins keep their button, and with it the focus. */
  #updatePins(): void {
    for (const pin of this.#pins.values()) pin.markers = [];
    for (const marker of this.#markers.values()) {
      const pin = this.#pinAt(...marker.coordinates);
      pin.markers = [...pin.markers, marker];
    }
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
