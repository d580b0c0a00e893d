/*
 * Resolves a DOM node to the cell, header or label around it, trying them in that order, and pairs
 * its indices with its element.
 */
import type { GridHost } from './host.ts';
import type { ActiveItem } from './parts.ts';
import { headerAxes } from './types.ts';

export interface FoundItem {
  readonly item: ActiveItem;
  readonly element: HTMLElement;
}

/** Finds the cell, header or label that contains a node. */
export function findItem({ cells, headers, frame }: GridHost, node: unknown): FoundItem | undefined {
  const cell = cells.containing(node);
  if (cell) return { item: { type: 'cell', row: cell.row, column: cell.column }, element: cell.element };
  const header = headers.containing(node);
  if (header) {
    const { axis, index, level, element } = header;
    return { item: { type: 'header', axis, index, level }, element };
  }
  // Text nodes have no `closest`, so their parent is used.
  const start = node instanceof Element ? node : node instanceof Node ? node.parentElement : null;
  const label = start?.closest<HTMLElement>('[data-label]');
  // For example, `rowEnd 1` gives axis `rowEnd` and level 1.
  const [name, level] = label?.dataset.label?.split(' ') ?? [];
  const axis = headerAxes.find((each) => each === name);
  // `closest` can climb out of this grid, so labels found beyond its `databody` don't count.
  const isInGrid = label && axis && frame.databody.contains(label);
  return isInGrid ? { item: { type: 'label', axis, level: Number(level) }, element: label } : undefined;
}
