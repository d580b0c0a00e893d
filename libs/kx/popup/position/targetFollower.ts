import { isRemoved } from '../../kernel/dom/isRemoved.ts';
import { onHidden } from '../../kernel/dom/onHidden.ts';
import { hasScrolledSince } from '../../kernel/dom/recentInput.ts';
import { measureElement } from './measure.ts';
import { SeenPlace } from './seenPlace.ts';
import { isAligningPositionClipped } from './viewport.ts';

const followers = new WeakMap<Element, TargetFollower>();

/** Visible shares of the target at which the observer calls back: each full percent. */
const threshold = Array.from({ length: 101 }, (_, percent) => percent / 100);

function isSameBox(box: DOMRect, other: DOMRect): boolean {
  return box.x === other.x && box.y === other.y && box.width === other.width && box.height === other.height;
}

/**
 * Returns margins that reduce the observed window to the target's box, so that any movement is noticed. For a hidden
 * target, the whole window is observed.
 */
function marginsAround({ top, right, bottom, left, width, height }: DOMRect): string {
  if (!width && !height) return '0px';
  const { clientWidth, clientHeight } = document.documentElement;
  const insets = [top, clientWidth - right, clientHeight - bottom, left];
  return insets.map((inset) => `${-Math.floor(inset)}px`).join(' ');
}

/** Returns the follower of a popup that is in a layer. */
export function findFollower(popup: Element): TargetFollower | undefined {
  return followers.get(popup);
}

/**
 * Keeps an open popup beside its target, such as the button that has opened it, whatever moves the target. Only while
 * the user is pointing at the popup with the mouse, it stays where it is: what they are about to click would move away.
 */
export class TargetFollower {
  readonly seenPlace: SeenPlace;
  #of: string | Element | undefined;
  #target: Element | undefined;
  /** Topmost element of the page around the target. */
  #page: Element | null = null;
  /** Place of the target in the window when the popup last followed it. */
  #box: DOMRect | undefined;
  #isPointedAt = false;
  #stopObserving: (() => void) | undefined;
  #refresh: (() => void) | undefined;

  constructor(
    private readonly popup: Element,
    layer: Element,
  ) {
    followers.set(popup, this);
    this.seenPlace = new SeenPlace(popup, layer);
    layer.addEventListener('pointermove', (event) => {
      if (event instanceof PointerEvent) this.#isPointedAt = event.pointerType !== 'touch';
    });
    layer.addEventListener('pointerleave', () => this.follow());
  }

  /**
   * Must be called when the popup has opened. `refresh` repositions the popup, or closes it if its target is hidden.
   */
  start(refresh: () => void): void {
    this.#refresh = refresh;
    this.#observe();
  }

  end(): void {
    this.#stopObserving?.();
    if (followers.get(this.popup) === this) followers.delete(this.popup);
  }

  /**
   * The page in which the target was removed, hidden or moved out of view. Undefined if the target is still visible, or
   * if its page was removed, too.
   */
  get pageWithoutTarget(): Element | undefined {
    const target = this.#target;
    const isLost =
      !target ||
      isRemoved(target) ||
      isAligningPositionClipped({ target: { element: target, ...measureElement(target) } });
    return isLost && this.#page?.isConnected ? this.#page : undefined;
  }

  /**
   * Returns the target's place in the window, or its former place if the popup mustn't move now. `of` is the selector or
   * the element with which the target was requested.
   */
  measure(of: string | Element, target: Element): DOMRect {
    const previous = this.#of === of ? this.#box : undefined;
    const box = (this.#isPointedAt && previous) || target.getBoundingClientRect();
    const hasMoved = previous !== undefined && !isSameBox(previous, box);
    if (previous && !hasMoved && this.#target === target) return box;
    if (hasMoved) this.seenPlace.remember();
    this.#of = of;
    this.#target = target;
    this.#page ??= target.closest('body > *');
    this.#box = box;
    if (this.#refresh) this.#observe();
    return box;
  }

  /** Lets the popup follow its target again. Call this when the user does something else than pointing at the popup. */
  follow(): void {
    if (!this.#isPointedAt) return;
    this.#isPointedAt = false;
    this.#refresh?.();
  }

  /** Follows the target if the user has scrolled it. Lists also scroll by themselves, when their rows change. */
  handleScroll(scrolled: EventTarget | null): void {
    const isAround = !(scrolled instanceof Node) || scrolled.contains(this.#target ?? null);
    if (isAround && hasScrolledSince(performance.now())) this.follow();
  }

  /** Notices when the target moves or is hidden. This causes no event. */
  #observe(): void {
    this.#stopObserving?.();
    const [target, box] = [this.#target, this.#box];
    if (!target || !box) return;
    const listener = () => {
      // Ignores removed targets, which may be about to be rendered again.
      const hasMoved = target.isConnected && !isSameBox(box, target.getBoundingClientRect());
      if (hasMoved && !this.#isPointedAt) this.#refresh?.();
    };
    const observer = new IntersectionObserver(listener, { root: document, rootMargin: marginsAround(box), threshold });
    observer.observe(target);
    const stopWatching = onHidden(target, () => this.#refresh?.());
    this.#stopObserving = () => {
      observer.disconnect();
      stopWatching();
    };
  }
}
