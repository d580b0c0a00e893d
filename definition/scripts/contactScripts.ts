import type { ObjectType } from '../authoring/objectType.ts';
import { companyCurrency } from '../currencies.ts';
import { appointments } from '../objects/appointments.ts';
import { callReports } from '../objects/callReports.ts';
import { contacts } from '../objects/contacts.ts';
import { contactDetails, leads } from '../objects/leads.ts';
import { opportunities } from '../objects/opportunities.ts';
import { tasks } from '../objects/tasks.ts';
import type { StandardScript } from './standardScript.ts';

/** Attributes that contain the key and the name of another record. */
type Reference = readonly [key: string, name: string];

/** Reference to a record that belongs to an account, such as a contact. */
interface Dependent {
  readonly type: ObjectType;
  /** Attributes of that record with the key and the name of its account. */
  readonly account: Reference;
  readonly reference: Reference;
}

/**
 * Removes the contact, opportunity or lead when the user chooses an account to which it doesn't belong. Restores it when
 * the user chooses the previous account again. If there is no account yet, adds that of the chosen record. That account
 * also follows when the user corrects the record, unless one of the `others` already refers to it.
 */
const followAccount = (
  type: ObjectType,
  account: Reference,
  dependent: Dependent,
  others: readonly string[] = [],
): StandardScript => ({
  scriptId: `${type.name}-${dependent.type.name}`,
  type,
  on: ['onFieldValueChange'],
  content: `
    const [[accountKey, accountName], [key, name]] = ${JSON.stringify([account, dependent.reference])};
    const before = row.getOriginalValues() ?? {};
    const account = String(row.getColumn(accountKey));
    const isPreviousAccount = before[accountKey] && String(before[accountKey]) === account;
    const setReference = (newKey, newName) => {
      row.setColumn(key, newKey);
      row.setColumn(name, newName);
    };
    const findRecord = (value) => {
      const records = query('${dependent.type.name}');
      records.addDynamicParam({ field: '${dependent.type.resource.key}', operator: 'equals', value });
      return records.execute(0, 1)[0];
    };
    const belongsToAccount = (value) => {
      if (isPreviousAccount && String(before[key]) === String(value)) return true;
      const owner = findRecord(value)?.getColumn('${dependent.account[0]}');
      // The device may not have the record. In a new record, the user has probably chosen it for this account.
      return owner ? String(owner) === account : !before[accountKey];
    };
    if (context.getAttribute() === accountName) {
      const current = row.getColumn(key);
      if (current && !belongsToAccount(current)) setReference(null, null);
      if (isPreviousAccount && !row.getColumn(name)) setReference(before[key], before[name]);
    }
    // Leads can have the typed name of an account that doesn't exist yet.
    const hasAccount = row.getColumn(accountKey) || row.getColumn(accountName);
    // Only forms use this attribute. The server doesn't know it.
    const isAdded = row.getColumn('AddedAccount') === key + account;
    const isFree = !hasAccount || (isAdded && !${JSON.stringify(others)}.some((other) => row.getColumn(other)));
    if (context.getAttribute() === name && row.getColumn(key) && isFree) {
      const record = findRecord(row.getColumn(key));
      const newAccount = record?.getColumn('${dependent.account[0]}');
      if (newAccount) {
        row.setColumn(accountKey, newAccount);
        row.setColumn(accountName, record.getColumn('${dependent.account[1]}'));
        row.setColumn('AddedAccount', key + newAccount);
      }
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

/** Proposes the currency of the account for new deals and leads, unless the user has chosen one or added products. */
const proposeCurrency = (type: ObjectType, [key, name]: Reference): StandardScript => ({
  scriptId: `${type.name}-currency`,
  type,
  on: ['onLoad', 'onFieldValueChange'],
  content: `
    const changed = context.getAttribute();
    const account = row.getColumn('${key}');
    // Only forms use this attribute. The server doesn't know it.
    const proposed = row.getColumn('ProposedCurrency') ?? '${companyCurrency}';
    const isChosen = (row.getColumn('CurrencyCode') ?? proposed) !== proposed;
    // A contact can also bring an account.
    if (row.isNew() && account && !isChosen && (!changed || ['${name}', 'PrimaryContactPartyName'].includes(changed))) {
      const accounts = query('accounts');
      accounts.addDynamicParam({ field: 'PartyId', operator: 'equals', value: account });
      const currency = accounts.execute(0, 1)[0]?.getColumn('CurrencyCode');
      if (currency && !row.getColumn('ChildRevenue')?.items?.length) {
        row.setColumn('CurrencyCode', currency);
        row.setColumn('ProposedCurrency', currency);
      }
    }`,
});

/** A record's contacts: their collection, and its attributes for the contact's key and the mark of the main one. */
type ContactList = readonly [collection: string, key: string, flag: string];

/** Marks the chosen main contact in the list of contacts, as the server does when it saves the record. */
const markMainContact = (
  type: ObjectType,
  [, accountName]: Reference,
  [contactKey, contactName]: Reference,
  [collection, key, flag]: ContactList,
): StandardScript => ({
  scriptId: `${type.name}-mainContact`,
  type,
  on: ['onFieldValueChange'],
  content: `
    const list = row.getColumn('${collection}');
    // A new account may have removed the contact.
    if (${JSON.stringify([contactName, accountName])}.includes(context.getAttribute()) && list?.items?.length) {
      for (const person of list.items) {
        const isMain = String(person.${key}) === String(row.getColumn('${contactKey}'));
        if (Boolean(person.${flag}) !== isMain) person.${flag} = isMain;
      }
      row.setColumn('${collection}', list);
    }`,
});

const followContact = (reference: Reference): Dependent => ({
  type: contacts,
  account: ['AccountPartyId', 'AccountName'],
  reference,
});
const mainContact = followContact(['PrimaryContactId', 'PrimaryContactPartyName']);
const activityAccount = ['AccountId', 'AccountName'] as const;
const activityContact = followContact(['PrimaryContactId', 'PrimaryContactName']);
const activityDependents: readonly Dependent[] = [
  activityContact,
  {
    type: opportunities,
    account: ['TargetPartyId', 'TargetPartyName'],
    reference: ['OpportunityId', 'OpportunityName'],
  },
  { type: leads, account: ['CustomerId', 'CustomerPartyName'], reference: ['LeadId', 'LeadName'] },
];

export const contactScripts: readonly StandardScript[] = [
  followAccount(opportunities, ['TargetPartyId', 'TargetPartyName'], mainContact),
  markMainContact(opportunities, ['TargetPartyId', 'TargetPartyName'], mainContact.reference, [
    'OpportunityContact',
    'PERPartyId',
    'PrimaryFlag',
  ]),
  followAccount(leads, ['CustomerId', 'CustomerPartyName'], mainContact),
  leadContactDetails,
  proposeCurrency(opportunities, ['TargetPartyId', 'TargetPartyName']),
  proposeCurrency(leads, ['CustomerId', 'CustomerPartyName']),
  ...[appointments, tasks, callReports].flatMap((type) => [
    ...activityDependents.map((dependent) => {
      const others = activityDependents.filter((other) => other !== dependent);
      return followAccount(
        type,
        activityAccount,
        dependent,
        others.map(({ reference: [key] }) => key),
      );
    }),
    // Must run after the scripts that can remove the contact.
    markMainContact(type, activityAccount, activityContact.reference, [
      'ActivityContact',
      'ContactId',
      'PrimaryContactFlag',
    ]),
  ]),
];
