import { transitionEnd } from '../../kernel/animation/transitionEnd.ts';
import { Context } from '../../kernel/busy/context.ts';
import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import { FocusUtils } from '../../kernel/focus.ts';
import { subtreeHidden, subtreeShown } from '../../widget/subtrees.ts';
import { FocusOrigin, findLauncher } from '../element/launcher.ts';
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
import { type DrawerElements, findDrawerElements, type Movement, movementsOf, resetMovements } from './movement.ts';

/** Moves elements to their new positions, with or without an animation. */
async function slide(
  movements: readonly Movement[],
  isAnimated: boolean,
  applyOtherStyles?: () => void,
): Promise<void> {
  const elements = movements.map(({ element }) => element);
  if (isAnimated) {
    for (const element of elements) {
      // Makes the browser apply the current position first, so that the transition starts there.
      element.getBoundingClientRect();
      element.classList.add(TRANSITION_SELECTOR);
    }
  }
  for (const { element, styles } of movements) Object.assign(element.style, styles);
  applyOtherStyles?.();
  if (!isAnimated) return;
  await Promise.all(elements.map((element) => transitionEnd(element)));
  for (const { classList } of elements) classList.remove(TRANSITION_SELECTOR);
}

/** Covers the content that a modal drawer blocks. */
class GlassPane {
  readonly #pane = document.createElement('div');

  constructor(drawer: Element) {
    this.#pane.className = 'kx-offcanvas-glasspane';
    drawer.before(this.#pane);
  }

  set isDim(isDim: boolean) {
    // Makes the browser apply the current color first, so that the transition starts with it.
    this.#pane.getBoundingClientRect();
    this.#pane.classList.toggle(GLASSPANE_DIM_SELECTOR, isDim);
  }

  remove(): void {
    this.#pane.remove();
  }
}

/** State of a drawer that is open, opening or closing. */
interface OpenState {
  readonly options: DrawerOptions;
  readonly elements: DrawerElements;
  readonly glassPane: GlassPane | undefined;
  /** Finds the element that gets the focus back. */
  readonly focusOrigin: FocusOrigin;
  removeListeners?: () => void;
}

/** Vertical drawers can't use the mode "reflow": content can adapt to less width, but hardly to less height. */
function withPossibleMode(options: DrawerOptions): DrawerOptions {
  const isVertical = options.edge === 'top' || options.edge === 'bottom';
  return options.displayMode === 'reflow' && isVertical ? { ...options, displayMode: 'push' } : options;
}

const drawers = new WeakMap<Element, Drawer>();

/**
 * Slides in from an edge of the page, and out again. `close` waits for a drawer that is still opening. `open` doesn't
 * interrupt a drawer that is closing, but returns the promise of the closing.
 */
export class Drawer {
  #openState: OpenState | undefined;
  #opening: Promise<true> | undefined;
  #closing: Promise<true> | undefined;

  private constructor(private readonly element: HTMLElement) {}

  static of(element: HTMLElement): Drawer {
    const drawer = drawers.get(element) ?? new Drawer(element);
    drawers.set(element, drawer);
    return drawer;
  }

  get isOpen(): boolean {
    return this.#openState !== undefined;
  }

  open(requestedOptions: DrawerOptions): Promise<true> {
    const pendingOperation = this.#closing ?? this.#opening;
    if (pendingOperation) return pendingOperation;
    const options = withPossibleMode(requestedOptions);
    const elements = findDrawerElements(options);
    if (!this.fireEvent('kxbeforeopen', options)) return Promise.reject(VETO_BEFOREOPEN_MSG);
    this.show(options, elements);
    return this.slideIn();
  }

