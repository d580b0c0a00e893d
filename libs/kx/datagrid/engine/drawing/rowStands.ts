import type { GridHost } from '../host.ts';

/** A cell or header, by where its rows stand, in pixels from the top of what the user sees. */
export interface DrawnInRows {
  readonly element: HTMLElement;
  /** Only those of one kind have keys that can be compared. */
  readonly kind: string;
  readonly key: unknown;
  readonly top: number;
  readonly size: number;
}

/** Where something stood, and how it was moving. */
export interface Stand extends DrawnInRows {
  readonly parent: Element | null;
  readonly motions: readonly Animation[];
}

/** All headers of rows, and those cells whose columns are in sight. */
export function* drawnInRows({ cells, headers, windows, parts }: GridHost): Iterable<DrawnInRows> {
  const { left, width, top: scrolled } = parts.viewport;
  const standOf = (row: number, extent: number) => {
    const top = windows.row.placeOf(row);
    return { top: top - scrolled, size: windows.row.placeOf(row + extent) - top };
  };
  for (const { element, keys, row, rowExtent, column, columnExtent } of cells.all()) {
    const isInSight =
      windows.column.placeOf(column + columnExtent) > left && windows.column.placeOf(column) < left + width;
    if (isInSight) yield { element, kind: 'cell', key: keys.row, ...standOf(row, rowExtent) };
  }
  for (const { element, axis, level, key, index, extent } of [...headers.of('row'), ...headers.of('rowEnd')]) {
    yield { element, kind: `${axis} ${level}`, key, ...standOf(index, extent) };
  }
}

/**
 * Remembers where all of them stand, by their elements and, for those that are redrawn, by their keys. How headers move costs the
 * browser a look at their styles, and only counts where they are redrawn on their way.
 */
export function watchStands(host: GridHost, hasMotions: boolean) {
  const byElement = new Map<Element, Stand>();
  const byKey = new Map<string, Map<unknown, Stand | 'unclear'>>();
  for (const drawn of drawnInRows(host)) {
    const { element, kind, key, top } = drawn;
    const motions = hasMotions && kind !== 'cell' ? element.getAnimations() : [];
    const stand = { ...drawn, parent: element.parentElement, motions };
    byElement.set(element, stand);
    const stands = byKey.get(kind) ?? new Map<unknown, Stand | 'unclear'>();
    byKey.set(kind, stands);
    const other = stands.get(key);
    // Rows without a key of their own can't be told apart.
    stands.set(key, other === undefined || (other !== 'unclear' && other.top === top) ? stand : 'unclear');
  }
  return {
    find: ({ element, kind, key }: DrawnInRows) => byElement.get(element) ?? byKey.get(kind)?.get(key),
    /** Those that are no longer there, nor anything else with their key. */
    findGone(left: Iterable<DrawnInRows>): readonly Stand[] {
      const keys = new Map<string, Set<unknown>>();
      for (const { kind, key } of left) keys.set(kind, (keys.get(kind) ?? new Set()).add(key));
      return [...byElement.values()].filter(
        ({ element, kind, key }) => !element.isConnected && keys.get(kind)?.has(key) !== true,
      );
    },
  };
}
