import type { ObjectType } from '../authoring/objectType.ts';
import { appointments } from '../objects/appointments.ts';
import { callReports } from '../objects/callReports.ts';
import { contactDetails, leads } from '../objects/leads.ts';
import { opportunities } from '../objects/opportunities.ts';
import { tasks } from '../objects/tasks.ts';
import type { StandardScript } from './standardScript.ts';

/** Attributes that contain the key and the name of another record. */
type Reference = readonly [key: string, name: string];

/**
 * Removes the contact when the user chooses an account for which that contact doesn't work. Restores it when the user
 * chooses the previous account again.
 */
const followAccount = (type: ObjectType, account: Reference, contact: Reference): StandardScript => ({
  scriptId: `${type.name}Contact`,
  type,
  on: ['onFieldValueChange'],
  content: `
    const [[accountKey, accountName], [contactKey, contactName]] = ${JSON.stringify([account, contact])};
    const before = row.getOriginalValues() ?? {};
    const account = String(row.getColumn(accountKey));
    const isPreviousAccount = before[accountKey] && String(before[accountKey]) === account;
    const setContact = (key, name) => {
      row.setColumn(contactKey, key);
      row.setColumn(contactName, name);
    };
    const isEmployed = (key) => {
      if (isPreviousAccount && String(before[contactKey]) === String(key)) return true;
      const contacts = query('contacts');
      contacts.addDynamicParam({ field: 'PartyId', operator: 'equals', value: key });
      const employer = contacts.execute(0, 1)[0]?.getColumn('AccountPartyId');
      // The device may not have the contact. In a new record, the user has probably chosen it for this account.
      return employer ? String(employer) === account : !before[accountKey];
    };
    if (context.getAttribute() === accountName) {
      const current = row.getColumn(contactKey);
      if (current && !isEmployed(current)) setContact(null, null);
      if (isPreviousAccount && !row.getColumn(contactName)) setContact(before[contactKey], before[contactName]);
    }`,
});

/** Leads have their own copy of the contact's details, for people who aren't contacts yet. */
const leadContactDetails: StandardScript = {
  scriptId: 'leadContactDetails',
  type: leads,
  on: ['onFieldValueChange'],
  content: `
    const before = row.getOriginalValues() ?? {};
    if (before.PrimaryContactId && ['CustomerPartyName', 'PrimaryContactPartyName'].includes(context.getAttribute())) {
      const isPreviousContact = String(before.PrimaryContactId) === String(row.getColumn('PrimaryContactId'));
      for (const name of ${JSON.stringify(contactDetails)}) {
        const value = row.getColumn(name) ?? null;
        const previousValue = before[name] ?? null;
        // Details that the user has typed stay.
        if (isPreviousContact && value === null) row.setColumn(name, previousValue);
        else if (!isPreviousContact && value !== null && value === previousValue) row.setColumn(name, null);
      }
    }`,
};

const activityReferences = [
  ['AccountId', 'AccountName'],
  ['PrimaryContactId', 'PrimaryContactName'],
] as const;
const mainContact = ['PrimaryContactId', 'PrimaryContactPartyName'] as const;

export const contactScripts: readonly StandardScript[] = [
  followAccount(opportunities, ['TargetPartyId', 'TargetPartyName'], mainContact),
  followAccount(leads, ['CustomerId', 'CustomerPartyName'], mainContact),
  leadContactDetails,
  ...[appointments, tasks, callReports].map((type) => followAccount(type, ...activityReferences)),
];
