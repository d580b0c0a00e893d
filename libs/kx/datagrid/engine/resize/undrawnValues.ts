import { type Span, shiftSpan } from '../drawing/spans.ts';

/** Stores values for rows or columns that aren't drawn, until they come into view. */
export class UndrawnValues<Value> {
  #spans: readonly (Span & { readonly value: Value })[] = [];

  /** Replaces the previous values of these rows or columns. The extent may be infinite. */
  set(span: Span, value: Value): void {
    this.forget(span);
    if (span.extent > 0) this.#spans = [...this.#spans, { ...span, value }];
  }

  /** Called when a row or column comes into view. Returns its value, and forgets it. */
  take(index: number): Value | undefined {
    const found = this.#spans.find((span) => index >= span.index && index < span.index + span.extent);
    if (found) this.forget({ index, extent: 1 });
    return found?.value;
  }

  /** Called when rows or columns were inserted or, if `by` is negative, removed. */
  shift(at: number, by: number): void {
    this.#spans = this.#spans.flatMap((span) => {
      const left = shiftSpan(span.index, span.extent, at, by);
      return left ? { ...span, ...left } : [];
    });
  }

  clear(): void {
    this.#spans = [];
  }

  /**
   * Called when the rows or columns were sorted. Forgets values that apply only to some of them, since their new
   * positions are unknown.
   */
  reorder(): void {
    const endlessSpan = this.#spans.find(({ extent }) => extent === Number.POSITIVE_INFINITY);
    this.#spans = endlessSpan ? [{ ...endlessSpan, index: 0 }] : [];
  }

  /** Forgets the values of these rows or columns. */
  forget({ index, extent }: Span): void {
    this.#spans = this.#spans.flatMap((span) => {
      const end = span.index + span.extent;
      const behind = Math.max(span.index, index + extent);
      const parts = [
        { ...span, extent: Math.min(end, index) - span.index },
        { ...span, index: behind, extent: end - behind },
      ];
      return parts.filter((part) => part.extent > 0);
    });
  }
}
