import { getShapeDef } from '../../definition/shapes.ts';
import { orElse } from '../../log/attempts.ts';
import { Row } from '../../model/row.ts';
import { getNewValue } from '../../util/changes.ts';
import { isKey } from '../../util/keys.ts';
import { forgetDeleted } from '../manager/forgetDeleted.ts';
import type { Entry } from './waitingWrites.ts';

/**
 * Removes records from the device that other users have deleted, if a refused write refers to them. Otherwise, users
 * would choose them again. Never rejects.
 */
export const forgetDeletedReferences = (entry: Entry): Promise<void> =>
  orElse('Failed to find the references of a refused write: ', undefined, async () => {
    const changes = entry.getChanges() ?? {};
    const references = [...((await getShapeDef(entry.objectType))?.typeDefinition.getReferences() ?? [])];
    const rows = references.map(async ([resource, { sourceKey, targetKey }]) => {
      const key = getNewValue(changes[sourceKey]);
      const shape = isKey(key) && (await getShapeDef(resource));
      return shape ? new Row(shape, { [targetKey]: key }) : [];
    });
    await forgetDeleted((await Promise.all(rows)).flat());
  });
