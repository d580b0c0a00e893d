import { leaveMarker } from '../elements/movedNodeMarkers.ts';
import { getSlotAssignment } from '../elements/slots.ts';
import { isMotionReduced } from '../kernel/animation/motion.ts';
import { type BeltView, getMaximumScroll, type Span, scrollToShow, stepBack, stepForward } from './steps.ts';

export interface BeltSettings {
  readonly isVertical: boolean;
  /** Element whose children are the items. Undefined if they are the children of the belt itself. */
  readonly contentParent: Element | undefined;
  readonly scrollPosition: number;
}

/** Functions of the widget that the engine calls. */
export interface BeltCallbacks {
  /** Returns the length that an arrow covers at an end of the belt, or 0 without arrows. */
  measureArrow(): number;
  /** Called when the belt has scrolled or its length has changed. */
  updateArrows(hasPrevious: boolean, hasNext: boolean): void;
  setScrollPosition(position: number): void;
  /** Adds a busy state that lasts until the returned function is called. */
  addBusyState(description: string): () => void;
}

/** Timeout for smooth scrolling in browsers that don't report its end, in milliseconds. */
const scrollTimeout = 1000;

function makeBox(name: string): HTMLElement {
  const box = document.createElement('div');
  box.className = name;
  return box;
}

/** Scrolls to the focused item. Only for keyboard users, because items must not move under a finger. */
function showFocused(target: EventTarget | null): void {
  if (!(target instanceof Element) || !target.matches(':focus-visible')) return;
  target.scrollIntoView({ block: 'nearest', inline: 'nearest', behavior: 'instant' });
}

/**
 * Puts the children of a belt into a row or column that scrolls. The browser itself handles touch scrolling.
 *
 * The arrows cover the ends of the belt. When the belt has scrolled, `scrollPosition` includes the length of the arrow
 * at the start.
 */
export class ConveyorBeltEngine {
  readonly #container = makeBox('kx-conveyorbelt-overflow-container');
  readonly #content = makeBox('kx-conveyorbelt-content-container');
  readonly #ended = new AbortController();
  readonly #markers: readonly (readonly [Comment, ChildNode])[];
  #endSmoothScroll: (() => void) | undefined;
  #reportedPosition: number;

