/** Distance from an edge at which scrolling starts, and maximum scroll distance in each frame, both in pixels. */
const [defaultMargin, maxStep] = [48, 14];

/** View that scrolls while a pointer drags something near its edges. */
export interface ScrollableView {
  /** Visible area of the view in the window. */
  readonly box: { readonly top: number; readonly bottom: number; readonly left: number; readonly right: number };
  /** Returns whether the view has scrolled. */
  scrollBy(distance: { readonly x: number; readonly y: number }): boolean;
}

function findScroller(element: Element | null): Element | undefined {
  for (let each = element; each; each = each.parentElement) {
    const isPage = each === document.documentElement;
    if (each.scrollHeight <= each.clientHeight) continue;
    if (isPage || /auto|scroll/.test(getComputedStyle(each).overflowY)) return each;
  }
  return undefined;
}

/** Returns the vertically scrolling view around an element. The element can be a different one each time. */
export const viewAround = (getElement: () => Element | null): ScrollableView => ({
  get box() {
    const scroller = findScroller(getElement());
    const visibleBox = scroller === document.documentElement ? undefined : scroller?.getBoundingClientRect();
    const top = scroller ? Math.max(0, visibleBox?.top ?? 0) : Number.NEGATIVE_INFINITY;
    const bottom = scroller ? Math.min(innerHeight, visibleBox?.bottom ?? innerHeight) : Number.POSITIVE_INFINITY;
    return { top, bottom, left: Number.NEGATIVE_INFINITY, right: Number.POSITIVE_INFINITY };
  },
  scrollBy: ({ y }) => {
    const scroller = findScroller(getElement());
    const before = scroller?.scrollTop;
    scroller?.scrollBy({ top: y, behavior: 'instant' });
    return scroller?.scrollTop !== before;
  },
});

/**
 * Returns the distance to scroll for a pointer between two edges. It increases towards the edges. Scrolling starts
 * `margin` pixels before an edge. If `margin` is 0, scrolling starts only beyond the edge.
 */
export function getEdgeStep(at: number, start: number, end: number, margin = defaultMargin): number {
  const length = Math.max(1, Math.min(margin, (end - start) / 4));
  const depth = Math.max(0, at - end + length) - Math.max(0, start + length - at);
  return Math.round(maxStep * Math.max(-1, Math.min(1, depth / length)));
}

/** Keeps scrolling while the user drags something near an edge of a view. */
export class EdgeScroll<Pointer extends Pick<PointerEvent, 'clientX' | 'clientY'> = PointerEvent> {
  #frame = 0;
  #lastPointer: Pointer | undefined;

  constructor(
    private readonly view: ScrollableView,
    /** Called after each step, because another element is then below the pointer. */
    private readonly onScroll: (pointer: Pointer) => void,
    private readonly margin = defaultMargin,
  ) {}

  move(pointer: Pointer): void {
    this.#lastPointer = pointer;
    this.#frame ||= requestAnimationFrame(this.#run);
  }

  stop(): void {
    cancelAnimationFrame(this.#frame);
    this.#frame = 0;
  }

  readonly #run = (): void => {
    this.#frame = 0;
    const last = this.#lastPointer;
    if (!last) return;
    const { top, bottom, left, right } = this.view.box;
    const distance = {
      x: getEdgeStep(last.clientX, left, right, this.margin),
      y: getEdgeStep(last.clientY, top, bottom, this.margin),
    };
    if (distance.x === 0 && distance.y === 0) return;
    // Continues even if the view can't scroll any further, because more content may be loading.
    this.#frame = requestAnimationFrame(this.#run);
    if (this.view.scrollBy(distance)) this.onScroll(last);
  };
}
