import type { CrmRequest, JsonObject } from './route.ts';
import { objectsOf } from './services/search/values.ts';

/** Value of the field "RecordSet" in records that are relevant to the user. */
export const ownRecords = 'RECORDS_RESOURCE';

/**
 * Returns whether records are relevant to the user: their own, and activities to which they have been added. Records
 * without an owner are relevant to everybody, and the team's customers, leads and deals to its administrator. The
 * team's activities aren't, because the administrator has a calendar and tasks of their own.
 */
export function isRelevantTo({ user }: CrmRequest, getOwner: (record: JsonObject) => unknown) {
  const isAdministrator = String(user?.settings?.UserRoles).includes('ADMINISTRATOR');
  const isUser = (key: unknown) => String(key) === user?.settings?.PartyId;
  return (record: JsonObject): boolean => {
    const owner = getOwner(record);
    const isInvited = objectsOf(record.ActivityAssignee).some(({ AssigneeId }) => isUser(AssigneeId));
    return (isAdministrator && !record.ActivityFunctionCode) || !owner || isUser(owner) || isInvited;
  };
}

/**
 * Returns a function that shows records as the user sees them: whether they are relevant to them, and for a colleague's
 * activities, that the user can't delete them, and how they have responded to the invitation.
 */
export function viewOfUser(request: CrmRequest) {
  const getOwner = ({ OwnerId, OwnerPartyId }: JsonObject) => OwnerId ?? OwnerPartyId;
  const isRelevant = isRelevantTo(request, getOwner);
  const isAdministrator = isRelevant({ OwnerId: 'somebody else' });
  const key = request.user?.settings?.PartyId;
  return (record: JsonObject): JsonObject => {
    const owner = getOwner(record);
    const isColleagues = Boolean(record.ActivityFunctionCode && owner) && String(owner) !== key;
    const invitation =
      isColleagues &&
      record.ActivityFunctionCode === 'APPOINTMENT' &&
      objectsOf(record.ActivityAssignee).find(({ AssigneeId }) => String(AssigneeId) === key);
    return {
      ...record,
      RecordSet: isRelevant(record) ? ownRecords : null,
      ...(isColleagues && !isAdministrator && { DeleteFlag: false }),
      // Owners don't answer their own invitation.
      ...(record.ResponseCode && String(owner) === key && { ResponseCode: null }),
      ...(invitation && { ResponseCode: invitation.ResponseCode ?? record.ResponseCode ?? 'NO_ACTION' }),
    };
  };
}
