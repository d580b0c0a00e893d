/** From the edge of a scroller, in pixels, and how far it scrolls in each frame at the edge itself. */
const reach = 48;
const fastest = 14;

function findScroller(element: Element | null): Element | undefined {
  for (let each = element; each; each = each.parentElement) {
    const isPage = each === document.documentElement;
    if (each.scrollHeight <= each.clientHeight) continue;
    if (isPage || /auto|scroll/.test(getComputedStyle(each).overflowY)) return each;
  }
  return undefined;
}

/** How far to scroll for a pointer at `y` between two edges: more the nearer it is to one of them. */
export function getEdgeStep(y: number, top: number, bottom: number): number {
  const near = Math.min(reach, (bottom - top) / 4);
  const depth = Math.max(0, top + near - y) - Math.max(0, y - bottom + near);
  return -Math.round(fastest * Math.max(-1, Math.min(1, depth / near)));
}

/** Scrolls what lies below a finger that drags along its edge, as browsers do for a mouse. */
export class EdgeScroll {
  #frame = 0;
  #scroller: Element | undefined;
  #step = 0;

  /** `onScroll` is called whenever something else lies below the finger. */
  constructor(
    signal: AbortSignal,
    private readonly onScroll: () => void,
  ) {
    signal.addEventListener('abort', () => {
      cancelAnimationFrame(this.#frame);
      this.#step = 0;
    });
  }

  follow(element: Element | null, y: number): void {
    const scroller = findScroller(element);
    this.#scroller = scroller;
    const isPage = scroller === document.documentElement;
    const { top = 0, bottom = 0 } = isPage
      ? { top: 0, bottom: window.innerHeight }
      : (scroller?.getBoundingClientRect() ?? {});
    this.#step = scroller ? getEdgeStep(y, top, bottom) : 0;
    if (this.#step !== 0) this.#frame ||= requestAnimationFrame(() => this.#scroll());
  }

  #scroll(): void {
    this.#frame = 0;
    const before = this.#scroller?.scrollTop;
    this.#scroller?.scrollBy({ top: this.#step, behavior: 'instant' });
    if (this.#scroller?.scrollTop !== before) this.onScroll();
  }
}
