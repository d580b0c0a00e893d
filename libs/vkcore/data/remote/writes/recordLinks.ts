import { VKCoreError } from '../../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../../errors/vkCoreErrorCode.ts';
import type { Action } from '../../../model/action.ts';
import type { ResourceTypeDefinition } from '../../../model/resourceTypeDefinition.ts';
import { Row } from '../../../model/row.ts';
import { isSameKey, pathInCollection } from '../../../util/keys.ts';
import { findSelfLinkFromRow } from '../../../util/recordContext.ts';
import { isChildCollection, type RecordValues } from '../../../util/values.ts';

export function findItem(record: RecordValues | undefined, childName: string, keyName: string, key: unknown) {
  const collection = record?.[childName];
  return isChildCollection(collection) ? collection.items.find((item) => isSameKey(item[keyName], key)) : undefined;
}

/** Whether a link is a web address. No other links are followed, because they come with the records. */
export const isWebAddress = (link: unknown): link is string => typeof link === 'string' && /^https?:\/\//i.test(link);

export function getSelfLink(row: Row): string {
  const link = findSelfLinkFromRow(row);
  if (isWebAddress(link)) return link;
  throw new VKCoreError(VKCoreErrorCode.NO_LINK_TO_OBJECT, 'No self link');
}

/** Returns the URL of an item in one of the record's child collections. */
export function getItemLink(row: Row, childName: string, key: unknown): string {
  const keyName = Row.getChildPrimaryKeyName(childName, row.getDefinition().typeDefinition) ?? '';
  const item =
    findItem(row.getSnapshot(), childName, keyName, key) ?? findItem(row.getCurrentValues(), childName, keyName, key);
  const link = item && findSelfLinkFromRow({ getCurrentValues: () => item });
  return isWebAddress(link) ? link : pathInCollection(`${getSelfLink(row)}/child/${childName}`, key);
}

export function getAction(type: ResourceTypeDefinition, name: string, isItemLevel: boolean): Action {
  const action = type.getAction(name, isItemLevel);
  if (action) return action;
  throw new VKCoreError(VKCoreErrorCode.INVALID_REQUEST, `${type.resource} has no action "${name}"`);
}

/** Returns an action for a single record, using the record's URL. */
export function getRecordAction(row: Row, name: string): Action {
  const link = getSelfLink(row);
  const action = getAction(row.getDefinition().typeDefinition, name, true).clone();
  action.setEndpoint(link);
  return action;
}
