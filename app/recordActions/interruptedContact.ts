import { type model, services } from 'vkcore';
import { outboundAction, outboundContact } from '../navigation/outboundAction.ts';
import { handleOutBound } from '../navigation/outboundHandler.ts';
import { getRouteDefForPrimaryKey } from '../navigation/routeDefHelper.ts';
import { readInBackground } from '../records/saving/sentRecords.ts';
import type { ChildObject, OutboundAction } from '../shell/navigationParameters.ts';
import { getUserInfo } from '../userAccess/userSettings.ts';
import { Constants } from '../vocabulary/index.ts';

type RecordReference = readonly [objectName: string, key: unknown];

/** A call, email or text message for which the user has left the app. Contains only keys, because it isn't encrypted. */
interface StoredContact {
  readonly since: number;
  readonly actionType?: string;
  readonly record: RecordReference;
  /** Set if the user chose the contact in a list of related records. */
  readonly contact?: RecordReference;
  /** Set if the contact is an item of one of the record's child collections. */
  readonly child?: Pick<ChildObject, 'name' | 'itemKey'>;
}

/** Milliseconds after which the app no longer asks whether to log a contact. */
const maxAge = 4 * 3_600_000;

const getPreferences = () => services.LocalStoreUserPreferencesProvider.getInstance();
const getKey = () => `${Constants.INTERRUPTED_CONTACT}-${getUserInfo(Constants.USER_SETTINGS_KEY_PARTYID)}`;

const toReference = (row: model.Row): RecordReference => [row._getResourceName(), row.getPrimaryKeyValue()];

const pickKeys = ({ name, itemKey }: ChildObject) => ({ name, ...(itemKey && { itemKey }) });

const read = ([objectName, key]: RecordReference) =>
  readInBackground(objectName, key, getRouteDefForPrimaryKey(objectName, key, 'detail'));

/** Remembers a contact on the device, because phones may end the app while the user is in another one. */
export function rememberContact({ actionType, since = Date.now(), row, childObject }: OutboundAction): void {
  const contact = outboundContact.peek();
  if (!row) return;
  const stored: StoredContact = {
    since,
    record: toReference(row),
    ...(actionType && { actionType }),
    ...(contact && { contact: toReference(contact) }),
    ...(childObject && { child: pickKeys(childObject) }),
  };
  getPreferences().setPreference(getKey(), JSON.stringify(stored));
}

/** Call this when the user hasn't left the app, or has logged the contact. */
export function forgetContact(): void {
  outboundAction.take();
  getPreferences().setPreference(getKey(), '');
}

/** Call this when the user has returned to the app. Asks whether to log the contact for which they left it. */
export function offerContact(): void {
  const action = outboundAction.peek();
  if (!action) return;
  forgetContact();
  handleOutBound(action);
}

/** Call this at the start, in case the phone has ended the app during a call. Asks whether to log the call. */
export async function offerInterruptedContact(): Promise<void> {
  const text = getPreferences().getPreference(getKey());
  if (typeof text !== 'string' || text === '') return;
  forgetContact();
  const { since, actionType, record, contact, child }: StoredContact = JSON.parse(text);
  if (since < Date.now() - maxAge) return;
  const [row, person] = await Promise.all([read(record), contact && read(contact)]);
  if (!row) return;
  if (person) outboundContact.put(person);
  const action = { row, since, ...(actionType && { actionType }), ...(child && { childObject: child }) };
  handleOutBound(action);
}
