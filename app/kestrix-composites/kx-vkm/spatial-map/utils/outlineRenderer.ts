/*
 * Draws the map as a single SVG path that is built once and then only transformed. Keys and
 * fingers both end in `#move`, which draws the new view and passes it to `onMove`; `onMoveEnd`
 * follows after a key press or when the last finger is lifted. Views set from outside go through
 * `show`, which calls neither, so they aren't mistaken for the user's gestures.
 */
import type { MultiPolygon } from 'geojson';
import { limitView, type MapView, type Pixels, pointAt, project } from './projection.ts';
import type { Renderer, RendererOptions } from './renderer.ts';

const svgNamespace = 'http://www.w3.org/2000/svg';

/** Distance that an arrow key moves the map, in pixels. */
const keyStep = 100;
const keyMoves: Readonly<Record<string, Pixels>> = {
  ArrowLeft: { x: -keyStep, y: 0 },
  ArrowRight: { x: keyStep, y: 0 },
  ArrowUp: { x: 0, y: -keyStep },
  ArrowDown: { x: 0, y: keyStep },
};

/** Movement tolerance of a tap, in pixels. */
const tapTolerance = 4;

/**
 * Projects at zoom 0, so that `show` can reach other zoom levels by scaling. Three decimals there
 * are steps of about 2 pixels at zoom 11.
 */
function pathOf({ coordinates }: MultiPolygon): string {
  const toPathPoint = ([longitude = 0, latitude = 0]: readonly number[]) => {
    const { x, y } = project({ latitude, longitude }, 0);
    return `${x.toFixed(3)} ${y.toFixed(3)}`;
  };
  return coordinates.flatMap((rings) => rings.map((ring) => `M${ring.map(toPathPoint).join('L')}Z`)).join('');
}

/** Draws plain outlines, for web views without WebGL. One finger or the arrow keys move the map, two fingers zoom. */
export class OutlineRenderer implements Renderer {
  readonly surface = document.createElement('div');

  readonly #path = document.createElementNS(svgNamespace, 'path');
  readonly #abortController = new AbortController();
  /**
   * Last handled position of each pointer that was pressed on the map, by pointer ID. Pointers
   * that aren't in here are ignored, such as a mouse that only hovers.
   */
  readonly #fingers = new Map<number, Pixels>();
  #isDragging = false;
  #view: MapView;

  constructor(private readonly options: RendererOptions) {
    const { surface } = this;
    const drawing = document.createElementNS(svgNamespace, 'svg');
    drawing.ariaHidden = 'true';
    drawing.append(this.#path);
    this.#path.setAttribute('d', pathOf(options.outlines));
    Object.assign(surface, {
      className: 'spatial-map-outlines',
      role: 'region',
      ariaLabel: options.label,
      tabIndex: 0,
    });
    surface.append(drawing);
    options.container.append(surface);
    options.container.classList.add('spatial-map-drawn');
    this.#view = options.view;
    this.show(options.view);

    const { signal } = this.#abortController;
    surface.addEventListener('keydown', (event) => this.#moveByKey(event), { signal });
    surface.addEventListener('pointerdown', ({ pointerId, x, y }) => this.#fingers.set(pointerId, { x, y }), {
      signal,
    });
    // The pointer isn't captured, since a tap has to reach the pin under the finger.
    window.addEventListener('pointermove', (event) => this.#moveByFinger(event), { signal });
    // Listens on the window, so that a finger lifted outside the map doesn't stay in the list.
    window.addEventListener('pointerup', (event) => this.#liftFinger(event), { signal });
    window.addEventListener('pointercancel', (event) => this.#liftFinger(event), { signal });
  }

  show(view: MapView): void {
    this.#view = view;
    const { x, y } = project(view, 0);
    // SVG applies the last transform first: the center moves to the origin, and then everything is
    // scaled around it.
    this.#path.setAttribute('transform', `scale(${2 ** view.zoom}) translate(${-x} ${-y})`);
  }

  destroy(): void {
    this.#abortController.abort();
    this.surface.remove();
  }

  #moveByKey(event: KeyboardEvent): void {
    const step = keyMoves[event.key];
    if (!step) return;
    event.preventDefault();
    this.#move(step);
    this.options.onMoveEnd();
  }

  #moveByFinger({ pointerId, x, y }: PointerEvent): void {
    const from = this.#fingers.get(pointerId);
    // Until the tolerance is exceeded, the stored position stays the starting point, so the first
    // step of a drag includes the whole distance so far.
    if (!from || (!this.#isDragging && Math.hypot(x - from.x, y - from.y) < tapTolerance)) return;
    this.#isDragging = true;
    this.#fingers.set(pointerId, { x, y });
    const other = [...this.#fingers].find(([id]) => id !== pointerId)?.[1];
    // Falls back to 1 with a single finger, which makes the zoom change log2(1 / 1) = 0, and for
    // two fingers in one spot, which avoids dividing by 0.
    const distanceToOther = (finger: Pixels) => (other && Math.hypot(finger.x - other.x, finger.y - other.y)) || 1;
    const { size } = this.#fingers;
    // Each finger contributes its share, so two fingers that both move 10 pixels move the map by
    // 10, not 20. Spreading them from 100 to 200 pixels apart zooms in by log2(2) = 1.
    this.#move(
      { x: (from.x - x) / size, y: (from.y - y) / size },
      Math.log2(distanceToOther({ x, y }) / distanceToOther(from)),
    );
  }

  #liftFinger({ pointerId }: PointerEvent): void {
    // A gesture lasts until no finger is left, so lifting one of two doesn't end it.
    if (!this.#fingers.delete(pointerId) || this.#fingers.size > 0) return;
    this.#isDragging = false;
    this.options.onMoveEnd();
  }

  #move(by: Pixels, zoomSteps = 0): void {
    this.show(limitView({ ...pointAt(by, this.#view), zoom: this.#view.zoom + zoomSteps }));
    this.options.onMove(this.#view);
  }
}
