import { isHandlingAction } from './press.ts';
import { hasScrolledSince } from './recentInput.ts';

/** Time that users need to react to what they see, in milliseconds. */
const reactionTime = 300;

interface SeenItem<Key> {
  readonly key: Key;
  readonly box: DOMRect;
}

/** Remembers where items were before data moved them, until users can have reacted to the new places. */
export class SeenItems<Key> {
  /** What the user has seen in the last moments, oldest first. */
  readonly #views = new Set<{ readonly time: number; readonly items: readonly SeenItem<Key>[] }>();
  /** Whether the current frame was remembered. Users see only the last of several changes in a frame. */
  #isRemembered = false;

  /** `getDrawn` returns items that cover others first. */
  constructor(private readonly getDrawn: () => readonly (readonly [Key, Element])[]) {}

  /** Call this before data moves items. */
  remember(): void {
    // Users expect what they have caused themselves.
    if (this.#isRemembered || isHandlingAction()) return;
    this.#isRemembered = true;
    const items = this.getDrawn().map(([key, element]) => ({ key, box: element.getBoundingClientRect() }));
    const view = { time: performance.now(), items };
    this.#views.add(view);
    requestAnimationFrame(() => {
      this.#isRemembered = false;
      setTimeout(() => this.#views.delete(view), reactionTime);
    });
  }

  /** Returns the item that was at the position of the pointer when the user decided to press there. */
  at({ clientX: x, clientY: y }: MouseEvent): SeenItem<Key> | undefined {
    for (const { time, items } of this.#views) {
      const item = items.find(({ box }) => x >= box.left && x < box.right && y >= box.top && y < box.bottom);
      if (item) return hasScrolledSince(time) ? undefined : item;
    }
    return undefined;
  }
}
