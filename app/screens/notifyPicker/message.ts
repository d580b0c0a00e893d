import type { model } from 'vkcore';
import { say } from '../../i18n/calendar.ts';
import { FormattingService } from '../../shell/formatting/formattingService.ts';
import { isEmpty, itemsOf, type Values } from '../../templates/record.ts';
import { isDoNotCallEnabled, isDoNotEmailEnabled } from '../../templates/values/doNotContact.ts';

/** All other values of the action send a text message. */
export const ACTION_EMAIL = 'EMAIL';

type ReadField = (row: model.Row) => string | undefined;

const readText =
  (field: string): ReadField =>
  (row) => {
    const value = row.get(field);
    return typeof value === 'string' && value.trim() !== '' ? value : undefined;
  };

const readAddress = readText('EmailAddress');

/** Returns the number for text messages. Formats a contact's number again, since the user may have changed it. */
const readNumber: ReadField = (row) => {
  if (row._getResourceName() !== 'contacts') return readText('FormattedPhoneNumber')(row);
  const number = row.get('MobileNumber');
  if (number === undefined) return readText('FormattedMobileNumber')(row);
  return FormattingService.getInstance().formatMobileNumber(number, row.currentValues) || undefined;
};

/** Returns whether a person can be reached this way, and hasn't opted out. */
export function isReachable(row: model.Row, action: string | undefined): boolean {
  const values = row.currentValues;
  if (action === ACTION_EMAIL) return readAddress(row) !== undefined && !isDoNotEmailEnabled(values, row);
  const number = readNumber(row);
  return number !== undefined && !isDoNotCallEnabled(values, number, row);
}

/** Returns all assignees except the user. If the user is unknown, leaves out the organizer. */
export const findOtherAssignees = (appointment: Values, user: string | undefined): readonly unknown[] =>
  itemsOf(appointment, 'ActivityAssignee')
    .filter(({ PrimaryAssigneeFlag, AssigneeId }) => (user ? String(AssigneeId) !== user : PrimaryAssigneeFlag !== 'Y'))
    .map(({ AssigneeId }) => AssigneeId);

/** Returns the appointment's contacts. Includes the main one, whom only the server adds to the participants. */
export const findContacts = (appointment: Values): readonly string[] => {
  const keys = [
    appointment.PrimaryContactId,
    ...itemsOf(appointment, 'ActivityContact').map(({ ContactId }) => ContactId),
  ];
  return [...new Set(keys.filter((key) => !isEmpty(key)).map(String))];
};

/** Returns the name of a participant whose own record isn't on the device. */
export function findParticipantName(appointment: Values, key: string): string | undefined {
  const { PrimaryContactId, PrimaryContactName } = appointment;
  const contact = itemsOf(appointment, 'ActivityContact').find(({ ContactId }) => String(ContactId) === key);
  const colleague = itemsOf(appointment, 'ActivityAssignee').find(({ AssigneeId }) => String(AssigneeId) === key);
  const mainContact = String(PrimaryContactId) === key ? PrimaryContactName : undefined;
  const name = contact?.ContactName ?? colleague?.AssigneeName ?? mainContact;
  return isEmpty(name) ? undefined : String(name);
}

export interface LateMessage {
  readonly kind: 'email' | 'text';
  readonly addresses: string;
  /** The part of the URL that contains the message. */
  readonly suffix: string;
}

/**
 * Creates the message for the phone's own app. It has to be encoded, because the subject could otherwise end the text,
 * or add recipients.
 */
export function writeMessage(
  recipients: readonly model.Row[],
  action: string | undefined,
  details: { readonly subject: string; readonly userName: string; readonly isIOS: boolean },
): LateMessage {
  const { subject, userName, isIOS } = details;
  const join = (separator: string, read: ReadField) => recipients.flatMap((row) => read(row) ?? []).join(separator);
  if (action === ACTION_EMAIL) {
    const title = encodeURIComponent(say('notifyPicker.RUNNING_LATE', subject));
    const body = encodeURIComponent(say('notifyPicker.SORRY_RUNNING_LATE'));
    return { kind: 'email', addresses: join(';', readAddress), suffix: `?subject=${title}&body=${body}` };
  }
  const body = encodeURIComponent(say('notifyPicker.RUNNING_LATE_TEXT_BODY', subject, userName));
  const addresses = join(',', readNumber);
  return { kind: 'text', addresses, suffix: `${isIOS ? '' : '?'}&body=${body}` };
}
