interface PlacedTarget {
  readonly element: Element;
  /** Position and size of the target when the popup was placed. */
  readonly box: DOMRect;
}

const targets = new WeakMap<Element, PlacedTarget>();
const followers = new WeakMap<Element, TargetFollower>();

/** Visible shares of the target at which the observer calls back: each full percent. */
const threshold = Array.from({ length: 101 }, (_, percent) => percent / 100);

/** Call this after a popup was placed. `element` is undefined if the target isn't an element of the page. */
export function rememberTarget(popup: Element, element: Element | undefined): void {
  if (element) targets.set(popup, { element, box: element.getBoundingClientRect() });
  else targets.delete(popup);
  followers.get(popup)?.update();
}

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

/**
 * Calls back when the target of an open popup moves, changes its size, appears or disappears. This detects changes that
 * cause no event, such as a message that appears above the target.
 */
export class TargetFollower {
  #observer: IntersectionObserver | undefined;

  constructor(
    private readonly popup: Element,
    private readonly handleMove: (target: Element) => void,
  ) {
    followers.set(popup, this);
    this.update();
  }

  update(): void {
    this.#observer?.disconnect();
    const target = targets.get(this.popup);
    if (!target) return;
    const { element, box } = target;
    const listener = () => {
      // Ignores removed targets, which may be about to be rendered again.
      if (element.isConnected && !isSameBox(box, element.getBoundingClientRect())) this.handleMove(element);
    };
    const options = { root: document, rootMargin: marginsAround(box), threshold };
    this.#observer = new IntersectionObserver(listener, options);
    this.#observer.observe(element);
  }

  end(): void {
    this.#observer?.disconnect();
    if (followers.get(this.popup) === this) followers.delete(this.popup);
    targets.delete(this.popup);
  }
}
