import type { Row } from '../../model/row.ts';
import { AccessControlProvider } from './accessControlProvider.ts';
import { UserSettingsProvider } from './userSettingsProvider.ts';

/** The attributes that contain the key of a record's owner. */
const ownerAttributes = ['OwnerPartyId', 'OwnerId'];

export function userOwnsRow(row: Pick<Row, 'currentValues'>): boolean {
  const user = UserSettingsProvider.getInstance().getLocalUserSettings()?.PartyId;
  const values = row.currentValues;
  return Boolean(user) && ownerAttributes.some((name) => String(values[name] ?? '') === user);
}

/** Every operation on a child item is an update of its record. */
export function hasAccessPermission(
  operation: string,
  row: Pick<Row, '_getResourceName'>,
  childName?: string,
): boolean {
  const type = row._getResourceName();
  return AccessControlProvider.getInstance().hasAccess(type, childName ? 'update' : operation);
}
