import { isRemoved } from '../../kernel/dom/isRemoved.ts';
import { onHidden } from '../../kernel/dom/onHidden.ts';
import { getPressedElement } from '../../kernel/dom/press.ts';
import { measureElement } from './measure.ts';
import { isAligningPositionClipped } from './viewport.ts';

/**
 * Time during which the page may still change because of the user's last action, in milliseconds. The user can't aim at
 * anything in the popup so soon.
 */
const settlingTime = 250;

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
 * Determines when an open popup moves with its target, such as the button that has opened it. The popup follows when
 * the user scrolls, resizes the window, or types or clicks outside the popup. Otherwise it stays where it is, even if
 * its target moves, for example because the server adds a row above. What the user is about to press in the popup would
 * move away.
 */
export class TargetFollower {
  #of: string | Element | undefined;
  #target: Element | undefined;
  /** Topmost element of the page around the target. */
  #page: Element | null = null;
  /** Place of the target in the window when the popup last followed it. Undefined if the popup has to follow it. */
  #box: DOMRect | undefined;
  #followUntil = performance.now() + settlingTime;
  #stopObserving: (() => void) | undefined;
  #refresh: (() => void) | undefined;

  constructor(private readonly popup: Element) {
    followers.set(popup, this);
  }

  /**
   * Must be called when the popup has opened. `refresh` repositions the popup, or closes it if its target is hidden.
   */
  start(refresh: () => void): void {
    this.#refresh = refresh;
    if (this.#target && !this.#box) refresh();
    else this.#observe(this.#box);
  }

  end(): void {
    this.#stopObserving?.();
    if (followers.get(this.popup) === this) followers.delete(this.popup);
  }

  /**
   * The page from which the target was removed, or in which its row is fading out. Undefined if the target is still in
   * use, or if its page was removed, too.
   */
  get pageWithoutTarget(): Element | undefined {
    const isLost = !this.#target || isRemoved(this.#target);
    return isLost && this.#page?.isConnected ? this.#page : undefined;
  }

  /**
   * Returns the target's place in the window, or its former place if the popup mustn't follow it. `of` is the selector
   * or the element with which the target was requested.
   */
  measure(of: string | Element, target: Element): DOMRect {
    const heldBox = this.#of === of ? this.#box : undefined;
    // The target may have been rendered again, as another element.
    if (heldBox && this.#target === target) return heldBox;
    this.#of = of;
    this.#target = target;
    this.#page ??= target.closest('body > *');
    this.#box = heldBox ?? target.getBoundingClientRect();
    if (this.#refresh) this.#observe(this.#box);
    return this.#box;
  }

  /** Lets the popup follow its target for a moment. Call this when the user does something that may move the target. */
  expectMove(): void {
    this.#followUntil = performance.now() + settlingTime;
  }

  /** Like `expectMove`, but the popup also follows if the target has moved earlier. */
  catchUp(): void {
    this.expectMove();
    this.#observe(this.#box);
  }

  /** Lets the popup follow its target when it's next positioned, and for a moment after that. */
  follow(): void {
    this.expectMove();
    this.#box = undefined;
  }

  /** Follows the target if the user has scrolled it. Lists also scroll by themselves, when their rows change. */
  handleScroll(scrolled: EventTarget | null): void {
    const target = this.#target;
    if (!target || (scrolled instanceof Node && !scrolled.contains(target))) return;
    // The user may be dragging the scroll bar.
    const isPressed = getPressedElement()?.contains(target) === true;
    if (isPressed || performance.now() < this.#followUntil) this.follow();
  }

  /** Notices when the target leaves a place or is hidden. This causes no event. */
  #observe(box: DOMRect | undefined): void {
    this.#stopObserving?.();
    const target = this.#target;
    if (!target || !box) return;
    const listener = () => {
      // Ignores removed targets, which may be about to be rendered again.
      if (target.isConnected && !isSameBox(box, target.getBoundingClientRect())) this.#handleMove(target);
    };
    const observer = new IntersectionObserver(listener, { root: document, rootMargin: marginsAround(box), threshold });
    observer.observe(target);
    const stopWatching = onHidden(target, () => this.#refresh?.());
    this.#stopObserving = () => {
      observer.disconnect();
      stopWatching();
    };
  }

  #handleMove(target: Element): void {
    this.#observe(target.getBoundingClientRect());
    if (performance.now() > this.#followUntil) return;
    if (isAligningPositionClipped({ target: { element: target, ...measureElement(target) } })) return;
    this.#box = undefined;
    this.#refresh?.();
  }
}
