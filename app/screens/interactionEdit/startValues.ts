import type { ContactParams } from '../../navigation/navigationParameters.ts';
import { isEmpty, type Values } from '../../templates/record.ts';

const ofActivity = {
  Subject: 'Subject',
  StartTime: 'ActivityStartDate',
  ContactPartyId: 'PrimaryContactId',
  ContactPartyUniqueName: 'PrimaryContactName',
  AccountPartyId: 'AccountId',
  AccountPartyUniqueName: 'AccountName',
  OpportunityId: 'OpportunityId',
  OpportunityName: 'OpportunityName',
  LeadId: 'LeadId',
  LeadName: 'LeadName',
};

/** What an interaction takes over from the record that it is logged on, by the type of that. */
const takenOver: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  accounts: { AccountPartyId: 'PartyId', AccountPartyUniqueName: 'OrganizationName' },
  contacts: { AccountPartyId: 'AccountPartyId', AccountPartyUniqueName: 'AccountName' },
  opportunities: {
    AccountPartyId: 'TargetPartyId',
    AccountPartyUniqueName: 'TargetPartyName',
    OpportunityId: 'OptyId',
    OpportunityName: 'Name',
  },
  leads: {
    AccountPartyId: 'CustomerId',
    AccountPartyUniqueName: 'CustomerPartyName',
    LeadId: 'LeadId',
    LeadName: 'Name',
  },
  activities: ofActivity,
  appointments: ofActivity,
  callsToLog: ofActivity,
};

/** What a new record that is logged on another one repeats of that, as far as it is known. */
export const findTakenOver = (resource: string | undefined, record: Values): Values =>
  Object.fromEntries(
    Object.entries(takenOver[resource ?? ''] ?? {}).flatMap(([name, source]) =>
      isEmpty(record[source]) ? [] : [[name, record[source]]],
    ),
  );

/** Lets a new record of this type belong to the account that another record names. */
export function takeAccountOver(type: string, resource: string | undefined, record: Values): Values {
  const { AccountPartyId: idName, AccountPartyUniqueName: name } = (type !== 'accounts' && takenOver[type]) || {};
  const { AccountPartyId, AccountPartyUniqueName } = findTakenOver(resource, record);
  return idName && name && !isEmpty(AccountPartyId) ? { [idName]: AccountPartyId, [name]: AccountPartyUniqueName } : {};
}

/** What is known of an interaction before the user writes a word. What its record says counts more than the rest. */
export function findStartValues(
  resource: string | undefined,
  record: Values,
  { contactId, contactName, subject }: ContactParams = {},
  now = new Date(),
): Values {
  const known = {
    Subject: subject,
    StartTime: now.toISOString(),
    ...(!isEmpty(contactId) && { ContactPartyId: contactId, ContactPartyUniqueName: contactName }),
  };
  const given = Object.entries(known).filter(([, value]) => !isEmpty(value));
  return { ...Object.fromEntries(given), ...findTakenOver(resource, record) };
}
