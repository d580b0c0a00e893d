/*
 * Keeps one box per selected range, matched by position, and reuses boxes between calls.
 */
import type { CellRange } from '../cellRanges.ts';
import type { GridHost } from '../host.ts';
import { RangeBox } from '../transfer/rangeBox.ts';

/** Outlines around the selected ranges. */
export class SelectionOutlines {
  readonly #boxes: RangeBox[] = [];

  constructor(private readonly host: GridHost) {}

  show(ranges: readonly CellRange[]): void {
    // Going from three ranges to one removes and hides the last two boxes.
    for (const box of this.#boxes.splice(ranges.length)) box.hide();
    for (const [at, range] of ranges.entries()) {
      this.#boxes[at] ??= new RangeBox(this.host, 'selected');
      this.#boxes[at].show(range);
    }
  }
}
