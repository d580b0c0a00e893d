import type { GridHost } from '../host.ts';

/** A drawn cell or header, with its vertical position in pixels from the top of the visible area. */
export interface DrawnInRows {
  readonly element: HTMLElement;
  /** Keys can only be compared between elements of the same kind. */
  readonly kind: string;
  readonly key: unknown;
  readonly top: number;
  readonly size: number;
}

/** Previous position of an element, and its animations at that time. */
export interface PreviousPosition extends DrawnInRows {
  readonly parent: Element | null;
  readonly motions: readonly Animation[];
}

/** Yields all row headers, and the cells in visible columns. */
export function* drawnInRows({ cells, headers, windows, parts }: GridHost): Iterable<DrawnInRows> {
  const { left, width, top: scrolled } = parts.viewport;
  const getPosition = (row: number, extent: number) => {
    const top = windows.row.positionOf(row);
    return { top: top - scrolled, size: windows.row.positionOf(row + extent) - top };
  };
  for (const { element, keys, row, rowExtent, column, columnExtent } of cells.all()) {
    const isInView =
      windows.column.positionOf(column + columnExtent) > left && windows.column.positionOf(column) < left + width;
    if (isInView) yield { element, kind: 'cell', key: keys.row, ...getPosition(row, rowExtent) };
  }
  for (const { element, axis, level, key, index, extent } of [...headers.of('row'), ...headers.of('rowEnd')]) {
    yield { element, kind: `${axis} ${level}`, key, ...getPosition(index, extent) };
  }
}

/**
 * Remembers the positions of all elements that `drawnInRows` yields, by element and, for those that get redrawn, by
 * key. `hasMotions` also records the animations of headers. This makes the browser compute styles, and is only needed
 * if headers are redrawn while they move.
 */
export function recordPositions(host: GridHost, hasMotions: boolean) {
  const byElement = new Map<Element, PreviousPosition>();
  const byKey = new Map<string, Map<unknown, PreviousPosition | 'unclear'>>();
  for (const drawn of drawnInRows(host)) {
    const { element, kind, key, top } = drawn;
    const motions = hasMotions && kind !== 'cell' ? element.getAnimations() : [];
    const position = { ...drawn, parent: element.parentElement, motions };
    byElement.set(element, position);
    const positionsOfKind = byKey.get(kind) ?? new Map<unknown, PreviousPosition | 'unclear'>();
    byKey.set(kind, positionsOfKind);
    const other = positionsOfKind.get(key);
    // Rows that share a key can't be told apart.
    positionsOfKind.set(key, other === undefined || (other !== 'unclear' && other.top === top) ? position : 'unclear');
  }
  return {
    find: ({ element, kind, key }: DrawnInRows) => byElement.get(element) ?? byKey.get(kind)?.get(key),
    /** Returns removed elements whose key is no longer drawn. */
    findRemoved(currentElements: Iterable<DrawnInRows>): readonly PreviousPosition[] {
      const keys = new Map<string, Set<unknown>>();
      for (const { kind, key } of currentElements) keys.set(kind, (keys.get(kind) ?? new Set()).add(key));
      return [...byElement.values()].filter(
        ({ element, kind, key }) => !element.isConnected && keys.get(kind)?.has(key) !== true,
      );
    },
  };
}
