import { type model, util } from 'vkcore';
import { getLayout, ViewTypes } from '../../layout/viewConstructor.ts';
import { toPairs } from '../../records/relation.ts';
import type { RelatedObject } from '../../shell/navigationParameters.ts';
import { isEmpty } from '../../templates/record.ts';

/**
 * Copies values to a new record from the record on whose page it's created. Marks those that aren't the source's own
 * key, such as the account of a contact, so that the form's scripts can replace them when the user corrects the
 * contact.
 */
function copyRelatedValues(row: model.Row, { props }: RelatedObject, source: model.Row): void {
  const { fieldMapping = [], associateAsChild } = props ?? {};
  const { primaryKey } = source.getDefinition().typeDefinition;
  const values = Object.fromEntries(
    fieldMapping.flatMap(({ sourceKey, targetKey }) => {
      const value = source.get(sourceKey);
      if (!sourceKey || !targetKey || isEmpty(value)) return [];
      const isProposed = sourceKey !== primaryKey && !associateAsChild;
      return [[targetKey, value], ...(isProposed ? [[`Proposed${targetKey}`, value]] : [])];
    }),
  );
  const collection = typeof associateAsChild === 'string' && associateAsChild;
  const target = collection ? row.getChildRow(collection, row.addNewChildRow(collection)) : row.currentValues;
  Object.assign(target ?? {}, values);
}

/**
 * Copies the names of related records. The relation contains only the source record's key, but the form shows its name.
 * Removes copied names without a key: the source record contains them as free text, and they wouldn't be saved.
 */
async function copyRelatedNames(
  row: model.Row,
  objectName: string,
  { props }: RelatedObject,
  source: model.Row,
): Promise<void> {
  const copied = new Set(props?.fieldMapping?.map(({ targetKey }) => targetKey));
  const layout = await getLayout(objectName, ViewTypes.EDIT, row);
  if (!Array.isArray(layout)) return;
  const fields = layout.flatMap((section) => (section.kind === 'collection' ? section.items : []));
  for (const field of fields) {
    const [keyFields, ...nameFields] = toPairs(field.props?.fieldMapping);
    if (!keyFields) continue;
    const key = row.get(keyFields.sourceKey);
    if (isEmpty(key)) {
      for (const { sourceKey } of nameFields) if (copied.has(sourceKey)) delete row.currentValues[sourceKey];
    }
    if (field.props?.targetEntity !== source._getResourceName()) continue;
    if (!util.isSameKey(key, source.get(keyFields.targetKey))) continue;
    for (const { sourceKey, targetKey } of nameFields) {
      if (isEmpty(row.get(sourceKey))) row.currentValues[sourceKey] = source.get(targetKey);
    }
  }
}

/** Lets a new record refer to the record on whose page it's created. */
export async function copySourceValues(
  row: model.Row,
  objectName: string,
  relatedObject: RelatedObject,
  source: model.Row,
): Promise<void> {
  copyRelatedValues(row, relatedObject, source);
  await copyRelatedNames(row, objectName, relatedObject, source);
}
