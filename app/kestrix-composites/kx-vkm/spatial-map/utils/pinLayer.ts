import type { MapPoint } from '../types.ts';
import { type MapView, offsetOf, type Pixels } from './projection.ts';

/** Distance from the edge of the map at which a pin still extends into it, in pixels. */
const pinMargin = 48;
/**
 * Distance of a drag after which the layer checks which pins are visible, in pixels. Pins within this distance are
 * shown in advance.
 */
const recheckDistance = 150;
/**
 * Distance after which positions are calculated again, in pixels. Beyond it, the shorter way around the world could
 * change.
 */
const recalculationDistance = 20_000;

interface Item {
  readonly point: MapPoint;
  /** Relative to the middle of the layer. */
  spot: Pixels;
  isWritten: boolean;
}

const isWithin = ({ x, y }: Pixels, width: number, height: number) => Math.abs(x) < width && Math.abs(y) < height;

/**
 * Layer with all marks on the map. A drag moves the layer as a whole, however many marks there are. They only get new
 * positions when the zoom changes.
 */
export class PinLayer {
  /** Has no size, and is in the middle of the map. */
  readonly element = Object.assign(document.createElement('div'), { className: 'spatial-map-pins' });

  readonly #items = new Map<HTMLElement, Item>();
  /** The view whose middle is the middle of the layer. */
  #origin: MapView = { latitude: 0, longitude: 0, zoom: 0 };
  /** Position of the layer when it last checked which elements are visible. */
  #seenFrom: Pixels | undefined;

  /** The element has no position until the next `move`. */
  put(element: HTMLElement, point: MapPoint): void {
    this.#items.set(element, { point, spot: offsetOf(point, this.#origin), isWritten: false });
    this.element.append(element);
    this.#seenFrom = undefined;
  }

  remove(element: HTMLElement): void {
    this.#items.delete(element);
    element.remove();
  }

  /** Hides elements outside the map, so that drags and the Tab key can skip them. */
  move(view: MapView, width: number, height: number, isDragged = false): void {
    let drift = offsetOf(this.#origin, view);
    if (view.zoom !== this.#origin.zoom || !isWithin(drift, recalculationDistance, recalculationDistance)) {
      this.#origin = view;
      this.#seenFrom = undefined;
      drift = { x: 0, y: 0 };
      for (const item of this.#items.values()) {
        item.spot = offsetOf(item.point, view);
        item.isWritten = false;
      }
    }
    this.element.style.translate = `${drift.x.toFixed(1)}px ${drift.y.toFixed(1)}px`;
    const { x = 0, y = 0 } = this.#seenFrom ?? {};
    const hasMoved = !this.#seenFrom || !isWithin({ x: drift.x - x, y: drift.y - y }, recheckDistance, recheckDistance);
    if (isDragged && !hasMoved) return;
    this.#seenFrom = drift;
    const margin = isDragged ? pinMargin + recheckDistance : pinMargin;
    for (const [element, item] of this.#items) {
      const place = { x: item.spot.x + drift.x, y: item.spot.y + drift.y };
      const isVisible = isWithin(place, width / 2 + margin, height / 2 + margin);
      if (element.hidden === isVisible) element.hidden = !isVisible;
      if (!isVisible || item.isWritten) continue;
      element.style.translate = `${item.spot.x.toFixed(1)}px ${item.spot.y.toFixed(1)}px`;
      item.isWritten = true;
    }
  }
}
