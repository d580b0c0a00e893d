import { equals } from '../../kernel/keyUtils.ts';
import type { Id } from '../../plx/component/contract.ts';
import type { ChartGroup, StyleOption } from './axisOptions.ts';

type GroupRecord = Extract<ChartGroup, object>;

/** A group and the range of leaves in it. */
export interface GroupSpan {
  readonly record: GroupRecord | undefined;
  readonly label: string;
  /** IDs from the outermost group to this one. */
  readonly path: readonly Id[];
  readonly start: number;
  readonly end: number;
  /** Index among the groups of the same parent, for each group on the path. */
  readonly positions: readonly number[];
  readonly style: StyleOption | undefined;
}

export interface GroupLevels {
  /**
   * Levels, starting with the outermost. A leaf that is nested less deeply than others has no entry in the levels
   * below.
   */
  readonly levels: readonly (readonly GroupSpan[])[];
  readonly leafCount: number;
}

/**
 * Caches the result for each list until its items change, because an application can change its list and set it again.
 */
export function onceForEachList<Item, Result>(
  compute: (list: readonly Item[]) => Result,
): (list: readonly Item[]) => Result {
  const cache = new WeakMap<readonly Item[], { readonly items: readonly Item[]; readonly result: Result }>();
  return (list) => {
    const cached = cache.get(list);
    if (cached?.items.length === list.length && list.every((item, index) => item === cached.items[index]))
      return cached.result;
    const result = compute(list);
    cache.set(list, { items: [...list], result });
    return result;
  };
}

/** While the user pans, the axis is recreated for each frame with the same list of groups. */
const findCachedGroups = onceForEachList(findGroups);

export const readGroups = (groups: readonly ChartGroup[] = []): GroupLevels => findCachedGroups(groups);

function findGroups(groups: readonly ChartGroup[]): GroupLevels {
  const levels: GroupSpan[][] = [];
  const readLevel = (
    inner: readonly ChartGroup[],
    parent: Pick<GroupSpan, 'path' | 'positions'>,
    firstLeaf: number,
  ): number => {
    let nextLeaf = firstLeaf;
    inner.forEach((group, position) => {
      const record = typeof group === 'object' && group !== null ? group : undefined;
      const path = [...parent.path, record ? (record.id ?? record.name) : group];
      const positions = [...parent.positions, position];
      const level = levels[parent.path.length] ?? [];
      levels[parent.path.length] = level;
      const start = nextLeaf;
      nextLeaf = record?.groups?.length ? readLevel(record.groups, { path, positions }, start) : start + 1;
      const label = String((record ? record.name || record.id : group) ?? '');
      level.push({ record, label, path, start, end: nextLeaf - 1, positions, style: record?.labelStyle });
    });
    return nextLeaf;
  };
  const leafCount = readLevel(groups, { path: [], positions: [] }, 0);
  return { levels, leafCount };
}

/** Returns the ID that charts use for a group. For a nested group, it's the list of IDs on its path. */
export const idOf = ({ path }: GroupSpan): Id => (path.length > 1 ? path : path[0]);

export function findLeaf({ levels }: GroupLevels, id: Id): number | undefined {
  if (id === undefined || id === null) return undefined;
  for (const level of levels) {
    const span = level.find((group) => group.start === group.end && equals(idOf(group), id));
    if (span) return span.start;
  }
  return undefined;
}
