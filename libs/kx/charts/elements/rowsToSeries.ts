import type { Shaped, ShapedItem } from '../../plx/base/index.ts';
import type { Id } from '../../plx/component/contract.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import { toTime } from '../chart/data/items.ts';
import { isTime } from '../chart/optionProcessor.ts';

interface GroupNode {
  readonly id: Id;
  readonly name: string;
  readonly groups?: readonly GroupNode[];
}

export interface SeriesOfRows {
  readonly id?: Id;
  readonly name?: string;
  /** One item for each group, or null if the series has no item in that group. */
  readonly items: readonly (ShapedItem | null)[];
}

interface SeriesAndGroups {
  readonly series: readonly SeriesOfRows[];
  readonly groups: readonly GroupNode[];
}

const isMissing = (id: Id) => id === undefined || id === null || id === '';
const isList = (id: Id): id is readonly Id[] => Array.isArray(id);

/** Returns the IDs from the outermost group to the item's own. Empty if the item has no group. */
const pathOf = ({ groupId }: ShapedItem): readonly Id[] => {
  const path = isList(groupId) ? groupId : [groupId];
  return path.every((id) => id === undefined || id === null) ? [] : path;
};

const groupOf = (id: Id): GroupNode => ({ id, name: String(id ?? '') });

/** Node in the tree of groups. If two items of a series have the same group, each gets its own branch. */
class Branch {
  readonly id: Id;
  readonly #inner = new KeyMap<Id, Branch[]>();
  readonly #items = new Map<number, ShapedItem>();

  constructor(id?: Id) {
    this.id = id;
  }

  add([id, ...path]: readonly Id[], series: number, item: ShapedItem): void {
    const branchesWithId = this.#inner.get(id) ?? [];
    this.#inner.set(id, branchesWithId);
    // A branch contains either items or other groups, never both.
    let branch = branchesWithId.find((twin) =>
      path.length > 0 ? twin.#items.size === 0 : twin.#inner.size === 0 && !twin.#items.has(series),
    );
    if (!branch) {
      branch = new Branch(id);
      branchesWithId.push(branch);
    }
    if (path.length > 0) branch.add(path, series, item);
    else branch.#items.set(series, item);
  }

  get groups(): readonly GroupNode[] {
    return this.#branches.map((branch) => {
      const { groups } = branch;
      return { ...groupOf(branch.id), ...(groups.length > 0 && { groups }) };
    });
  }

  /** Returns the items of a series in the order of the groups, with null for each group without one. */
  itemsOf(series: number): readonly (ShapedItem | null)[] {
    return this.#branches.flatMap((branch) =>
      branch.#branches.length > 0 ? branch.itemsOf(series) : [branch.#items.get(series) ?? null],
    );
  }

  get #branches(): readonly Branch[] {
    return [...this.#inner.values()].flat();
  }
}

/** Creates a series for each slice. A slice without a series ID uses the ID of its group. */
function toSlices(items: readonly ShapedItem[]): SeriesAndGroups {
  const series = items.map((item) => {
    const id = isMissing(item.seriesId) ? pathOf(item).at(-1) : item.seriesId;
    return { id: isMissing(id) ? item.id : id, items: [item] };
  });
  return { series, groups: items.slice(0, 1).map((item) => groupOf(pathOf(item).at(-1))) };
}

/**
 * Sorts rows by time, so that lines don't run back and forth. Removes rows without a time, because they have no
 * position on the axis. If no row has a time, all rows stay as they are.
 */
export function orderByTime(rows: readonly Shaped[], type: unknown): readonly Shaped[] {
  if (!type || type === 'disabled') return rows;
  const dates = rows.map((row) => row && (type === 'mixedFrequency' ? row.x : pathOf(row)[0]));
  if (type === 'auto' && !dates.every(isTime)) return rows;
  const timed = rows.flatMap((row, index) => {
    const time = toTime(dates[index]);
    return time === undefined ? [] : [{ row, time }];
  });
  if (timed.length === 0) return rows;
  return timed.sort((one, other) => one.time - other.time).map(({ row }) => row);
}

/**
 * Converts flat rows, which contain their series and group, to the structure that a chart draws. Series and groups keep
 * the order in which they first appear.
 */
export function toSeries(rows: readonly Shaped[], isOfSlices = false): SeriesAndGroups {
  const items = rows.filter((row) => row !== undefined);
  if (isOfSlices) return toSlices(items);
  const indices = new KeyMap<Id, number>();
  const root = new Branch();
  const counts = new Map<number, number>();
  for (const item of items) {
    const id = isMissing(item.seriesId) ? undefined : item.seriesId;
    const index = indices.get(id) ?? indices.size;
    indices.set(id, index);
    const count = counts.get(index) ?? 0;
    counts.set(index, count + 1);
    const path = pathOf(item);
    root.add(path.length > 0 ? path : [count + 1], index, item);
  }
  const series = [...indices].map(([id, index]) => ({
    ...(id === undefined ? { name: '' } : { id }),
    items: root.itemsOf(index),
  }));
  return { series, groups: root.groups };
}
