import { type Span, shiftSpan } from '../drawing/spans.ts';

/** What rows or columns that are out of sight are to get once they come into view, by their places. */
export class UnseenLines<Gift> {
  #spans: readonly (Span & { readonly gift: Gift })[] = [];

  /** Takes the place of what any of them was to get before. The extent may be infinite. */
  set(span: Span, gift: Gift): void {
    this.leaveOut(span);
    if (span.extent > 0) this.#spans = [...this.#spans, { ...span, gift }];
  }

  /** Called when one has come into view. */
  take(index: number): Gift | undefined {
    const found = this.#spans.find((span) => index >= span.index && index < span.index + span.extent);
    if (found) this.leaveOut({ index, extent: 1 });
    return found?.gift;
  }

  /** Follows others that came or, with `by` below 0, went. */
  shift(at: number, by: number): void {
    this.#spans = this.#spans.flatMap((span) => {
      const left = shiftSpan(span.index, span.extent, at, by);
      return left ? { ...span, ...left } : [];
    });
  }

  clear(): void {
    this.#spans = [];
  }

  /** Called when all stand elsewhere. What only some were to get is lost, since nobody knows where these are. */
  reorder(): void {
    const rest = this.#spans.find(({ extent }) => extent === Number.POSITIVE_INFINITY);
    this.#spans = rest ? [{ ...rest, index: 0 }] : [];
  }

  /** They get nothing more. */
  leaveOut({ index, extent }: Span): void {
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
