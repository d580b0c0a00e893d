import { transitionEnd } from '../../kernel/animation/transitionEnd.ts';
import { Context } from '../../kernel/busy/context.ts';
import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import { FocusUtils } from '../../kernel/focus.ts';
import { subtreeHidden, subtreeShown } from '../../widget/subtrees.ts';
import { findLauncher, WayBack } from '../element/launcher.ts';
import { closeByEscape, closeByUser } from './closeByUser.ts';
import {
  type DrawerOptions,
  edges,
  GLASSPANE_DIM_SELECTOR,
  OPEN_SELECTOR,
  REFLOW_TRANSITION_SELECTOR,
  REFLOW_WRAPPER_SELECTOR,
  TRANSITION_SELECTOR,
  VETO_BEFORECLOSE_MSG,
  VETO_BEFOREOPEN_MSG,
} from './drawerOptions.ts';
import { type DrawerPlace, findPlace, homeOf, type Movement, movementsOf } from './movement.ts';

/** Lets elements glide to their new places, or puts them there. */
async function slide(movements: readonly Movement[], isAnimated: boolean, alongWith?: () => void): Promise<void> {
  const elements = movements.map(({ element }) => element);
  if (isAnimated) {
    for (const element of elements) {
      // The browser has to know where it starts from.
      element.getBoundingClientRect();
      element.classList.add(TRANSITION_SELECTOR);
    }
  }
  for (const { element, styles } of movements) Object.assign(element.style, styles);
  alongWith?.();
  if (!isAnimated) return;
  await Promise.all(elements.map((element) => transitionEnd(element)));
  for (const { classList } of elements) classList.remove(TRANSITION_SELECTOR);
}

/** Lies between a modal drawer and what that keeps the user from. */
class GlassPane {
  readonly #pane = document.createElement('div');

  constructor(drawer: Element) {
    this.#pane.className = 'kx-offcanvas-glasspane';
    drawer.before(this.#pane);
  }

  set isDim(isDim: boolean) {
    // Where it starts from has to be known to the browser.
    this.#pane.getBoundingClientRect();
    this.#pane.classList.toggle(GLASSPANE_DIM_SELECTOR, isDim);
  }

  remove(): void {
    this.#pane.remove();
  }
}

/** A drawer that is not closed. */
interface Shown {
  readonly options: DrawerOptions;
  readonly place: DrawerPlace;
  readonly glassPane: GlassPane | undefined;
  /** To where the user was before. */
  readonly wayBack: WayBack;
  endHandlers?: () => void;
}

/** Content can do with less width, but hardly with less height. */
function withPossibleMode(options: DrawerOptions): DrawerOptions {
  const isVertical = options.edge === 'top' || options.edge === 'bottom';
  return options.displayMode === 'reflow' && isVertical ? { ...options, displayMode: 'push' } : options;
}

const drawers = new WeakMap<Element, Drawer>();

/** Comes in from an edge of the page, and goes out again. Who asks for what is under way already joins that. */
export class Drawer {
  #shown: Shown | undefined;
  #opening: Promise<true> | undefined;
  #closing: Promise<true> | undefined;

  private constructor(private readonly element: HTMLElement) {}

  static of(element: HTMLElement): Drawer {
    const drawer = drawers.get(element) ?? new Drawer(element);
    drawers.set(element, drawer);
    return drawer;
  }

  get isOpen(): boolean {
    return this.#shown !== undefined;
  }

  open(given: DrawerOptions): Promise<true> {
    const underWay = this.#closing ?? this.#opening;
    if (underWay) return underWay;
    const options = withPossibleMode(given);
    const place = findPlace(options);
    if (!this.tell('kxbeforeopen', options)) return Promise.reject(VETO_BEFOREOPEN_MSG);
    this.show(options, place);
    return this.comeIn();
  }

