import { records } from '../../../constants/records.ts';
import type { Attribute } from '../../../model/attribute.ts';
import type { ResourceTypeDefinition } from '../../../model/resourceTypeDefinition.ts';
import type { Row } from '../../../model/row.ts';
import type { ShapedTypeDefinition } from '../../../model/shapedTypeDefinition.ts';
import {
  type ChangeTree,
  type FieldChange,
  type FieldLabels,
  type ItemChange,
  isChildChange,
} from '../../../util/changes.ts';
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
  const { typeDefinition: type } = row.getDefinition();
  const itemIn = (values: RecordValues | undefined) => childName && findItem(values, childName, type, key);
  const seenValues = row.getSnapshot() ?? {};
  const states = [{ ...seenValues, ...(itemIn(seenValues) || {}) }, itemIn(row.currentValues) || undefined];
  return states.some((values) => allowsEditing(expression, row, values));
}

/** Returns the changed fields that the user could edit. Leaves out unchanged defaults of new records and items. */
export function findEditableFields(row: Row, changes: ChangeTree): FieldLabels {
  const isChanged = unlessDefault(row.getDefinition(), row.isNewRow());
  return labelChanges(changes, row.getDefinition().typeDefinition, (attribute, change, childName, item) => {
    const reference = childName ? { childName, key: item?.primaryKey } : undefined;
    return isChanged(attribute, change, childName, item) && isEditable(attribute, row, reference);
  });
}

/** Returns a test that fails for unchanged defaults of new records and items. */
export const unlessDefault =
  (shape: ShapedTypeDefinition, isNewRecord: boolean): FieldTest =>
  (attribute, change, childName, item) => {
    const isNew = item ? item.type === 'created' : isNewRecord;
    const { defaultValues } = (childName && shape.children.get(childName)) || shape;
    return !(isNew && 'value' in change && change.value === defaultValues.get(attribute.name));
  };

type FieldTest = (attribute: Attribute, change: FieldChange, childName?: string, item?: ItemChange) => boolean;

/** Returns the labels of the changed child collections, and of the changed fields that pass the test. */
export function labelChanges(
  changes: ChangeTree,
  type: ResourceTypeDefinition | undefined,
  isIncluded: FieldTest,
  childName?: string,
  item?: ItemChange,
): FieldLabels {
  const labels: Record<string, string> = {};
  for (const [name, change] of Object.entries(changes)) {
    const [attribute, itemType] = [type?.attributes.get(name), type?.children.get(name)];
    if (isChildChange(change)) {
      if (!itemType) continue;
      labels[name] = itemType.label;
      for (const each of change.children) {
        if (each.type !== 'deleted')
          Object.assign(labels, labelChanges(each.changes, itemType, isIncluded, name, each));
      }
    } else if (attribute && name !== records.CONFLICT_ID && isIncluded(attribute, change, childName, item)) {
      labels[childName ? `${childName}.${name}` : name] = attribute.label ?? name;
    }
  }
  return labels;
}
