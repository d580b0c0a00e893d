import type { Point } from '../../../plx/geom/point.ts';
import type { Timeline } from '../timeline.ts';

/** Distance from an end of the visible area within which a drag moves the view, in pixels. */
const EDGE = 40;
/** Time between two movements, in milliseconds. Pages take longer, so that they only turn for users who wait for it. */
const [STEP_TIME, PAGE_TIME] = [250, 2000];

/** Moves the view while something is dragged near an end of it. Callers must finish with `end`. */
export class EdgePan {
  readonly #timeline: Timeline;
  readonly #onMove: () => void;
  #activePan: { readonly direction: 'next' | 'previous'; readonly timer: ReturnType<typeof setInterval> } | undefined;

  constructor(timeline: Timeline, onMove: () => void) {
    this.#timeline = timeline;
    this.#onMove = onMove;
  }

  /** The point is in stage coordinates. */
  handlePointerMove(point: Point): void {
    const direction = this.#getDirection(point);
    if (direction === this.#activePan?.direction) return;
    this.end();
    if (!direction) return;
    const time = this.#timeline.isDiscreteNavigationMode() ? PAGE_TIME : STEP_TIME;
    this.#activePan = { direction, timer: setInterval(() => this.#move(direction), time) };
  }

  end(): void {
    clearInterval(this.#activePan?.timer);
    this.#activePan = undefined;
  }

  #getDirection({ x, y }: Point): 'next' | 'previous' | undefined {
    const timeline = this.#timeline;
    const { x: left, y: top, w, h } = timeline.getGraphicalAreaBounds();
    const [at, length] = timeline.isVertical() ? [y - top, h] : [x - left, w];
    const isMirrored = !timeline.isVertical() && timeline.isRTL();
    if (at < EDGE) return isMirrored ? 'next' : 'previous';
    if (at > length - EDGE) return isMirrored ? 'previous' : 'next';
    return undefined;
  }

  /** Moves by one interval of the axis, or by one page. */
  #move(direction: 'next' | 'previous'): void {
    const timeline = this.#timeline;
    if (timeline.isDiscreteNavigationMode()) timeline.turnPage(direction);
    else {
      const start = timeline.getViewportStartTime() ?? timeline.getStartTime();
      const next = timeline.getTimeAxis().getAdjacentDate(start, undefined, direction).getTime();
      const pixels = timeline.getDatePos(next) - timeline.getDatePos(start);
      timeline.panBy(timeline.isVertical() ? 0 : pixels, timeline.isVertical() ? pixels : 0);
    }
    this.#onMove();
  }
}
