import type { Point } from '../../../plx/geom/point.ts';
import type { Timeline } from '../timeline.ts';

/** How near an end of the view something has to be dragged for the time to move on. */
const EDGE = 40;
/** In milliseconds. A page is turned only for those who wait for it. */
const [STEP_TIME, PAGE_TIME] = [250, 2000];

/** Moves on while something is dragged near an end of what is on show. Ends with `end`. */
export class EdgePan {
  readonly #timeline: Timeline;
  readonly #onMove: () => void;
  #waiting: { readonly direction: 'next' | 'previous'; readonly timer: ReturnType<typeof setInterval> } | undefined;

  constructor(timeline: Timeline, onMove: () => void) {
    this.#timeline = timeline;
    this.#onMove = onMove;
  }

  /** The point lies on the stage. */
  follow(point: Point): void {
    const direction = this.#getDirection(point);
    if (direction === this.#waiting?.direction) return;
    this.end();
    if (!direction) return;
    const time = this.#timeline.isDiscreteNavigationMode() ? PAGE_TIME : STEP_TIME;
    this.#waiting = { direction, timer: setInterval(() => this.#move(direction), time) };
  }

  end(): void {
    clearInterval(this.#waiting?.timer);
    this.#waiting = undefined;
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

  /** By an interval of the axis, or by a page. */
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
