import type { model } from 'vkcore';
import { say } from '../../i18n/calendar.ts';
import { FormattingService } from '../../shell/formatting/formattingService.ts';
import { itemsOf, type Values } from '../../templates/record.ts';
import { isDoNotCallEnabled, isDoNotEmailEnabled } from '../../templates/values/doNotContact.ts';

/** Any other value of the action sends a text message. */
export const ACTION_EMAIL = 'EMAIL';

type Read = (row: model.Row) => string | undefined;

const readText =
  (field: string): Read =>
  (row) => {
    const value = row.get(field);
    return typeof value === 'string' && value.trim() !== '' ? value : undefined;
  };

const readAddress = readText('EmailAddress');

/** Where a text message reaches somebody. The user may have changed a contact's number since the server has written it. */
const readNumber: Read = (row) => {
  if (row._getResourceName() !== 'contacts') return readText('FormattedPhoneNumber')(row);
  const number = row.get('MobileNumber');
  if (number === undefined) return readText('FormattedMobileNumber')(row);
  return FormattingService.getInstance().formatMobileNumber(number, row.getCurrentValues()) || undefined;
};

/** Whether the channel leads to somebody, and they do not mind. */
export function isReachable(row: model.Row, action: string | undefined): boolean {
  const values = row.getCurrentValues();
  if (action === ACTION_EMAIL) return readAddress(row) !== undefined && !isDoNotEmailEnabled(values, row);
  const number = readNumber(row);
  return number !== undefined && !isDoNotCallEnabled(values, number, row);
}

/** All colleagues but the user, who is taken for the organiser where nobody knows better. */
export const findOtherAssignees = (appointment: Values, user: string | undefined): readonly unknown[] =>
  itemsOf(appointment, 'ActivityAssignee')
    .filter(({ PrimaryAssigneeFlag, AssigneeId }) => (user ? String(AssigneeId) !== user : PrimaryAssigneeFlag !== 'Y'))
    .map(({ AssigneeId }) => AssigneeId);

export interface LateMessage {
  readonly kind: 'email' | 'text';
  readonly addresses: string;
  /** The part of the address that says what is written. */
  readonly suffix: string;
}

/** The message that the phone's own app is to send. The subject may hold what else would end the text, or add recipients. */
export function writeMessage(
  recipients: readonly model.Row[],
  action: string | undefined,
  facts: { readonly subject: string; readonly userName: string; readonly isIOS: boolean },
): LateMessage {
  const { subject, userName, isIOS } = facts;
  const join = (separator: string, read: Read) => recipients.flatMap((row) => read(row) ?? []).join(separator);
  if (action === ACTION_EMAIL) {
    const title = encodeURIComponent(say('notifyPicker.RUNNING_LATE', subject));
    const body = encodeURIComponent(say('notifyPicker.SORRY_RUNNING_LATE'));
    return { kind: 'email', addresses: join(';', readAddress), suffix: `?subject=${title}&body=${body}` };
  }
  const body = encodeURIComponent(say('notifyPicker.RUNNING_LATE_TEXT_BODY', subject, userName));
  const addresses = join(',', readNumber);
  return { kind: 'text', addresses, suffix: `${isIOS ? '' : '?'}&body=${body}` };
}
