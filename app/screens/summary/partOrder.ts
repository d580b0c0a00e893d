import { isEmptyStrip, moveEmptyStripsLast, type PagePart } from './pageParts.ts';

const isAwaited = (part: PagePart) => 'isAwaited' in part && part.isAwaited.value;

export const countAwaited = (parts: readonly PagePart[]): number => parts.filter(isAwaited).length;

/** Arranges the parts of a page. Visible parts never move, so that no tap lands on the wrong card. */
export class PartOrder {
  #placed: readonly PagePart[] = [];

  /**
   * Returns the parts that can be shown. Empty ones wait for all others. If `shouldWait` is true, parts also wait for
   * those above them. Otherwise, late parts are added below the visible ones.
   */
  arrange(parts: readonly PagePart[], shouldWait: boolean): readonly PagePart[] {
    const firstLoading = parts.findIndex(isAwaited);
    const loaded = (shouldWait && firstLoading >= 0 ? parts.slice(0, firstLoading) : parts).filter(
      (part) => !isAwaited(part),
    );
    const ready = firstLoading < 0 ? loaded : loaded.filter((part) => !isEmptyStrip(part));
    const placed = this.#placed.filter((part) => parts.includes(part));
    this.#placed = [...placed, ...moveEmptyStripsLast(ready.filter((part) => !placed.includes(part)))];
    return this.#placed;
  }
}
