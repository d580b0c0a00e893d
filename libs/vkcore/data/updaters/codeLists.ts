import { findCodeLists } from '../../model/jointValues.ts';
import type { KnownStates } from '../../model/knownStates.ts';
import type { Row } from '../../model/row.ts';
import { type ChangeTree, getNewValue, isChildChange } from '../../util/changes.ts';
import type { RecordValues } from '../../util/values.ts';

const split = (value: unknown): readonly string[] => (typeof value === 'string' && value ? value.split(',') : []);

/** Returns the server's list with the codes that the user has added, and without those that they have removed. */
function combine(own: readonly string[], before: readonly string[], server: readonly string[]): string | null {
  const kept = server.filter((code) => own.includes(code) || !before.includes(code));
  const added = own.filter((code) => !kept.includes(code) && !before.includes(code));
  return [...kept, ...added].join(',') || null;
}

/**
 * Applies the user's changes of lists of codes, such as the certificates of a customer, to the server's lists. Two
 * users who add different codes don't contradict each other, so the server's lists count as known.
 */
export async function combineCodeLists(row: Row, changes: ChangeTree, known: KnownStates, server: RecordValues) {
  const names = (await findCodeLists.current(row)).filter((name) => {
    const change = changes[name];
    return change && !isChildChange(change) && !change.isUndo && name in server;
  });
  const combined = names.map((name) => {
    const value = combine(split(getNewValue(changes[name])), split(known[0]?.[name]), split(server[name]));
    return [name, { change: 'updated', value }] as const;
  });
  const serverLists = Object.fromEntries(names.map((name) => [name, server[name]]));
  return { changes: { ...changes, ...Object.fromEntries(combined) }, known: [...known, serverLists] };
}
