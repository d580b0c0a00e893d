import type { model } from 'vkcore';
import { findChildItems } from '../navigation/recordFacts.ts';
import type { Values } from '../templates/record.ts';
import type { ActionRequest, ActionResult } from './actionRequest.ts';
import { saveChange } from './saveChange.ts';

type Property = 'primaryFlag' | 'primaryField' | 'ownerFlag' | 'ownerField';

/**
 * Finds the attribute of a child collection that has a certain property in the application definition, and its values
 * for yes and no.
 */
export function getChildFieldDetailsForProperty(type: model.TypeDefinition, childName: string, property: Property) {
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
  const isActivity = ['tasks', 'appointments', 'callReports'].includes(objectName);
  return isActivity ? { PrimaryContactName: item.ContactName, PrimaryContactId: id } : {};
};

const copyFromOwner: CopiedValues = ({ objectName }, item, id) =>
  ['tasks', 'appointments'].includes(objectName) ? { OwnerName: item.AssigneeName, OwnerId: id } : {};

/** Moves a flag to the chosen item. If that item already has the flag, removes it. */
function mark(request: ActionRequest, role: 'primary' | 'owner', getCopiedValues: CopiedValues): ActionResult {
  const { objectName, row, stateId, childObject } = request;
  if (!childObject) return undefined;
  const { collection, index: itemIndex } = findChildItems(row, childObject);
  const type = row.getDefinition().typeDefinition;
  const flag = getChildFieldDetailsForProperty(type, collection, `${role}Flag`);
  if (!flag || itemIndex < 0) return undefined;
  const { fieldName, fieldValue } = flag;
  const idField = getChildFieldDetailsForProperty(type, collection, `${role}Field`);

  const change = () => {
    const { items, index } = findChildItems(row, childObject);
    const item = items[index];
    if (!item) return [];
    const previousItem = items.find((other) => other[fieldName] === fieldValue.yesCode);
    item[fieldName] = fieldValue.yesCode;
    // If the item already had the flag, it's `previousItem` itself, and loses the flag again.
    if (previousItem) previousItem[fieldName] = fieldValue.noCode;
    const values = getCopiedValues({ objectName, collection }, item, idField && item[idField.fieldName]);
    const names = Object.keys(values).filter((name) => values[name] !== undefined);
    for (const name of names) row.put(name, values[name]);
    return [collection, ...names];
  };

  if (childObject.isParentEdit) {
    change();
    return true;
  }
  const saveOptions = { key: `${stateId}-commit`, request: { objectName, autoRefresh: true, type: 'detail' } };
  void saveChange(saveOptions, row, change);
  return undefined;
}

export const markPrimary = (request: ActionRequest): ActionResult => mark(request, 'primary', copyFromPrimary);
export const markOwner = (request: ActionRequest): ActionResult => mark(request, 'owner', copyFromOwner);
