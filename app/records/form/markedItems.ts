import type { model } from 'vkcore';
import { findChildItems } from '../../navigation/recordFacts.ts';
import type { ChildObject } from '../../shell/navigationParameters.ts';
import type { Values } from '../../templates/record.ts';

type Role = 'primary' | 'owner';
type Property = `${Role}${'Flag' | 'Field'}`;

/**
 * Finds the attribute of a child collection that has a certain property in the application definition, and its values
 * for yes and no.
 */
function getChildFieldDetailsForProperty(type: model.TypeDefinition, childName: string, property: Property) {
  const attributes = [...(type.children.get(childName)?.attributes.values() ?? [])];
  const attribute = attributes.find(({ properties }) => properties[property] === 'true');
  if (!attribute) return undefined;
  const fieldValue = attribute.type === 'boolean' ? { yesCode: true, noCode: false } : { yesCode: 'Y', noCode: 'N' };
  return { fieldName: attribute.name, fieldValue };
}

/**
 * Returns the values that a record copies from the item that is marked as primary or as the owner. `id` identifies the
 * person or product in that item.
 */
type CopiedValues = (record: { objectName: string; collection: string }, item: Values, id: unknown) => Values;

function copyFromProduct(item: Values): Values {
  const { ProductType, ProductGroupName, ProductGroupDescription } = item;
  if (ProductType === 'Group') {
    return { ProductGroupName, ProductGroupDescription, PrimaryProductGroupId: item.ProductGroupId };
  }
  if (ProductType !== 'Item') return {};
  return {
    InventoryItemDescription: item.Description,
    PrimaryInventoryOrgId: item.OrganizationId,
    PrimaryInventoryItemId: item.InventoryItemId,
  };
}

const copyFromPrimary: CopiedValues = ({ objectName, collection }, item, id) => {
  if (objectName === 'accounts' && collection === 'Relationship') return { PrimaryContactPartyId: id };
  if (objectName === 'leads' && collection === 'WqjProdAssoc1') return copyFromProduct(item);
  if (objectName === 'opportunities' && collection === 'OpportunityContact')
    return { PrimaryContactPartyName: item.PartyName, PrimaryContactId: item.PERPartyId };
  const isActivity = ['tasks', 'appointments', 'callReports'].includes(objectName);
  return isActivity ? { PrimaryContactName: item.ContactName, PrimaryContactId: id } : {};
};

const copyFromOwner: CopiedValues = ({ objectName }, item, id) =>
  ['tasks', 'appointments'].includes(objectName) ? { OwnerName: item.AssigneeName, OwnerId: id } : {};

const copyFrom: Readonly<Record<Role, CopiedValues>> = { primary: copyFromPrimary, owner: copyFromOwner };

/** Copies the values of a marked item to its record. Returns the names of the changed attributes. */
function copyMarked(role: Role, objectName: string, row: model.Row, collection: string, item: Values) {
  const idField = getChildFieldDetailsForProperty(row.getDefinition().typeDefinition, collection, `${role}Field`);
  const values = copyFrom[role]({ objectName, collection }, item, idField && item[idField.fieldName]);
  const names = Object.keys(values).filter((name) => values[name] !== undefined);
  for (const name of names) row.put(name, values[name]);
  return names;
}

/**
 * Marks an item as the primary one or as the owner instead of the previous one. If it has the mark already, removes it.
 * Returns the names of the changed attributes.
 */
export function moveMark(role: Role, objectName: string, row: model.Row, child: ChildObject): readonly string[] {
  const { collection, items, index } = findChildItems(row, child);
  const item = items[index];
  const flag = getChildFieldDetailsForProperty(row.getDefinition().typeDefinition, collection, `${role}Flag`);
  if (!flag || !item) return [];
  const { fieldName, fieldValue } = flag;
  const previousItem = items.find((other) => other[fieldName] === fieldValue.yesCode);
  item[fieldName] = fieldValue.yesCode;
  // If the item already had the flag, it's `previousItem` itself, and loses the flag again.
  if (previousItem) previousItem[fieldName] = fieldValue.noCode;
  return [collection, ...copyMarked(role, objectName, row, collection, item)];
}

/**
 * Returns the label of the mark for a collection's primary item, the value of this item, and whether an item has it.
 * Undefined without marks.
 */
export function findPrimaryMark(type: model.TypeDefinition, childName: string) {
  const flag = getChildFieldDetailsForProperty(type, childName, 'primaryFlag');
  if (!flag) return undefined;
  const { fieldName, fieldValue } = flag;
  return {
    label: type.children.get(childName)?.attributes.get(fieldName)?.label ?? '',
    value: { [fieldName]: fieldValue.yesCode },
    isMarked: (item: Values) => item[fieldName] === fieldValue.yesCode,
  };
}

/**
 * If the user has marked an item in its form, such as another main address or main contact, removes the mark of all
 * others, and copies the item's values to the record.
 */
export function applyMark(objectName: string, row: model.Row, childName: string, index: number): void {
  const flag = getChildFieldDetailsForProperty(row.getDefinition().typeDefinition, childName, 'primaryFlag');
  const { items } = findChildItems(row, { name: childName });
  const marked = items[index];
  if (!flag || !marked || marked[flag.fieldName] !== flag.fieldValue.yesCode) return;
  for (const item of items)
    if (item !== marked && item[flag.fieldName] === flag.fieldValue.yesCode)
      item[flag.fieldName] = flag.fieldValue.noCode;
  copyMarked('primary', objectName, row, childName, marked);
}