  constructor(
    root: HTMLElement,
    private readonly settings: BeltSettings,
    private readonly callbacks: BeltCallbacks,
  ) {
    const children = [...root.children].filter((child) => getSlotAssignment(child) !== 'contextMenu');
    this.#markers = children.map((child) => [leaveMarker(child), child]);
    this.#content.append(...children);
    this.#container.append(this.#content);
    root.append(this.#container);
    this.#reportedPosition = settings.scrollPosition;
    const { signal } = this.#ended;
    this.#container.addEventListener('scroll', () => this.#updateArrowsAndPosition(), { passive: true, signal });
    this.#container.addEventListener('wheel', (event) => this.#handleWheel(event), { signal });
    // Browsers don't scroll to a focused item that is partly visible, even if an arrow covers it.
    this.#container.addEventListener('focusin', ({ target }) => showFocused(target), { signal });
  }

  /** Called when the belt can be measured, and when its length has changed. */
  setup(): void {
    this.#container.style.setProperty('--kx-conveyorbelt-arrow', `${this.callbacks.measureArrow()}px`);
    // Browsers reset the scroll position of hidden elements.
    if (!this.#endSmoothScroll && this.getScroll() !== this.#reportedPosition)
      this.setScroll(this.#reportedPosition, true);
    this.#updateArrowsAndPosition();
  }

  get contentContainer(): HTMLElement {
    return this.#content;
  }

  destroy(): void {
    this.#endSmoothScroll?.();
    this.#ended.abort();
    // Children that the application has removed in the meantime stay removed.
    for (const [marker, child] of this.#markers) {
      if (this.#content.contains(child)) marker.replaceWith(child);
      else marker.remove();
    }
    this.#container.before(...this.#content.childNodes);
    this.#container.remove();
  }

  getScroll(): number {
    const { scroll, arrow } = this.#view;
    return scroll > 0 ? scroll + arrow : 0;
  }

  setScroll(position: number, isImmediate = false): void {
    if (this.#view.length > 0) this.#scrollTo(Math.max(position - this.callbacks.measureArrow(), 0), isImmediate);
    else this.#reportPosition(position);
  }

  /** Scrolls to the next items that aren't visible yet, or to the previous ones. */
  step(isForward: boolean): void {
    this.#scrollTo((isForward ? stepForward : stepBack)(this.#measureItems(), this.#view));
  }

  scrollIntoView(child: Element): void {
    const target = scrollToShow(this.#spanOf(child, this.#content.getBoundingClientRect()), this.#view);
    if (target !== undefined) this.#scrollTo(target, true);
  }

  get #view(): BeltView {
    const { scrollLeft, scrollTop, clientWidth, clientHeight } = this.#container;
    const { isVertical } = this.settings;
    const arrow = this.callbacks.measureArrow();
    // In right-to-left languages, `scrollLeft` is negative.
    return isVertical
      ? { scroll: scrollTop, length: clientHeight, arrow }
      : { scroll: Math.abs(scrollLeft), length: clientWidth, arrow };
  }

  get #isRtl(): boolean {
    return getComputedStyle(this.#container).direction === 'rtl';
  }

  #measureItems(): readonly Span[] {
    const content = this.#content.getBoundingClientRect();
    const { scrollWidth, scrollHeight } = this.#container;
    const items = [...(this.settings.contentParent ?? this.#content).children]
      .filter((child) => child instanceof HTMLElement && child.localName !== 'template' && child.offsetWidth > 0)
      .map((item) => this.#spanOf(item, content));
    const last = items.at(-1);
    // Includes the space after the last item, such as its margin.
    const end = Math.max(last?.end ?? 0, this.settings.isVertical ? scrollHeight : scrollWidth);
    return last ? [...items.slice(0, -1), { ...last, end }] : [];
  }

  #spanOf(item: Element, content: DOMRect): Span {
    const { left, right, top, width, height } = item.getBoundingClientRect();
    if (this.settings.isVertical) return { start: top - content.top, end: top - content.top + height };
    const start = this.#isRtl ? content.right - right : left - content.left;
    return { start, end: start + width };
  }

  #scrollTo(target: number, isImmediate = false): void {
    const { scroll } = this.#view;
    this.#endSmoothScroll?.();
    const isSmooth = !isImmediate && !isMotionReduced() && Math.abs(target - scroll) >= 1;
    if (isSmooth) this.#beginSmoothScroll(target);
    const scrollTarget = this.settings.isVertical ? { top: target } : { left: this.#isRtl ? -target : target };
    this.#container.scrollTo({ ...scrollTarget, behavior: isSmooth ? 'smooth' : 'instant' });
    this.#updateArrowsAndPosition();
  }

  #beginSmoothScroll(target: number): void {
    const endBusyState = this.callbacks.addBusyState('scrolling');
    const end = () => {
      clearTimeout(timer);
      this.#container.removeEventListener('scrollend', endIfThere);
      this.#endSmoothScroll = undefined;
      endBusyState();
    };
    // The event may still belong to a previous scroll.
    const endIfThere = () => Math.abs(this.#view.scroll - target) < 2 && end();
    const timer = setTimeout(end, scrollTimeout);
    this.#container.addEventListener('scrollend', endIfThere);
    this.#endSmoothScroll = end;
  }

  #updateArrowsAndPosition(): void {
    const { scroll, length } = this.#view;
    if (length === 0) return;
    const { scrollWidth, scrollHeight } = this.#container;
    const total = this.settings.isVertical ? scrollHeight : scrollWidth;
    this.callbacks.updateArrows(scroll >= 1, scroll < getMaximumScroll([{ start: 0, end: total }], length) - 1);
    this.#reportPosition(this.getScroll());
  }

  #reportPosition(position: number): void {
    if (position === this.#reportedPosition) return;
    this.#reportedPosition = position;
    this.callbacks.setScrollPosition(position);
  }

  /** A vertical wheel scrolls a horizontal belt, too. At its ends, the page scrolls instead. */
  #handleWheel(event: WheelEvent): void {
    const { deltaX, deltaY, ctrlKey } = event;
    if (this.settings.isVertical || ctrlKey || Math.abs(deltaX) >= Math.abs(deltaY)) return;
    const { scroll, length } = this.#view;
    const canScroll = deltaY < 0 ? scroll >= 1 : scroll < this.#container.scrollWidth - length - 1;
    if (!canScroll) return;
    event.preventDefault();
    const distance = event.deltaMode === WheelEvent.DOM_DELTA_LINE ? deltaY * 16 : deltaY;
    this.#scrollTo(Math.max(scroll + distance, 0), true);
  }
}
