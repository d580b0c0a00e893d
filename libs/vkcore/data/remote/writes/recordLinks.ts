import { VKCoreError } from '../../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../../errors/vkCoreErrorCode.ts';
import type { Action } from '../../../model/action.ts';
import type { ResourceTypeDefinition } from '../../../model/resourceTypeDefinition.ts';
import type { Row } from '../../../model/row.ts';
import { isSameKey, pathInCollection } from '../../../util/keys.ts';
import { findSelfLinkFromRow } from '../../../util/recordContext.ts';
import { isChildCollection, type RecordValues } from '../../../util/values.ts';

/** Returns the item with this key. `type` is the type of the record. */
export function findItem(
  record: RecordValues | undefined,
  childName: string,
  type: ParentType | undefined,
  key: unknown,
) {
  const collection = record?.[childName];
  const keyName = type?.children.get(childName)?.primaryKey ?? '';
  return isChildCollection(collection) ? collection.items.find((item) => isSameKey(item[keyName], key)) : undefined;
}

type ParentType = Pick<ResourceTypeDefinition, 'children'>;

/** Whether a link is a web address. Records can contain other links, which must not be followed. */
export const isWebAddress = (link: unknown): link is string => typeof link === 'string' && /^https?:\/\//i.test(link);

export function getSelfLink(row: Row): string {
  const link = findSelfLinkFromRow(row);
  if (isWebAddress(link)) return link;
  throw new VKCoreError(VKCoreErrorCode.NO_LINK_TO_OBJECT, 'No self link');
}

/** Returns the URL of an item in one of the record's child collections. */
export function getItemLink(row: Row, childName: string, key: unknown): string {
  const { typeDefinition: type } = row.getDefinition();
  const item = findItem(row.getSnapshot(), childName, type, key) ?? findItem(row.currentValues, childName, type, key);
  const link = item && findSelfLinkFromRow({ currentValues: item });
  return isWebAddress(link) ? link : pathInCollection(`${getSelfLink(row)}/child/${childName}`, key);
}

/** Creates the error that users see if the company has removed an action while their change was pending. */
export const createRemovedError = (code: VKCoreErrorCode, detail: string): VKCoreError =>
  new VKCoreError(code, 'Your company no longer allows this action.', new Error(detail));

export function getAction(type: ResourceTypeDefinition, name: string, isItemLevel: boolean): Action {
  const action = type.getAction(name, isItemLevel);
  if (action) return action;
  throw createRemovedError(VKCoreErrorCode.INVALID_REQUEST, `${type.resource} has no action "${name}"`);
}

/** Returns an action for a single record, using the record's URL. */
export function getRecordAction(row: Row, name: string): Action {
  const link = getSelfLink(row);
  const action = getAction(row.getDefinition().typeDefinition, name, true).clone();
  action.setEndpoint(link);
  return action;
}
