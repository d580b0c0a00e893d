import type { MapPoint } from '../types.ts';
import { type MapView, offsetOf, type Pixels } from './projection.ts';

/** Pixels beyond the edge of the map from where a pin still reaches into it. */
const reach = 48;
/** Pixels that a drag goes before it is looked which pins have come into sight. So many more are there beforehand. */
const stride = 150;
/** After so many pixels places are worked out again, before the way round the world would matter. */
const farthest = 20_000;

interface Item {
  readonly point: MapPoint;
  /** From the middle of the layer. */
  spot: Pixels;
  isWritten: boolean;
}

const isWithin = ({ x, y }: Pixels, width: number, height: number) => Math.abs(x) < width && Math.abs(y) < height;

/**
 * Holds what lies on the map. A drag moves it as a whole, however much that is; only another zoom gives its elements other
 * places in it.
 */
export class PinLayer {
  /** Has no size, and stands in the middle of the map. */
  readonly element = Object.assign(document.createElement('div'), { className: 'spatial-map-pins' });

  readonly #items = new Map<HTMLElement, Item>();
  /** The view whose middle is that of the layer. */
  #origin: MapView = { latitude: 0, longitude: 0, zoom: 0 };
  /** Where the layer was when it was last looked which elements are in sight. */
  #seenFrom: Pixels | undefined;

  /** It has no place before the next `move`. */
  put(element: HTMLElement, point: MapPoint): void {
    this.#items.set(element, { point, spot: offsetOf(point, this.#origin), isWritten: false });
    this.element.append(element);
    this.#seenFrom = undefined;
  }

  remove(element: HTMLElement): void {
    this.#items.delete(element);
    element.remove();
  }

  /** Elements out of sight are hidden, so that neither a drag nor the Tab key has to go through them. */
  move(view: MapView, width: number, height: number, isDragged = false): void {
    let drift = offsetOf(this.#origin, view);
    if (view.zoom !== this.#origin.zoom || !isWithin(drift, farthest, farthest)) {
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
    const hasMoved = !this.#seenFrom || !isWithin({ x: drift.x - x, y: drift.y - y }, stride, stride);
    if (isDragged && !hasMoved) return;
    this.#seenFrom = drift;
    const margin = isDragged ? reach + stride : reach;
    for (const [element, item] of this.#items) {
      const place = { x: item.spot.x + drift.x, y: item.spot.y + drift.y };
      const isInSight = isWithin(place, width / 2 + margin, height / 2 + margin);
      if (element.hidden === isInSight) element.hidden = !isInSight;
      if (!isInSight || item.isWritten) continue;
      element.style.translate = `${item.spot.x.toFixed(1)}px ${item.spot.y.toFixed(1)}px`;
      item.isWritten = true;
    }
  }
}
