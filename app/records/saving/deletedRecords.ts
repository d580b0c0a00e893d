import { type model, Runtime, util } from 'vkcore';
import type { FormFieldProps } from '../../layout/layoutField.ts';
import type { Values } from '../../templates/record.ts';
import { toPairs } from '../relation.ts';

class DeletedRecords {
  readonly rows = new Set<model.Row>();
}

const getDeletedRows = () => Runtime.current.get(DeletedRecords).rows;

/** Call this when the user deletes a record. Forms to which the user returns may still refer to it. */
export const rememberDeleted = (row: model.Row): unknown => getDeletedRows().add(row);

/** Call this if the deletion has failed. */
export const forgetDeleted = (row: model.Row): unknown => getDeletedRows().delete(row);

/** Whether the user has deleted this record since the app was started. */
export const isDeleted = (row: model.Row): boolean =>
  [...getDeletedRows()].some((deleted) => deleted.getUniqueKey() === row.getUniqueKey());

/** Whether a record or item refers to a record that the user has deleted since the app was started. */
export function refersToDeleted(values: Values, { targetEntity, fieldMapping }: FormFieldProps): boolean {
  const [link] = toPairs(fieldMapping);
  return [...getDeletedRows()].some(
    (row) =>
      link !== undefined &&
      row._getResourceName() === targetEntity &&
      util.isSameKey(row.get(link.targetKey), values[link.sourceKey]),
  );
}