  close(isAnimated = true): Promise<true> {
    if (this.#closing) return this.#closing;
    if (!this.#shown) return Promise.resolve(true);
    if (!this.tell('kxbeforeclose', this.#shown.options)) return Promise.reject(VETO_BEFORECLOSE_MSG);
    return this.goOut(isAnimated);
  }

  /** False when a listener prevented the event's default. */
  tell(type: string, detail: object): boolean {
    return this.element.dispatchEvent(new CustomEvent(type, { detail, bubbles: true, cancelable: true }));
  }

  /** Has the drawer wait beyond its edge, where it can be seen coming. */
  show(options: DrawerOptions, place = findPlace(options)): void {
    const { element } = this;
    const { edge = 'start', modality, displayMode } = options;
    element.classList.add(OPEN_SELECTOR);
    for (const each of edges) element.classList.toggle(`kx-offcanvas-${each}`, each === edge);
    element.classList.toggle('kx-offcanvas-overlay', displayMode === 'overlay');
    element.classList.toggle(REFLOW_TRANSITION_SELECTOR, displayMode === 'reflow');
    place.outer.classList.add('kx-offcanvas-outer');
    place.outer.classList.toggle(REFLOW_WRAPPER_SELECTOR, displayMode === 'reflow');
    const glassPane = modality === 'modal' ? new GlassPane(element) : undefined;
    this.#shown = { options, place, glassPane, wayBack: new WayBack(findLauncher(element, undefined)) };
    this.#blockContent(true);
    subtreeShown(element);
  }

  /** Settles when the drawer is where it belongs. One that a finger has pulled gets its size back on the way. */
  comeIn(pulledSize?: string): Promise<true> {
    this.#opening = this.#busyWhile('open', async (shown) => {
      const { place, glassPane } = shown;
      const options = pulledSize ? { ...shown.options, size: pulledSize } : shown.options;
      const isFocusedFirst = options.edge !== 'end' && options.edge !== 'bottom';
      if (isFocusedFirst) this.#takeFocus();
      if (glassPane) glassPane.isDim = true;
      // A listener may refuse.
      const close = () => void this.close().catch(() => {});
      shown.endHandlers = closeByEscape(options, close);
      await slide(movementsOf(place, options), options.animate !== false, () => {
        if (pulledSize) this.element.style.inlineSize = pulledSize;
      });
      shown.endHandlers();
      if (!isFocusedFirst) this.#takeFocus();
      this.tell('kxopen', options);
      shown.endHandlers = closeByUser(this.element, options, getReadingDirection() === 'rtl', close);
    });
    return this.#opening;
  }

  /** Settles when the drawer is closed. */
  goOut(isAnimated = true): Promise<true> {
    const opening = this.#opening;
    this.#closing = this.#busyWhile('close', async (shown) => {
      await opening;
      const { options, place, glassPane, wayBack } = shown;
      shown.endHandlers?.();
      if (glassPane) glassPane.isDim = false;
      this.#blockContent(false);
      if (this.element.contains(document.activeElement)) wayBack.stop?.focus({ preventScroll: true });
      await slide(homeOf(movementsOf(place, options)), isAnimated);
      this.#hide(shown);
    });
    return this.#closing;
  }

  /** A finger holds the drawer, and has pulled it in that far. */
  pullTo(pixels: number): void {
    if (!this.#shown) return;
    const { options, place } = this.#shown;
    const size = `${pixels}px`;
    this.element.style.inlineSize = size;
    void slide(movementsOf(place, { ...options, size }), false);
  }

  #hide({ options, place, glassPane }: Shown): void {
    const { element } = this;
    element.classList.remove(OPEN_SELECTOR, REFLOW_TRANSITION_SELECTOR, 'kx-offcanvas-overlay');
    element.style.inlineSize = '';
    place.outer.classList.remove('kx-offcanvas-outer', REFLOW_WRAPPER_SELECTOR);
    glassPane?.remove();
    subtreeHidden(element);
    this.#shown = undefined;
    this.#opening = undefined;
    this.#closing = undefined;
    this.tell('kxclose', options);
  }

  /** The glass pane stops fingers; keys and readers have to be kept out as well. */
  #blockContent(isBlocked: boolean): void {
    const { place, glassPane } = this.#shown ?? {};
    if (glassPane && place?.pushed && !place.isWrapped) place.pushed.inert = isBlocked;
  }

  #takeFocus(): void {
    const { element } = this;
    const target = FocusUtils.getFirstTabStop(element) ?? element;
    if (target === element) element.tabIndex = -1;
    target.focus({ preventScroll: true });
  }

  async #busyWhile(operation: 'open' | 'close', work: (shown: Shown) => Promise<void>): Promise<true> {
    const shown = this.#shown;
    if (!shown) return true;
    const description = `The offcanvas selector ='${shown.options.selector}' doing the ${operation} animation.`;
    const endBusyState = Context.getContext(this.element).getBusyContext().addBusyState({ description });
    try {
      await work(shown);
    } finally {
      endBusyState();
    }
    return true;
  }
}
