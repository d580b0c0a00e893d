/** How near to an edge the pointer has to be, and how fast the view then scrolls, in pixels and pixels a frame. */
const [near, step] = [32, 10];

/** What scrolls on below a pointer that holds something. */
export interface HeldView {
  /** Where in the window it is seen. */
  readonly box: { readonly top: number; readonly bottom: number; readonly left: number; readonly right: number };
  /** Returns whether it has moved. */
  scrollBy(way: { readonly x: number; readonly y: number }): boolean;
}

/** Scrolls on while the user holds something near an edge of a view. */
export class HeldScroll {
  #frame = 0;
  #last: PointerEvent | undefined;

  constructor(
    private readonly view: HeldView,
    /** Called after each step, since something else is under the pointer then. */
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
    if (!this.#last) return;
    const { clientX, clientY } = this.#last;
    const { top, bottom, left, right } = this.view.box;
    const { margin } = this;
    const towards = (at: number, from: number, to: number) =>
      at < from + margin ? -step : at > to - margin ? step : 0;
    const way = { x: towards(clientX, left, right), y: towards(clientY, top, bottom) };
    if (way.x === 0 && way.y === 0) return;
    // Also where it goes no further: more may be on its way.
    this.#frame = requestAnimationFrame(this.#run);
    if (this.view.scrollBy(way)) this.follow();
  };
}
