/*
 * Turns a person from the phone's address book into the values of a new contact or lead. Both
 * transformations first reduce the person to one name, one e-mail address and up to two phone
 * numbers, then map these to the field names of their object type. The result is a copy of the
 * given values, in which only texts that aren't blank replace what was there.
 */
import type { AddressBookPerson } from 'platform';
import { Runtime } from '../runtime/runtime.ts';
import type { RecordValues } from '../util/values.ts';

type Entry = NonNullable<AddressBookPerson['phoneNumbers']>[number];

const isOfType = (pattern: RegExp) => (entry: Entry) => pattern.test(entry.type ?? '');
const isMobile = isOfType(/mobile|cell/i);
const isAtWork = isOfType(/work/i);
const isFax = isOfType(/fax/i);

/**
 * Prefers an entry for work, and otherwise takes the first one. Undefined for an empty list.
 */
const getWorkValue = (entries: readonly Entry[]) => (entries.find(isAtWork) ?? entries[0])?.value;

function namesOf({ givenName, familyName, displayName = '' }: AddressBookPerson) {
  if (givenName || familyName) return { first: givenName, last: familyName };
  // The last word becomes the last name: "One Two Three" gives "One Two" and "Three". A single
  // word is only a last name.
  const words = displayName.trim().split(/\s+/);
  return { first: words.slice(0, -1).join(' '), last: words.at(-1) };
}

function getContactData(contact: AddressBookPerson) {
  // Fax numbers go first, because a type such as "work fax" would otherwise match as the work
  // phone.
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

/** Fills new records with data from the phone's address book. */
export class ContactSyncProvider {
  static async getInstance(): Promise<ContactSyncProvider> {
    return Runtime.current.get(ContactSyncProvider);
  }

  /** Returns the values of a new contact. */
  transformToObjectPayload(contact: AddressBookPerson, values: RecordValues): RecordValues {
    const { first, last, mobile, phone, email } = getContactData(contact);
    return fill(values, {
      PersonFirstName: first,
      PersonLastName: last,
      JobTitle: contact.jobTitle,
      MobileNumber: mobile,
      WorkPhoneNumber: phone,
      EmailAddress: email,
    });
  }

  /** Returns the values of a new lead, which is named after the person and the company. */
  transformToSalesLeadObject(contact: AddressBookPerson, values: RecordValues): RecordValues {
    const { first, last, mobile, phone, email } = getContactData(contact);
    const person = [first, last].filter(Boolean).join(' ');
    // Empty parts are dropped before joining, so a person without a company gets no trailing
    // comma.
    return fill(values, {
      Name: [person, contact.organization].filter(Boolean).join(', '),
      PrimaryContactPersonFirstName: first,
      PrimaryContactPersonLastName: last,
      JobTitle: contact.jobTitle,
      PrimaryPhoneNumber: phone ?? mobile,
      PrimaryContactEmailAddress: email,
    });
  }
}
