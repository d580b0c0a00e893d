import type { CrmRequest, JsonObject } from './route.ts';
import { objectsOf } from './services/search/values.ts';

/** Value of the field "RecordSet" in records that are relevant to the user. */
export const ownRecords = 'RECORDS_RESOURCE';

/**
 * Returns whether records are relevant to the user: their own, and activities to which they have been added. Records
 * without an owner are relevant to everybody, and all records of the team to its administrator.
 */
export function isRelevantTo({ user }: CrmRequest, getOwner: (record: JsonObject) => unknown) {
  const isAdministrator = String(user?.settings?.UserRoles).includes('ADMINISTRATOR');
  const isUser = (key: unknown) => String(key) === user?.settings?.PartyId;
  return (record: JsonObject): boolean => {
    const owner = getOwner(record);
    const isInvited = objectsOf(record.ActivityAssignee).some(({ AssigneeId }) => isUser(AssigneeId));
    return isAdministrator || !owner || isUser(owner) || isInvited;
  };
}

/** Returns a function that adds to records whether they are relevant to the user. */
export function markOwnRecords(request: CrmRequest) {
  const isRelevant = isRelevantTo(request, ({ OwnerId, OwnerPartyId }) => OwnerId ?? OwnerPartyId);
  return (record: JsonObject): JsonObject => ({ ...record, RecordSet: isRelevant(record) ? ownRecords : null });
}
