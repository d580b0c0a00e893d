import { type Assumption, findAssumptionsOfChange } from '../../model/assumptions.ts';
import { type KnownStates, toWrittenState } from '../../model/knownStates.ts';
import type { Row } from '../../model/row.ts';
import type { ChangeTree } from '../../util/changes.ts';
import { withRecordsOr } from '../local/deviceRecords.ts';
import { toReference } from './cachedRecords.ts';

/**
 * Returns the assumed values as the device knows them, from the server and from pending writes. The user may have
 * opened the row before. Otherwise, their own changes on other screens and devices would look like another user's.
 */
export const readDeviceStates = (row: Row, assumptions: readonly Assumption[]): Promise<KnownStates> =>
  withRecordsOr<KnownStates>([], async (manager) => {
    if (row.isNewRow() || assumptions.length === 0) return [];
    const { objectType, primaryKey } = toReference(row);
    const [cached] = await manager.getObjectsUsingPrimaryKeys(objectType, [primaryKey], false);
    if (!cached) return [];
    const { typeDefinition } = row.getDefinition();
    const writes = (await manager.getPendingTransactionQ()).filter(({ objId }) => objId === cached.objectId);
    const states = [
      cached.getPayload(),
      ...writes.map((each) => toWrittenState(each.getChanges() ?? {}, typeDefinition)),
    ];
    const isAssumed = ([name]: readonly [string, unknown]) => assumptions.some((each) => each.name === name);
    return states.map((state) => Object.fromEntries(Object.entries(state).filter(isAssumed)));
  });

/** Adds these values to the states that the user knows. Leaves out those that the user is changing, too. */
export async function addDeviceStates(row: Row, changes: ChangeTree): Promise<void> {
  const { typeDefinition } = row.getDefinition();
  const assumptions = Object.entries(changes).flatMap(([name, change]) =>
    findAssumptionsOfChange(typeDefinition, name, change),
  );
  const states = await readDeviceStates(
    row,
    assumptions.filter(({ name }) => !(name in changes)),
  );
  row.base = [...row.base, ...states.filter((state) => Object.keys(state).length > 0)];
}
