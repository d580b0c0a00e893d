import { isEmptyStrip, moveEmptyStripsLast, type PagePart } from './pageParts.ts';

const isAwaited = (part: PagePart) => 'isAwaited' in part && part.isAwaited.value;

/**
 * Arranges the parts of a page. Parts that the user has seen never move, so that no tap lands on the wrong card. The
 * others are in the order of the layout, however late they arrive.
 */
export class PartOrder {
  #placed: readonly PagePart[] = [];

  /** `countSeen` returns how many of the parts the user has seen. These are the first ones on the page. */
  constructor(private readonly countSeen: () => number) {}

  /**
   * Returns the parts that can be shown. Empty ones wait for all others, and are placed last. If `shouldWait` is true,
   * parts also wait for those above them.
   */
  arrange(parts: readonly PagePart[], shouldWait: boolean): readonly PagePart[] {
    const firstLoading = parts.findIndex(isAwaited);
    const loaded = (shouldWait && firstLoading >= 0 ? parts.slice(0, firstLoading) : parts).filter(
      (part) => !isAwaited(part),
    );
    const ready = firstLoading < 0 ? loaded : loaded.filter((part) => !isEmptyStrip(part));
    const placed = this.#placed.filter((part) => parts.includes(part));
    const added = ready.filter((part) => !placed.includes(part));
    if (added.length === 0) {
      this.#placed = placed;
      return placed;
    }
    const seen = placed.slice(0, this.countSeen());
    const others = parts.filter((part) => !seen.includes(part) && (placed.includes(part) || added.includes(part)));
    this.#placed = [...seen, ...moveEmptyStripsLast(others)];
    return this.#placed;
  }
}
