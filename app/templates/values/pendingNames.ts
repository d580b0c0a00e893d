import { type model, Runtime, state, util } from 'vkcore';
import type { Values } from '../record.ts';

type Writes = NonNullable<NonNullable<state.State['ptq']['transactions']>['data']>;

interface Renaming {
  readonly key: unknown;
  readonly newName: string;
}

const nameOf = (row: model.Row, values: Values | undefined) => {
  const [title] = row.getDefinition().typeDefinition.displayAttributes;
  const name = title && values?.[title.id];
  return typeof name === 'string' ? name : '';
};

/** By the old name. */
function findRenamings(writes: Writes): ReadonlyMap<string, Renaming> {
  const rows = new Set(writes.flatMap(({ row }) => row ?? []));
  return new Map(
    [...rows].flatMap((row) => {
      const [oldName, newName] = [nameOf(row, row.getSnapshot(0)), nameOf(row, row.currentValues)];
      return oldName && newName && oldName !== newName
        ? [[oldName, { key: row.getPrimaryKeyValue(), newName }] as const]
        : [];
    }),
  );
}

/** The renamings in each state of the queue. Cards ask for them many times. */
class RenamingCache {
  readonly byQueue = new WeakMap<Writes, ReadonlyMap<string, Renaming>>();
}

function getRenamings(): ReadonlyMap<string, Renaming> | undefined {
  const writes = state.store.getState().ptq.transactions?.data;
  if (!writes?.length) return undefined;
  const { byQueue } = Runtime.current.get(RenamingCache);
  const renamings = byQueue.get(writes) ?? findRenamings(writes);
  byQueue.set(writes, renamings);
  return renamings;
}

/**
 * Returns the new name of a related record that the user has renamed, or the value itself. Other records contain a copy
 * of the old name until the server has received the new one. Only for displaying: a record must not be saved with it.
 */
export function showNewName(value: unknown, values: Values): unknown {
  const renaming = typeof value === 'string' && getRenamings()?.get(value);
  const isRelated = renaming && Object.values(values).some((each) => util.isSameKey(each, renaming.key));
  return isRelated ? renaming.newName : value;
}

/** Returns all new names, which cards may have to show. */
export const listNewNames = (): readonly string[] =>
  [...(getRenamings()?.values() ?? [])].map(({ newName }) => newName);
