/*
 * Measures by letting the elements size themselves. It collects the drawn cells and headers that
 * span only this row or column, switches them to their natural size, reads their boxes and then
 * puts the inline sizes back.
 */
import type { GridHost } from '../host.ts';
import { type Dimension, dimensionOf } from './edges.ts';

/**
 * Returns the size that the longest drawn content of a column or row needs, rounded up to whole pixels. Ignores merged
 * cells.
 */
export function measureContent({ cells, headers }: GridHost, axis: 'row' | 'column', index: number): number {
  const dimension: Dimension = dimensionOf(axis);
  const side = dimension === 'width' ? 'inlineSize' : 'blockSize';
  const extent = axis === 'row' ? 'rowExtent' : 'columnExtent';
  const unmergedCells = [...cells.all()].filter((cell) => cell[axis] === index && cell[extent] === 1);
  const innermostHeaders = [headers.at(axis, index), headers.at(axis === 'row' ? 'rowEnd' : 'columnEnd', index)];
  const elements = [...unmergedCells, ...innermostHeaders.filter((header) => header?.extent === 1)].flatMap(
    (each) => each?.element ?? [],
  );
  const previousSizes = elements.map(({ style }) => style[side]);
  for (const { style } of elements) {
    // Under size containment, max-content would ignore the content.
    style.contain = 'none';
    style[side] = 'max-content';
  }
  // Reads begin only after all writes, so one layout serves every element.
  const sizes = elements.map((element) => element.getBoundingClientRect()[dimension]);
  for (const [at, { style }] of elements.entries()) {
    style.contain = '';
    style[side] = previousSizes[at] ?? '';
  }
  // The 0 covers an empty list, for which Math.max alone gives -Infinity.
  return Math.max(0, ...sizes.map(Math.ceil));
}
