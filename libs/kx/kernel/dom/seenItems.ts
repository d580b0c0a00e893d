import { clickTolerance, isHandlingAction } from './press.ts';
import { hasScrolledSince } from './recentInput.ts';

/** Time that users need to react to what they see, in milliseconds. */
const reactionTime = 300;

/** Maximum delay with which a busy page handles a press, in milliseconds. */
const handlingDelay = 1000;

/** Maximum time between the presses of a double click on most systems, in milliseconds. */
const doubleClickTime = 500;

interface SeenItem<Key> {
  readonly key: Key;
  readonly element: Element;
  /** Where the element was. */
  readonly box: DOMRect;
}

interface View<Key> {
  /** When the items changed. */
  readonly time: number;
  /** Presses until then are for these items. */
  end: number;
  readonly items: readonly SeenItem<Key>[];
}

const contains = ({ left, right, top, bottom }: DOMRect, x: number, y: number) =>
  x >= left && x < right && y >= top && y < bottom;

/** Returns the part of an element at a place, even if something else covers it, or it isn't in view. */
export function findPart(element: Element, x: number, y: number): Element {
  // The boxes don't show that some buttons also react to presses beside them.
  const hit = document.elementFromPoint(x, y);
  if (hit && element.contains(hit)) return hit;
  const isThere = (part: Element) => contains(part.getBoundingClientRect(), x, y);
  const parts = [...element.querySelectorAll('*')];
  return parts.findLast((part) => isThere(part) && part.checkVisibility({ visibilityProperty: true })) ?? element;
}

/** Remembers where items were before data moved them, until users can have reacted to the new places. */
export class SeenItems<Key> {
  /** Places of the items before each recent change, oldest first. */
  readonly #views = new Set<View<Key>>();
  /** Where the items were when `measure` was called last. */
  #measured: readonly SeenItem<Key>[] | undefined;
  #last: { readonly item: SeenItem<Key>; readonly press: MouseEvent } | undefined;
  /** Whether the current frame was remembered. Users see only the last of several changes in a frame. */
  #isRemembered = false;

  /** `getDrawn` returns items that cover others first. */
  constructor(private readonly getDrawn: () => readonly (readonly [Key, Element])[]) {}

  /** Call this when items have come to rest, if `remember` can only be called after they have moved. */
  measure(): void {
    this.#measured = this.#findPlaces();
  }

  #findPlaces(): readonly SeenItem<Key>[] {
    // Items that ignore presses are still moving.
    return this.getDrawn().flatMap(([key, element]) =>
      getComputedStyle(element).pointerEvents === 'none' ? [] : { key, element, box: element.getBoundingClientRect() },
    );
  }

  /** Call this before data moves items. If they have already moved, uses the places that were measured last. */
  remember(hasMoved = false): void {
    // Users expect what they have caused themselves.
    if (this.#isRemembered || isHandlingAction()) return;
    this.#isRemembered = true;
    const items = hasMoved && this.#measured ? this.#measured : this.#findPlaces();
    const view: View<Key> = { time: performance.now(), end: Number.POSITIVE_INFINITY, items };
    this.#views.add(view);
    requestAnimationFrame(() => {
      this.#isRemembered = false;
      view.end = performance.now() + reactionTime;
      setTimeout(() => this.#views.delete(view), reactionTime + handlingDelay);
    });
  }

  /** Returns the item that was at the position of the pointer when the user decided to press there. */
  at(press: MouseEvent): SeenItem<Key> | undefined {
    const { clientX: x, clientY: y } = press;
    const before = this.#last;
    this.#last = undefined;
    // The second press of a double click is for the same item, even if only the first one was in time.
    const isDoubleClick =
      before !== undefined &&
      press.timeStamp - before.press.timeStamp < doubleClickTime &&
      Math.hypot(x - before.press.clientX, y - before.press.clientY) <= clickTolerance;
    if (isDoubleClick) return before.item;
    for (const { time, end, items } of this.#views) {
      if (press.timeStamp >= end) continue;
      const item = items.find(({ box }) => contains(box, x, y));
      if (!item) continue;
      if (hasScrolledSince(time)) return undefined;
      this.#last = { item, press };
      return item;
    }
    return undefined;
  }
}
