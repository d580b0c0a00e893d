/*
 * Watches the whole subtree of an element, but passes on only the records that its tracking option
 * covers. The option is read once, on construction. An element without state then counts as
 * 'none', and observing it does nothing.
 */
import { isValidCustomElementName } from './elementNames.ts';
import type { TrackChildren } from './metadata.ts';
import { getElementState } from './registry.ts';

/** Reports changes of an element's children, as deep as the element tracks them. */
export class ChildMutationObserver {
  readonly #observer: MutationObserver;
  readonly #option: TrackChildren;

  constructor(
    private readonly element: Element,
    private readonly callback: (records: readonly MutationRecord[]) => void,
  ) {
    this.#option = getElementState(element)?.getTrackChildrenOption() ?? 'none';
    this.#observer = new MutationObserver((records) => this.#report(records));
  }

  observe(): void {
    if (this.#option === 'none') return;
    this.#observer.observe(this.element, { attributes: true, childList: true, subtree: true, characterData: true });
  }

  disconnect(): void {
    // Delivers the records still queued, which disconnecting would discard.
    this.#report(this.#observer.takeRecords());
    this.#observer.disconnect();
  }

  #report(records: readonly MutationRecord[]): void {
    // For attributes and text the parent of the changed node counts, so 'immediate' covers a
    // direct child's attributes, but not the element's own.
    const relevant = records.filter(({ type, target }) =>
      this.#isTracked(type === 'childList' ? target : target.parentNode),
    );
    if (relevant.length > 0) this.callback(relevant);
  }

  #isTracked(start: Node | null): boolean {
    let node = start;
    while (node !== this.element) {
      const name = node instanceof Element ? node.localName : '';
      // The node is null if the walk passed the root, for example from a detached node.
      if (!node || this.#option === 'immediate' || isValidCustomElementName(name)) return false;
      node = node.parentNode;
    }
    return true;
  }
}
