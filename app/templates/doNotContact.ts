import type { model } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';
import { itemsOf, type Values } from './record.ts';

const isListed = (values: Values | null | undefined, name: string) => values?.[name] !== undefined;
const someSet = (values: Values, names: readonly string[]) => names.some((name) => values[name] === true);

const never = [Constants.DO_NOT_CONTACT_FIELD, Constants.DO_NOT_CONTACT_FIELD_LEADCONTACT];
const noCalls = [...never, Constants.DO_NOT_CALL_FIELD, Constants.DO_NOT_CALL_FIELD_LEADCONTACT];
const noMail = [...never, Constants.DO_NOT_MAIL_FIELD, Constants.DO_NOT_EMAIL_FIELD];

/** Whether the person wants no calls at all. */
export const refusesCalls = (values: Values): boolean => someSet(values, noCalls);

/** What the search service lists may come as a collection or as a plain list. */
function listOf(values: Values | null | undefined, name: string): readonly Values[] {
  const list = values?.[name];
  return Array.isArray(list) ? list : itemsOf(values, name);
}

/** Whether the person behind a number does not want to be called there. */
export function isDoNotCallEnabled(values: Values, phoneNumber: unknown, row?: model.Row): boolean {
  const found = row?.getElasticValues();
  if (isListed(found, 'ListOfPhones')) {
    const entry = listOf(found, 'ListOfPhones').find(({ FormattedPhone }) => FormattedPhone === phoneNumber);
    return Boolean(entry?.DoNotCall);
  }
  const point = itemsOf(values, 'ContactPoint').find((item) => item.FormattedPhoneNumber === phoneNumber);
  return point ? Boolean(point.DoNotContactPreferenceFlag) : refusesCalls(values);
}

/** Whether the person does not want to get mail at the record's address. */
export function isDoNotEmailEnabled(values: Values, row?: model.Row): boolean {
  const found = row?.getElasticValues();
  const { EmailAddress: address } = values;
  if (isListed(found, 'ListOfEmails')) {
    const entry = listOf(found, 'ListOfEmails').find(({ EmailAddress }) => EmailAddress === address);
    return Boolean(entry?.DoNotEmail);
  }
  const point = itemsOf(values, 'ContactPoint').find((item) => item.EmailAddress === address);
  return point ? Boolean(point.DoNotContactPreferenceFlag) : someSet(values, noMail);
}
