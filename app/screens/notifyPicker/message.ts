import type { model } from 'vkcore';
import { translate } from '../../i18n/translate.ts';
import { isDoNotCallEnabled, isDoNotEmailEnabled } from '../../templates/rowTemplateUtils.ts';

/** Any other value of the action sends a text message. */
export const ACTION_EMAIL = 'EMAIL';

const readText = (row: model.Row, ...fields: readonly string[]) =>
  fields.map((field) => row.get(field)).find((value) => typeof value === 'string' && value.trim() !== '');

/** Whether the channel leads to somebody, and they do not mind. */
export function isReachable(row: model.Row, objectName: string, action: string | undefined): boolean {
  const values = row.getCurrentValues();
  if (action === ACTION_EMAIL) return readText(row, 'EmailAddress') !== undefined && !isDoNotEmailEnabled(values, row);
  const number = readText(row, objectName === 'contacts' ? 'FormattedMobileNumber' : 'FormattedPhoneNumber');
  return number !== undefined && !isDoNotCallEnabled(values, number, row);
}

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
  const join = (separator: string, ...fields: readonly string[]) =>
    recipients.flatMap((row) => readText(row, ...fields) ?? []).join(separator);
  if (action === ACTION_EMAIL) {
    const title = encodeURIComponent(translate('notifyPicker.RUNNING_LATE', subject));
    const body = encodeURIComponent(translate('notifyPicker.SORRY_RUNNING_LATE'));
    return { kind: 'email', addresses: join(';', 'EmailAddress'), suffix: `?subject=${title}&body=${body}` };
  }
  const body = encodeURIComponent(translate('notifyPicker.RUNNING_LATE_TEXT_BODY', subject, userName));
  const addresses = join(',', 'FormattedPhoneNumber', 'FormattedMobileNumber');
  return { kind: 'text', addresses, suffix: `${isIOS ? '' : '?'}&body=${body}` };
}
