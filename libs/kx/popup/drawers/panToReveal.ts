/*
 * Makes a drawer follow a finger that pans horizontally over the content. A pan away from the
 * drawer's edge shows the drawer, waits until the page is ready and measures it. Further moves
 * pull it by the distance of the finger, and the end of the pan slides it in or out. `#isPulling`
 * and `#size` connect these steps: without a size, moves have no effect and the end of the pan
 * slides the drawer out.
 */
import { Context } from '../../kernel/busy/context.ts';
import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import { attachGestures, RecognizedGestureEvent } from '../../widget/gestures/elementGestures.ts';
import type { Gesture } from '../../widget/gestures/pointerTrack.ts';
import { Drawer } from './drawer.ts';
import type { DrawerOptions } from './drawerOptions.ts';
import { type DrawerElements, findDrawerElements, measure } from './movement.ts';

/** Returns the horizontal direction of a gesture. */
function directionOf({ deltaX }: Gesture): 'start' | 'end' {
  // From left to right, a deltaX of -20 gives "start" and 20 gives "end". From right to left, it's
  // the reverse.
  return deltaX < 0 === (getReadingDirection() === 'ltr') ? 'start' : 'end';
}

/** Lets the user pull in a drawer with a finger that moves over the content. */
class PanToReveal {
  readonly #drawer: Drawer;
  readonly #options: DrawerOptions & { readonly edge: 'start' | 'end' };
  #isPulling = false;
  /** Size of the open drawer. Undefined until it has been measured. */
  #size: string | undefined;
  #pulledPixels = 0;

  constructor(
    options: DrawerOptions,
    private readonly elements: DrawerElements,
  ) {
    const { drawer, outer } = elements;
    // Without an explicit edge, the class of the drawer decides.
    const edge = options.edge ?? (drawer.classList.contains('kx-offcanvas-start') ? 'start' : 'end');
    this.#drawer = Drawer.of(drawer);
    this.#options = { ...options, edge: edge === 'start' ? 'start' : 'end', displayMode: 'push' };
    attachGestures(outer, { pan: 'horizontal' });
    const handlers = {
      panstart: (event: RecognizedGestureEvent) => void this.#startPulling(event),
      panmove: ({ gesture }: RecognizedGestureEvent) => this.#pull(gesture),
      panend: ({ gesture }: RecognizedGestureEvent) => void this.#endPulling(gesture),
    };
    for (const [type, handler] of Object.entries(handlers)) {
      outer.addEventListener(type, (event) => {
        // Ignores gestures that bubble up from elements inside.
        if (event instanceof RecognizedGestureEvent && event.target === outer) handler(event);
      });
    }
  }

  async #startPulling(event: RecognizedGestureEvent): Promise<void> {
    const { elements } = this;
    const { edge, size } = this.#options;
    const direction = directionOf(event.gesture);
    if (this.#drawer.isOpen || !this.#fireEvent('kxpanstart', event.gesture) || direction === edge) return;
    event.stopPropagation();
    this.#isPulling = true;
    this.#drawer.show(this.#options, elements);
    // Components in the drawer may create their content only after it's shown.
    await Context.getContext(elements.outer).getBusyContext().whenReady();
    // The pan may have ended during the wait. A size set now would make later moves pull a drawer
    // that nobody is pulling.
    if (this.#isPulling) this.#size = size ?? measure(elements.drawer, edge);
  }

  #pull(gesture: Gesture): void {
    if (!this.#size) return;
    const isTowardEdge = directionOf(gesture) === this.#options.edge;
    // A finger that goes back beyond its starting point pulls by 0, not by a negative distance.
    this.#pulledPixels = isTowardEdge ? 0 : Math.abs(gesture.deltaX);
    this.#drawer.pullTo(this.#pulledPixels);
    if (!isTowardEdge) this.#fireEvent('kxpanmove', gesture);
  }

  async #endPulling(gesture: Gesture): Promise<void> {
    if (!this.#isPulling) return;
    // Both fields are reset before the slide is awaited, so moves during the slide can't pull the
    // drawer.
    const size = this.#size;
    this.#isPulling = false;
    this.#size = undefined;
    // Listeners can refuse "kxpanend", which is fired only if the drawer was measured. No minimum
    // distance is required here: 40 of 100px suffice.
    if (size && this.#fireEvent('kxpanend', gesture)) await this.#drawer.slideIn(size);
    else await this.#drawer.slideOut(this.#pulledPixels > 0);
    this.#pulledPixels = 0;
  }

  #fireEvent(type: string, gesture: Gesture): boolean {
    return this.#drawer.fireEvent(type, { direction: directionOf(gesture), distance: Math.abs(gesture.deltaX) });
  }
}

const preparedOptions = new WeakSet<DrawerOptions>();

/** Lets the user pull in a drawer with a finger. Repeated calls with the same object have no effect. */
export function setupPanToReveal(options: DrawerOptions): void {
  // Compares objects, not their contents: an equal copy would be set up again.
  if (preparedOptions.has(options)) return;
  preparedOptions.add(options);
  new PanToReveal(options, findDrawerElements(options));
}
