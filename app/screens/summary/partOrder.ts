import { isEmptyStrip, type PagePart, putFilledFirst } from './pageParts.ts';

const isAwaited = (part: PagePart) => 'isAwaited' in part && part.isAwaited.value;

/** Gives the parts of a page their places. One that is there stays where it is, so that no tap lands on another card. */
export class PartOrder {
  #placed: readonly PagePart[] = [];

  /**
   * Returns what can be shown. `isPatient`: parts wait for those above them, and what the record has none of waits for all.
   * After that, late ones stand below those that are there.
   */
  arrange(parts: readonly PagePart[], isPatient: boolean): readonly PagePart[] {
    const firstAwaited = isPatient ? parts.findIndex(isAwaited) : -1;
    const ready =
      firstAwaited < 0
        ? parts.filter((part) => !isAwaited(part))
        : parts.slice(0, firstAwaited).filter((part) => !isEmptyStrip(part));
    const placed = this.#placed.filter((part) => parts.includes(part));
    this.#placed = [...placed, ...putFilledFirst(ready.filter((part) => !placed.includes(part)))];
    return this.#placed;
  }
}
