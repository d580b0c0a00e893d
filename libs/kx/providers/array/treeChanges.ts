import type { Item } from '../contract.ts';
import { changesBetween, hasOtherData, type ListChanges } from './changes.ts';

/** Rows of a tree, level by level. */
export interface TreeLevels<Row> {
  readonly items: { has(key: unknown): boolean };
  /** Rows of each level, by parent key. The key of the top level is null. */
  readonly levels: ReadonlyMap<unknown, { readonly items: readonly Item<unknown, Row>[] }>;
}

/** Returns the changes between two trees. Leaves out descendants of added and removed rows. */
export function treeChangesBetween<Row>(
  before: TreeLevels<Row>,
  after: TreeLevels<Row>,
  isUpdated: (before: Item<unknown, Row>, after: Item<unknown, Row>) => boolean = hasOtherData,
): ListChanges<unknown, Row> {
  const parentKeys = [...after.levels.keys(), ...[...before.levels.keys()].filter((key) => !after.levels.has(key))];
  const levels = parentKeys
    .filter((key) => key === null || (before.items.has(key) && after.items.has(key)))
    .map((parentKey) => {
      const [old, current] = [before.levels.get(parentKey), after.levels.get(parentKey)];
      return { parentKey, changes: changesBetween(old?.items ?? [], current?.items ?? [], isUpdated) };
    });
  const changesOfAllLevels = (name: 'removed' | 'added' | 'updated') =>
    levels.flatMap(({ parentKey, changes }) => changes[name].map((entry) => ({ ...entry, parentKey })));
  return {
    removed: changesOfAllLevels('removed'),
    added: changesOfAllLevels('added'),
    updated: changesOfAllLevels('updated'),
    hasNoCommonRow: levels.some(({ parentKey, changes }) => parentKey === null && changes.hasNoCommonRow),
  };
}
