import type { MapPoint } from '../types.ts';
import { type MapView, offsetOf, type Pixels } from './projection.ts';

/** Margin around the map, in pixels. A pin in this margin is still partly visible. */
const pinMargin = 48;
/**
 * Distance of a drag after which the layer checks again which pins are visible, in pixels. During a drag, the layer
 * also shows pins that are up to this far outside the map, since they may come into view before the next check.
 */
const recheckDistance = 150;
/**
 * Distance of a drag after which all positions are calculated again, in pixels. After longer drags, a pin could be
 * nearer in the other direction around the world.
 */
const recalculationDistance = 20_000;

interface PlacedElement {
  readonly point: MapPoint;
  /** Position relative to the middle of the layer. */
  offset: Pixels;
  /** Distance in pixels at which the element is displayed beside its point. */
  shift: Pixels;
  /** Whether the element's style contains this position. */
  isStyled: boolean;
}

const isWithin = ({ x, y }: Pixels, width: number, height: number) => Math.abs(x) < width && Math.abs(y) < height;

/**
 * Layer with the pins and the mark for the user's location. A drag moves the layer as a whole, however many elements it
 * contains. They only get new positions when the zoom changes.
 */
export class PinLayer {
  /** The layer's element. It has no size, and is in the middle of the map. */
  readonly element = Object.assign(document.createElement('div'), { className: 'spatial-map-pins' });

  readonly #items = new Map<HTMLElement, PlacedElement>();
  /** The view whose middle is the middle of the layer. */
  #origin: MapView = { latitude: 0, longitude: 0, zoom: 0 };
  /** Position of the layer when it last checked which elements are visible. */
  #lastCheckedOffset: Pixels | undefined;

  /** The element has no position until the next `move`. */
  put(element: HTMLElement, point: MapPoint): void {
    this.#items.set(element, { point, offset: offsetOf(point, this.#origin), shift: { x: 0, y: 0 }, isStyled: false });
    this.element.append(element);
    this.#lastCheckedOffset = undefined;
  }

  /** Displays the element beside its point from the next `move` on. */
  shift(element: HTMLElement, shift: Pixels): void {
    const item = this.#items.get(element);
    if (!item || (item.shift.x === shift.x && item.shift.y === shift.y)) return;
    item.shift = shift;
    item.isStyled = false;
  }

  remove(element: HTMLElement): void {
    this.#items.delete(element);
    this.#leave(element);
    element.remove();
  }

  /** Moves the layer to this view. Hides elements outside the map, so that drags and the Tab key can skip them. */
  move(view: MapView, width: number, height: number, isDragged = false): void {
    let layerOffset = offsetOf(this.#origin, view);
    if (view.zoom !== this.#origin.zoom || !isWithin(layerOffset, recalculationDistance, recalculationDistance)) {
      this.#origin = view;
      this.#lastCheckedOffset = undefined;
      layerOffset = { x: 0, y: 0 };
      for (const item of this.#items.values()) {
        item.offset = offsetOf(item.point, view);
        item.isStyled = false;
      }
    }
    this.element.style.translate = `${layerOffset.x.toFixed(1)}px ${layerOffset.y.toFixed(1)}px`;
    const { x = 0, y = 0 } = this.#lastCheckedOffset ?? {};
    const hasMoved =
      !this.#lastCheckedOffset ||
      !isWithin({ x: layerOffset.x - x, y: layerOffset.y - y }, recheckDistance, recheckDistance);
    if (isDragged && !hasMoved) return;
    this.#lastCheckedOffset = layerOffset;
    const margin = isDragged ? pinMargin + recheckDistance : pinMargin;
    for (const [element, item] of this.#items) {
      const offsetFromCenter = { x: item.offset.x + layerOffset.x, y: item.offset.y + layerOffset.y };
      const isVisible = isWithin(offsetFromCenter, width / 2 + margin, height / 2 + margin);
      if (!isVisible) this.#leave(element);
      if (element.hidden === isVisible) element.hidden = !isVisible;
      if (!isVisible || item.isStyled) continue;
      const [x, y] = [item.offset.x + item.shift.x, item.offset.y + item.shift.y];
      element.style.translate = `${x.toFixed(1)}px ${y.toFixed(1)}px`;
      item.isStyled = true;
    }
  }

  /** Moves the focus from a pin that disappears to the map, which the user can still move with the arrow keys. */
  #leave(element: HTMLElement): void {
    if (element !== document.activeElement) return;
    const map = this.element.closest('.spatial-map')?.querySelector<HTMLElement>('[role="region"]');
    map?.focus({ preventScroll: true });
  }
}
