import type { model } from 'vkcore';
import { Constants } from '../../vocabulary/index.ts';
import { isEmpty, itemsOf, type Values } from '../record.ts';

const hasList = (values: Values | null | undefined, name: string) => values?.[name] !== undefined;
const isAnySet = (values: Values, names: readonly string[]) => names.some((name) => values[name] === true);

const noContactFlags = [Constants.DO_NOT_CONTACT_FIELD, Constants.DO_NOT_CONTACT_FIELD_LEADCONTACT];
const noCallFlags = [...noContactFlags, Constants.DO_NOT_CALL_FIELD, Constants.DO_NOT_CALL_FIELD_LEADCONTACT];
const noEmailFlags = [...noContactFlags, Constants.DO_NOT_MAIL_FIELD, Constants.DO_NOT_EMAIL_FIELD];

/** Whether the person doesn't want any calls. */
export const refusesCalls = (values: Values): boolean => isAnySet(values, noCallFlags);

/** Returns a list from the search service, which can be a collection or a plain array. */
function listOf(values: Values | null | undefined, name: string): readonly Values[] {
  const list = values?.[name];
  return Array.isArray(list) ? list : itemsOf(values, name);
}

/**
 * Finds the entry for a phone number or an email address. An empty value must not match entries without a number or
 * address.
 */
const findBy = (entries: readonly Values[], name: string, value: unknown) =>
  isEmpty(value) ? undefined : entries.find((entry) => entry[name] === value);

/** Whether the person doesn't want to be called at this number. */
export function isDoNotCallEnabled(values: Values, phoneNumber: unknown, row?: model.Row): boolean {
  const searchResult = row?.elasticValues;
  if (hasList(searchResult, 'ListOfPhones')) {
    const entry = findBy(listOf(searchResult, 'ListOfPhones'), 'FormattedPhone', phoneNumber);
    return Boolean(entry?.DoNotCall);
  }
  const contactPoint = findBy(itemsOf(values, 'ContactPoint'), 'FormattedPhoneNumber', phoneNumber);
  return contactPoint ? Boolean(contactPoint.DoNotContactPreferenceFlag) : refusesCalls(values);
}

/** Whether the person doesn't want emails at the record's address. */
export function isDoNotEmailEnabled(values: Values, row?: model.Row): boolean {
  const searchResult = row?.elasticValues;
  const { EmailAddress: address } = values;
  if (hasList(searchResult, 'ListOfEmails')) {
    const entry = findBy(listOf(searchResult, 'ListOfEmails'), 'EmailAddress', address);
    return Boolean(entry?.DoNotEmail);
  }
  const contactPoint = findBy(itemsOf(values, 'ContactPoint'), 'EmailAddress', address);
  return contactPoint ? Boolean(contactPoint.DoNotContactPreferenceFlag) : isAnySet(values, noEmailFlags);
}
