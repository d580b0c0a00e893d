import { records } from '../../../constants/records.ts';
import type { Attribute } from '../../../model/attribute.ts';
import type { Row } from '../../../model/row.ts';
import type { ShapedTypeDefinition } from '../../../model/shapedTypeDefinition.ts';
import { type ChangeTree, type FieldLabels, isChildChange } from '../../../util/changes.ts';
import type { RecordValues } from '../../../util/values.ts';
import { allowsEditing } from '../../expressions.ts';
import { findItem } from './recordLinks.ts';

/** An item in one of the record's child collections. */
export interface ItemReference {
  readonly childName: string;
  readonly key: unknown;
}

/**
 * Whether the user could edit an attribute of the record or item: before their changes, or because of them. An
 * expression can lock fields, for example those of a closed deal.
 */
export function isEditable(attribute: Attribute, row: Row, reference?: ItemReference): boolean {
  const expression = attribute.getUpdatableExpression();
  if (!attribute.getUpdatable() || !expression) return attribute.getUpdatable();
  const { childName, key } = reference ?? {};
  if ((childName ? `${childName}.${attribute.name}` : attribute.name) in row.editableFields) return true;
  const keyName = row.getDefinition().typeDefinition.children.get(childName ?? '')?.primaryKey ?? '';
  const itemIn = (values: RecordValues | undefined) => childName && findItem(values, childName, keyName, key);
  const seenValues = row.getSnapshot() ?? {};
  const states = [{ ...seenValues, ...(itemIn(seenValues) || {}) }, itemIn(row.getCurrentValues()) || undefined];
  return states.some((values) => allowsEditing(expression, row, values));
}

/** Returns the changed fields that the user could edit. Leaves out unchanged defaults of new records and items. */
export function findEditableFields(row: Row, changes: ChangeTree): FieldLabels {
  const shape = row.getDefinition();
  const labels = { ...labelFields(row, changes, shape, row.isNewRow()) };
  for (const [childName, change] of Object.entries(changes)) {
    const child = shape.typeDefinition.children.get(childName);
    if (!child || !isChildChange(change)) continue;
    labels[childName] = child.label;
    for (const item of change.children) {
      if (item.type === 'deleted') continue;
      const reference = { childName, key: item.primaryKey };
      const itemLabels = labelFields(
        row,
        item.changes,
        shape.children.get(childName),
        item.type === 'created',
        reference,
      );
      for (const [name, label] of Object.entries(itemLabels)) labels[`${childName}.${name}`] = label;
    }
  }
  return labels;
}

function labelFields(
  row: Row,
  changes: ChangeTree,
  shape: ShapedTypeDefinition | undefined,
  isNew: boolean,
  reference?: ItemReference,
): FieldLabels {
  const type = reference ? row.getDefinition().typeDefinition.children.get(reference.childName) : shape?.typeDefinition;
  const labels = Object.entries(changes).flatMap(([name, change]) => {
    const attribute = type?.attributes.get(name);
    const isDefault = isNew && 'value' in change && change.value === shape?.defaultValues.get(name);
    if (!attribute || isChildChange(change) || isDefault || name === records.CONFLICT_ID) return [];
    return isEditable(attribute, row, reference) ? [[name, attribute.label ?? name]] : [];
  });
  return Object.fromEntries(labels);
}
