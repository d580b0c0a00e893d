import { RecognizedGestureEvent } from '../../widget/gestures/elementGestures.ts';
import type { IndexerSection } from './strip.ts';

export interface ScrubbedItem {
  readonly element: HTMLElement;
  readonly section: IndexerSection;
  /** Sections that a separator stands for. Empty for other items. */
  readonly sections: readonly IndexerSection[];
}

/**
 * Distance from the left edge of the strip at which items are looked up, in pixels. Fingers stray sideways from the
 * narrow strip, so only their vertical position counts.
 */
const lookupInset = 5;

/** Follows a finger along a strip. On a separator, each movement selects the next of its sections. */
export class Scrub {
  #current: { readonly item: ScrubbedItem; readonly section: IndexerSection } | undefined;
  #startY = 0;
  #lastY = 0;

  constructor(
    private readonly strip: HTMLElement,
    private readonly getItems: () => readonly ScrubbedItem[],
    private readonly select: (item: ScrubbedItem, section: IndexerSection) => void,
  ) {}

  listen(signal: AbortSignal): void {
    this.strip.addEventListener('panstart', (event) => this.#start(event), { signal });
    this.strip.addEventListener('panmove', (event) => this.#move(event), { signal });
    this.strip.addEventListener('panend', () => (this.#current = undefined), { signal });
  }

  #start(event: Event): void {
    if (!(event instanceof RecognizedGestureEvent)) return;
    const item = this.getItems().find(({ element }) => element === event.gesture.target);
    if (!item) return;
    this.#startY = event.gesture.originalEvent.clientY - event.gesture.deltaY;
    this.#lastY = this.#startY;
    this.#select(item, item.section);
  }

  #move(event: Event): void {
    const current = this.#current;
    if (!(event instanceof RecognizedGestureEvent) || !current) return;
    const y = this.#startY + event.gesture.deltaY;
    const direction = Math.sign(y - this.#lastY);
    this.#lastY = y;
    const elementAtFinger = document.elementFromPoint(this.strip.getBoundingClientRect().left + lookupInset, y);
    const items = this.getItems();
    const item = items.find(({ element }) => element === elementAtFinger);
    if (!item || direction === 0) return;
    if (item === current.item) {
      const next = item.sections[item.sections.indexOf(current.section) + direction];
      if (next !== undefined) this.#select(item, next);
    } else {
      const isFromAbove = items.indexOf(item) > items.indexOf(current.item);
      this.#select(item, item.sections.at(isFromAbove ? 0 : -1) ?? item.section);
    }
  }

  #select(item: ScrubbedItem, section: IndexerSection): void {
    this.#current = { item, section };
    this.select(item, section);
  }
}
