import { findConsideredNames } from '../../model/jointValues.ts';
import { findNewerNames, type KnownStates } from '../../model/knownStates.ts';
import { type ChangeTree, getNewValue, isChildChange } from '../../util/changes.ts';
import type { RecordValues } from '../../util/values.ts';
import { ConflictData, ConflictDataType, type ConflictSet } from './conflicts.ts';

/**
 * Leaves out choices that depend on what another user has changed since, such as the answer to an invitation whose time
 * is now another one. Adds them to `conflicts`, with the values on which they depend.
 */
export function withoutOutdatedChoices(
  changes: ChangeTree,
  server: RecordValues,
  known: KnownStates,
  conflicts: ConflictSet,
): ChangeTree {
  const add = (name: string, ownValue: unknown) => {
    const toData = (value: unknown) => new ConflictData(name, [ConflictDataType.ATTRIBUTE, value]);
    if (!conflicts.get(name)) conflicts.add(name, toData(ownValue), toData(server[name]));
  };
  const current = Object.entries(changes).filter(([name, change]) => {
    if (isChildChange(change) || change.isUndo) return true;
    const newerNames = findNewerNames(findConsideredNames.current(name), server, known);
    if (newerNames.length === 0) return true;
    for (const each of newerNames) add(each, known[0]?.[each]);
    add(name, getNewValue(change));
    conflicts.dependentNames.add(name);
    return false;
  });
  return Object.fromEntries(current);
}
