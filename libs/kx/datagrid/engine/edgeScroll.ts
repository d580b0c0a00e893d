import type { GridAxis } from '../../providers/older/gridContract.ts';
import type { GridHost } from './host.ts';
import { seenBox } from './seenCells.ts';

/** How near to an edge the pointer has to be, and how fast the grid then scrolls, in pixels and pixels a frame. */
const [near, step] = [32, 10];

/** Scrolls on while the user holds something near an edge of the cells. */
export class EdgeScroll {
  #frame = 0;
  #last: PointerEvent | undefined;

  constructor(
    private readonly host: GridHost,
    private readonly axis: GridAxis | 'both',
    /** Called after each step, since other cells are under the pointer then. */
    private readonly follow: () => void,
    private readonly margin = near,
  ) {}

  move(event: PointerEvent): void {
    this.#last = event;
    this.#frame ||= requestAnimationFrame(this.#run);
  }

  stop(): void {
    cancelAnimationFrame(this.#frame);
    this.#frame = 0;
  }

  readonly #run = (): void => {
    this.#frame = 0;
    const { frame, parts } = this.host;
    if (!this.#last) return;
    const { clientX, clientY } = this.#last;
    const { viewport } = parts;
    const { top, bottom, left, right } = seenBox(this.host);
    const { margin } = this;
    const towards = (at: number, from: number, to: number) =>
      at < from + margin ? -step : at > to - margin ? step : 0;
    const [before, beside] = [viewport.top, viewport.left];
    const isRtl = getComputedStyle(frame.databody).direction === 'rtl';
    const across = this.axis === 'row' ? 0 : towards(clientX, left, right);
    viewport.scrollTo({
      top: before + (this.axis === 'column' ? 0 : towards(clientY, top, bottom)),
      left: beside + (isRtl ? -across : across),
    });
    if (viewport.top === before && viewport.left === beside) return;
    this.follow();
    this.#frame = requestAnimationFrame(this.#run);
  };
}
