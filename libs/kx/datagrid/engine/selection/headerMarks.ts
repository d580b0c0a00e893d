import type { CellRange } from '../cellRanges.ts';
import type { GridHost } from '../host.ts';
import { headerAxes, indexAxisOf } from '../types.ts';

const [wholeClass, partlyClass] = ['kx-selected', 'kx-datagrid-partly-selected'];

/** Marks headers whose rows or columns are selected, as a whole or in part. */
export function markHeaders({ headers }: GridHost, ranges: readonly CellRange[]): void {
  for (const axis of headerAxes) {
    const along = indexAxisOf(axis);
    const across = along === 'row' ? 'column' : 'row';
    for (const { element, index, extent } of headers.of(axis)) {
      const touched = ranges.filter(({ start, end }) => start[along] < index + extent && end[along] >= index);
      const isWhole = touched.some(
        ({ start, end }) =>
          start[along] <= index &&
          end[along] >= index + extent - 1 &&
          start[across] === 0 &&
          end[across] === Number.POSITIVE_INFINITY,
      );
      element.classList.toggle(wholeClass, isWhole);
      element.classList.toggle(partlyClass, !isWhole && touched.length > 0);
    }
  }
}
