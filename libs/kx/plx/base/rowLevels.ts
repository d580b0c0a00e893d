import { compareValues } from '../../kernel/equality.ts';
import { applyMutationToRead } from '../../providers/applyMutation.ts';
import type { Item } from '../../providers/contract.ts';
import type { AdditionPart } from '../../providers/events.ts';
import { setOfKeys } from '../../providers/keys/collections.ts';
import type { KeyMap } from '../../providers/keys/keyMap.ts';
import type { FetchedRows, TreeEntry } from './contract.ts';

export interface RowNode {
  readonly row: unknown;
  /** Undefined if they weren't fetched. */
  readonly children?: RowLevel;
}

/** Rows of a list, or all children of one row in a tree. Levels are immutable: changes create new ones. */
export type RowLevel = readonly Item<unknown, RowNode>[];

export interface AddedRow {
  readonly item: Item<unknown, RowNode>;
  /** Index among its siblings. If it's undefined, the row is added before or after another row, or at the end. */
  readonly index?: number | undefined;
  readonly beforeKey?: unknown;
  readonly afterKey?: unknown;
}

export interface RowChanges {
  readonly removed: ReadonlySet<unknown>;
  readonly updated: ReadonlyMap<unknown, unknown>;
  /** Added rows by the key of their parent row, or null for rows at the top. */
  readonly added: KeyMap<unknown, readonly AddedRow[]>;
}

const keyOf = ({ metadata }: RowLevel[number]) => metadata.key;

function toAdditionPart(level: RowLevel, added: readonly AddedRow[]): AdditionPart<unknown, RowNode> {
  const items = added.map(({ item }) => item);
  const keys = setOfKeys(items.map(keyOf));
  const part = { keys, data: items.map(({ data }) => data), metadata: items.map(({ metadata }) => metadata) };
  const indexes = added.map(({ index }) => index);
  if (indexes.every((index) => index !== undefined)) return { ...part, indexes };
  const existingKeys = setOfKeys([...level, ...items].map(keyOf));
  const getKeyAfter = (key: unknown) => {
    const position = key === null ? -1 : level.findIndex((item) => compareValues(key, keyOf(item)));
    return position < 0 && key !== null ? undefined : level[position + 1]?.metadata.key;
  };
  const nextKeys = added.map(({ beforeKey, afterKey }) => (afterKey === undefined ? beforeKey : getKeyAfter(afterKey)));
  return { ...part, addBeforeKeys: nextKeys.map((key) => (existingKeys.has(key) ? key : null)) };
}

/** Returns the rows after a change. Removals are applied first, then additions, then updates. */
export function patchLevel(level: RowLevel, changes: RowChanges, parentKey: unknown = null): RowLevel {
  const { removed, updated, added } = changes;
  const remainingRows = removed.size > 0 ? level.filter((item) => !removed.has(keyOf(item))) : level;
  const addedHere = added.get(parentKey);
  const withAddedRows = addedHere
    ? (applyMutationToRead(remainingRows, { add: toAdditionPart(remainingRows, addedHere) }, true) ?? remainingRows)
    : remainingRows;
  return withAddedRows.map((item) => {
    const key = keyOf(item);
    const { row, children } = item.data;
    if (!children && !updated.has(key)) return item;
    const patched = children && patchLevel(children, changes, key);
    return {
      metadata: item.metadata,
      data: { row: updated.has(key) ? updated.get(key) : row, ...(patched && { children: patched }) },
    };
  });
}

/** Returns the same rows with new children for one of them. */
export function replaceChildren(level: RowLevel, isParent: (key: unknown) => boolean, children: RowLevel): RowLevel {
  return level.map(({ data, metadata }) => {
    if (isParent(metadata.key)) return { metadata, data: { row: data.row, children } };
    if (!data.children) return { data, metadata };
    return { metadata, data: { row: data.row, children: replaceChildren(data.children, isParent, children) } };
  });
}

export interface FoundRow {
  readonly node: RowNode;
  readonly depth: number;
}

export function findRow(level: RowLevel, isMatch: (key: unknown) => boolean, depth = 0): FoundRow | undefined {
  for (const { data, metadata } of level) {
    if (isMatch(metadata.key)) return { node: data, depth };
    const descendant = data.children && findRow(data.children, isMatch, depth + 1);
    if (descendant) return descendant;
  }
  return undefined;
}

function toTreeEntries(level: RowLevel, getValue: (item: RowLevel[number]) => unknown): TreeEntry[] {
  return level.map((item) => {
    const { children } = item.data;
    return { value: getValue(item), ...(children && { children: toTreeEntries(children, getValue) }) };
  });
}

/** Converts rows to the form from which widgets create items. */
export function toFetchedRows(level: RowLevel, isTree: boolean): FetchedRows {
  if (!isTree) return { data: level.map(({ data }) => data.row), keys: level.map(keyOf) };
  return { data: toTreeEntries(level, ({ data }) => data.row), keys: toTreeEntries(level, keyOf) };
}
