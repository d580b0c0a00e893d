/*
 * Compares each header's lines with the selected ranges and sets at most one of two classes on its
 * element.
 */
import { type CellRange, covers, overlap, wholeLines } from '../cellRanges.ts';
import type { GridHost } from '../host.ts';
import { headerAxes, indexAxisOf } from '../types.ts';

const [wholeClass, partlyClass] = ['kx-selected', 'kx-datagrid-partly-selected'];

/** Marks headers whose rows or columns are selected, entirely or partly. */
export function markHeaders({ headers }: GridHost, ranges: readonly CellRange[]): void {
  for (const axis of headerAxes) {
    for (const { element, index, extent } of headers.of(axis)) {
      const lines = wholeLines(indexAxisOf(axis), index, index + extent - 1);
      const isWhole = ranges.some((range) => covers(range, lines));
      // Toggling with a boolean also clears marks from an earlier selection.
      element.classList.toggle(wholeClass, isWhole);
      element.classList.toggle(partlyClass, !isWhole && ranges.some((range) => overlap(range, lines)));
    }
  }
}