  close(isAnimated = true): Promise<true> {
    if (this.#closing) return this.#closing;
    if (!this.#openState) return Promise.resolve(true);
    if (!this.fireEvent('kxbeforeclose', this.#openState.options)) return Promise.reject(VETO_BEFORECLOSE_MSG);
    return this.slideOut(isAnimated);
  }

  /** Returns false if a listener prevented the default action. */
  fireEvent(type: string, detail: object): boolean {
    return this.element.dispatchEvent(new CustomEvent(type, { detail, bubbles: true, cancelable: true }));
  }

  /** Shows the drawer outside its edge, from where it can slide in. */
  show(options: DrawerOptions, elements = findDrawerElements(options)): void {
    const { element } = this;
    const { edge = 'start', modality, displayMode } = options;
    element.classList.add(OPEN_SELECTOR);
    for (const each of edges) element.classList.toggle(`kx-offcanvas-${each}`, each === edge);
    element.classList.toggle('kx-offcanvas-overlay', displayMode === 'overlay');
    element.classList.toggle(REFLOW_TRANSITION_SELECTOR, displayMode === 'reflow');
    elements.outer.classList.add('kx-offcanvas-outer');
    elements.outer.classList.toggle(REFLOW_WRAPPER_SELECTOR, displayMode === 'reflow');
    const glassPane = modality === 'modal' ? new GlassPane(element) : undefined;
    this.#openState = {
      options,
      elements,
      glassPane,
      focusOrigin: new FocusOrigin(findLauncher(element, undefined)),
    };
    this.#blockContent(true);
    subtreeShown(element);
  }

  /**
   * Resolves when the drawer is open. If the user has already pulled in a part of the drawer, `fullSize` is its final
   * size.
   */
  slideIn(fullSize?: string): Promise<true> {
    this.#opening = this.#busyWhile('open', async (openState) => {
      const { elements, glassPane } = openState;
      const options = fullSize ? { ...openState.options, size: fullSize } : openState.options;
      const isFocusedBeforeSliding = options.edge !== 'end' && options.edge !== 'bottom';
      if (isFocusedBeforeSliding) this.#takeFocus();
      if (glassPane) glassPane.isDim = true;
      // Ignores the rejection if a listener prevents closing.
      const close = () => void this.close().catch(() => {});
      openState.removeListeners = closeByEscape(options, close);
      await slide(movementsOf(elements, options), options.animate !== false, () => {
        if (fullSize) this.element.style.inlineSize = fullSize;
      });
      openState.removeListeners();
      if (!isFocusedBeforeSliding) this.#takeFocus();
      this.fireEvent('kxopen', options);
      openState.removeListeners = closeByUser(this.element, options, getReadingDirection() === 'rtl', close);
    });
    return this.#opening;
  }

  /** Resolves when the drawer is closed. */
  slideOut(isAnimated = true): Promise<true> {
    const opening = this.#opening;
    this.#closing = this.#busyWhile('close', async (openState) => {
      await opening;
      const { options, elements, glassPane, focusOrigin } = openState;
      openState.removeListeners?.();
      if (glassPane) glassPane.isDim = false;
      this.#blockContent(false);
      const restoreFocus = () => {
        if (this.element.contains(document.activeElement)) focusOrigin.restoreFocus();
      };
      restoreFocus();
      await slide(resetMovements(movementsOf(elements, options)), isAnimated);
      // The user may have pressed the drawer again while it was sliding out.
      restoreFocus();
      this.#hide(openState);
    });
    return this.#closing;
  }

  /** Shows as much of the drawer as the user has pulled in with a finger. */
  pullTo(pixels: number): void {
    if (!this.#openState) return;
    const { options, elements } = this.#openState;
    const size = `${pixels}px`;
    this.element.style.inlineSize = size;
    void slide(movementsOf(elements, { ...options, size }), false);
  }

  #hide({ options, elements, glassPane }: OpenState): void {
    const { element } = this;
    element.classList.remove(OPEN_SELECTOR, REFLOW_TRANSITION_SELECTOR, 'kx-offcanvas-overlay');
    element.style.inlineSize = '';
    elements.outer.classList.remove('kx-offcanvas-outer', REFLOW_WRAPPER_SELECTOR);
    glassPane?.remove();
    subtreeHidden(element);
    this.#openState = undefined;
    this.#opening = undefined;
    this.#closing = undefined;
    this.fireEvent('kxclose', options);
  }

  /** The glass pane only stops pointers. The keyboard and screen readers must be kept out too. */
  #blockContent(isBlocked: boolean): void {
    const { elements, glassPane } = this.#openState ?? {};
    if (glassPane && elements?.pushed && !elements.isWrapped) elements.pushed.inert = isBlocked;
  }

  #takeFocus(): void {
    const { element } = this;
    const target = FocusUtils.getFirstTabStop(element) ?? element;
    if (target === element) element.tabIndex = -1;
    target.focus({ preventScroll: true });
  }

  async #busyWhile(operation: 'open' | 'close', work: (openState: OpenState) => Promise<void>): Promise<true> {
    const openState = this.#openState;
    if (!openState) return true;
    const description = `The offcanvas selector ='${openState.options.selector}' doing the ${operation} animation.`;
    const endBusyState = Context.getContext(this.element).getBusyContext().addBusyState({ description });
    try {
      await work(openState);
    } finally {
      endBusyState();
    }
    return true;
  }
}
