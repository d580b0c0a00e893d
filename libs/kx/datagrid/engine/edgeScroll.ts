import type { GridHost } from './host.ts';

/** How near to an edge the pointer has to be, and how fast the grid then scrolls, in pixels and pixels a frame. */
const [margin, step] = [32, 10];

const towards = (at: number, from: number, to: number) => (at < from + margin ? -step : at > to - margin ? step : 0);

/** Scrolls on while the user holds something near an edge of the cells. */
export class EdgeScroll {
  #frame = 0;
  #last: PointerEvent | undefined;

  constructor(
    private readonly host: GridHost,
    private readonly isAcross: boolean,
    /** Called after each step, since other cells are under the pointer then. */
    private readonly follow: () => void,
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
    const { top, bottom, left, right } = frame.databody.getBoundingClientRect();
    const [before, beside] = [viewport.top, viewport.left];
    const isRtl = getComputedStyle(frame.databody).direction === 'rtl';
    const across = this.isAcross ? towards(clientX, left + frame.headers.row.element.offsetWidth, right) : 0;
    viewport.scrollTo({
      top: before + towards(clientY, top + frame.headers.column.element.offsetHeight, bottom),
      left: beside + (isRtl ? -across : across),
    });
    if (viewport.top === before && viewport.left === beside) return;
    this.follow();
    this.#frame = requestAnimationFrame(this.#run);
  };
}
