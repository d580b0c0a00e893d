import type { AddressBookPerson } from 'platform';
import { Runtime } from '../runtime/runtime.ts';
import { toExactNumber } from '../util/exactNumbers.ts';
import type { RecordValues } from '../util/values.ts';
import { type ScanAccount, ScanAccountProvider } from './scanAccountProvider.ts';

type Entry = NonNullable<AddressBookPerson['phoneNumbers']>[number];

const isOfType = (pattern: RegExp) => (entry: Entry) => pattern.test(entry.type ?? '');
const isMobile = isOfType(/mobile|cell/i);
const isAtWork = isOfType(/work/i);
const isFax = isOfType(/fax/i);

const getWorkValue = (entries: readonly Entry[]) => (entries.find(isAtWork) ?? entries[0])?.value;

function namesOf({ givenName, familyName, displayName = '' }: AddressBookPerson) {
  if (givenName || familyName) return { first: givenName, last: familyName };
  const words = displayName.trim().split(/\s+/);
  return { first: words.slice(0, -1).join(' '), last: words.at(-1) };
}

function getContactData(contact: AddressBookPerson) {
  const phones = (contact.phoneNumbers ?? []).filter((entry) => !isFax(entry));
  return {
    ...namesOf(contact),
    mobile: phones.find(isMobile)?.value,
    phone: getWorkValue(phones.filter((entry) => !isMobile(entry))),
    email: getWorkValue(contact.emails ?? []),
  };
}

/** Sets the known values, and leaves the others unchanged. */
function fill(values: RecordValues, newValues: Readonly<Record<string, string | undefined>>): RecordValues {
  const filled = Object.entries(newValues).flatMap(([name, text]) => (text?.trim() ? [[name, text.trim()]] : []));
  return { ...values, ...Object.fromEntries(filled) };
}

type SplitNumber = (number: string) => { readonly countryCode?: string | undefined; readonly number: string };

/** Fills new records with data from the phone's address book. */
export class ContactSyncProvider {
  #splitNumber: SplitNumber = (number) => ({ number });

  static async getInstance(): Promise<ContactSyncProvider> {
    const provider = Runtime.current.get(ContactSyncProvider);
    // The numbering plans of all countries are large, and only needed here and for business cards.
    const { findUserCountry, splitNumber } = await import('./phoneNumbers.ts');
    const country = await findUserCountry();
    provider.#splitNumber = (number) => splitNumber(number, country);
    return provider;
  }

  /** Finds the account of the person's company. Undefined if there is no such account, or more than one. */
  async findAccount({ organization }: AddressBookPerson): Promise<ScanAccount | undefined> {
    const name = organization?.trim();
    return name ? ScanAccountProvider.getInstance().fetchAccountRecord(name, '', '') : undefined;
  }

  /** Returns the values of a new contact. */
  transformToObjectPayload(contact: AddressBookPerson, values: RecordValues, account?: ScanAccount): RecordValues {
    const { first, last, mobile, phone, email } = getContactData(contact);
    const accountValues = account && {
      AccountPartyId: toExactNumber(account.accountPartyId),
      AccountName: account.accountName,
    };
    const newValues = { ...values, ...accountValues };
    return fill(newValues, {
      PersonFirstName: first,
      PersonLastName: last,
      JobTitle: contact.jobTitle,
      MobileNumber: mobile,
      WorkPhoneNumber: phone,
      EmailAddress: email,
    });
  }

  /**
   * Returns the values of a new lead, which is named after the person and the company. Without an account, the lead has
   * the company's name as free text.
   */
  transformToSalesLeadObject(contact: AddressBookPerson, values: RecordValues, account?: ScanAccount): RecordValues {
    const { first, last, mobile, phone, email } = getContactData(contact);
    const person = [first, last].filter(Boolean).join(' ');
    const number = (phone ?? mobile)?.trim();
    const phoneParts = number ? this.#splitNumber(number) : undefined;
    const newValues = { ...values, ...(account && { CustomerId: toExactNumber(account.accountPartyId) }) };
    return fill(newValues, {
      Name: [person, contact.organization].filter(Boolean).join(', '),
      CustomerPartyName: account?.accountName ?? contact.organization,
      PrimaryContactPartyName: person,
      PrimaryContactPersonFirstName: first,
      PrimaryContactPersonLastName: last,
      JobTitle: contact.jobTitle,
      PrimaryContactPhoneCountryCode: phoneParts?.countryCode,
      PrimaryContactPhoneNumber: phoneParts?.number,
      PrimaryContactEmailAddress: email,
    });
  }
}
