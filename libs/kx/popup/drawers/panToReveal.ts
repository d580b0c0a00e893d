import { Context } from '../../kernel/busy/context.ts';
import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import { attachGestures, RecognizedGestureEvent } from '../../widget/gestures/elementGestures.ts';
import type { Gesture } from '../../widget/gestures/pointerTrack.ts';
import { Drawer } from './drawer.ts';
import type { DrawerOptions } from './drawerOptions.ts';
import { type DrawerPlace, findPlace, measure } from './movement.ts';

/** Returns the horizontal direction of a gesture. */
function directionOf({ deltaX }: Gesture): 'start' | 'end' {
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
    private readonly place: DrawerPlace,
  ) {
    const { drawer, outer } = place;
    const edge = options.edge ?? (drawer.classList.contains('kx-offcanvas-start') ? 'start' : 'end');
    this.#drawer = Drawer.of(drawer);
    this.#options = { ...options, edge: edge === 'start' ? 'start' : 'end', displayMode: 'push' };
    attachGestures(outer, { pan: 'horizontal' });
    const steps = {
      panstart: (event: RecognizedGestureEvent) => void this.#begin(event),
      panmove: ({ gesture }: RecognizedGestureEvent) => this.#pull(gesture),
      panend: ({ gesture }: RecognizedGestureEvent) => void this.#end(gesture),
    };
    for (const [type, step] of Object.entries(steps)) {
      outer.addEventListener(type, (event) => {
        if (event instanceof RecognizedGestureEvent && event.target === outer) step(event);
      });
    }
  }

  async #begin(event: RecognizedGestureEvent): Promise<void> {
    const { place } = this;
    const { edge, size } = this.#options;
    const direction = directionOf(event.gesture);
    if (this.#drawer.isOpen || !this.#fireEvent('kxpanstart', event.gesture) || direction === edge) return;
    event.stopPropagation();
    this.#isPulling = true;
    this.#drawer.show(this.#options, place);
    // Components in the drawer may create their content only after it's shown.
    await Context.getContext(place.outer).getBusyContext().whenReady();
    if (this.#isPulling) this.#size = size ?? measure(place.drawer, edge);
  }

  #pull(gesture: Gesture): void {
    if (!this.#size) return;
    const isBack = directionOf(gesture) === this.#options.edge;
    this.#pulledPixels = isBack ? 0 : Math.abs(gesture.deltaX);
    this.#drawer.pullTo(this.#pulledPixels);
    if (!isBack) this.#fireEvent('kxpanmove', gesture);
  }

  async #end(gesture: Gesture): Promise<void> {
    if (!this.#isPulling) return;
    const size = this.#size;
    this.#isPulling = false;
    this.#size = undefined;
    if (size && this.#fireEvent('kxpanend', gesture)) await this.#drawer.slideIn(size);
    else await this.#drawer.slideOut(this.#pulledPixels > 0);
    this.#pulledPixels = 0;
  }

  #fireEvent(type: string, gesture: Gesture): boolean {
    return this.#drawer.fireEvent(type, { direction: directionOf(gesture), distance: Math.abs(gesture.deltaX) });
  }
}

const prepared = new WeakSet<DrawerOptions>();

/** Lets the user pull in a drawer with a finger. Repeated calls with the same object have no effect. */
export function setupPanToReveal(options: DrawerOptions): void {
  if (prepared.has(options)) return;
  prepared.add(options);
  new PanToReveal(options, findPlace(options));
}
