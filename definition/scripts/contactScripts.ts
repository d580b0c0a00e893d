import type { ObjectType } from '../authoring/objectType.ts';
import { companyCurrency } from '../currencies.ts';
import { appointments } from '../objects/appointments.ts';
import { callReports } from '../objects/callReports.ts';
import { contacts } from '../objects/contacts.ts';
import { conversationMessages } from '../objects/conversations.ts';
import { interactions, wrapUps } from '../objects/interactions.ts';
import { contactDetails, leads } from '../objects/leads.ts';
import { opportunities } from '../objects/opportunities.ts';
import { tasks } from '../objects/tasks.ts';
import type { StandardScript } from './standardScript.ts';

/** Attributes that contain the key and the name of another record. Emails also contain its number. */
type Reference = readonly [key: string, name: string, ...number: readonly string[]];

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
 * also follows when the user corrects the record, unless the user has chosen one of the `others` for it.
 */
const followAccount = (
  type: ObjectType,
  account: Reference,
  dependent: Dependent,
  others: readonly Reference[] = [],
): StandardScript => ({
  scriptId: `${type.name}-${dependent.type.name}`,
  type,
  on: ['onFieldValueChange'],
  content: `
    const [accountFields, fields, others] = ${JSON.stringify([account, dependent.reference, others])};
    const [[accountKey, accountName], [key, name]] = [accountFields, fields];
    const changed = context.getAttribute();
    const before = row.getOriginalValues() ?? {};
    const account = String(row.getColumn(accountKey));
    const isPreviousAccount = before[accountKey] && String(before[accountKey]) === account;
    const setReference = (names, values = {}) => {
      for (const each of names) row.setColumn(each, values[each] ?? null);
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
    // Keys that the app has filled in. Only forms use these attributes. The server doesn't know them.
    const isProposed = (each) =>
      Boolean(row.getColumn(each)) && String(row.getColumn('Proposed' + each)) === String(row.getColumn(each));
    if (changed === accountName) {
      row.setColumn('Proposed' + accountKey, null);
      const current = row.getColumn(key);
      if (current && !belongsToAccount(current)) setReference(fields);
      if (isPreviousAccount && !row.getColumn(name)) setReference(fields, before);
    }
    if (changed === name && row.getColumn(key)) {
      row.setColumn('Proposed' + key, null);
      // Leads can have the typed name of an account that doesn't exist yet.
      const hasAccount = row.getColumn(accountKey) || row.getColumn(accountName);
      const isChosen = ([other]) => row.getColumn(other) && !isProposed(other);
      const isFree = !hasAccount || (isProposed(accountKey) && !others.some(isChosen));
      const record = isFree && findRecord(row.getColumn(key));
      const newAccount = record && record.getColumn('${dependent.account[0]}');
      if (newAccount && String(newAccount) !== account) {
        for (const each of [accountFields, ...others]) if (isProposed(each[0])) setReference(each);
        row.setColumn(accountKey, newAccount);
        row.setColumn(accountName, record.getColumn('${dependent.account[1]}'));
        row.setColumn('Proposed' + accountKey, newAccount);
      }
    }`,
});

/** Lets the proposed subject of a call follow the contact or account that it mentions, until the user changes it. */
const proposeSubject = (type: ObjectType): StandardScript => ({
  scriptId: `${type.name}-subject`,
  type,
  on: ['onFieldValueChange'],
  content: `
    const template = row.getColumn('SubjectTemplate');
    if (template && row.getColumn('Subject') === row.getColumn('ProposedSubject')) {
      const findName = (_, name) => row.getColumn(name) || row.getColumn('AccountPartyUniqueName') || '';
      const subject = template.replace(/{(\\w+)}/, findName);
      row.setColumn('Subject', subject);
      row.setColumn('ProposedSubject', subject);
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

/** Proposes the currency of the account for new deals and leads, unless the user has chosen one. */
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
      if (currency) {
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
const about = (type: ObjectType, account: Reference, reference: Reference): Dependent => ({ type, account, reference });
const aboutOpportunity = (...also: readonly string[]) =>
  about(opportunities, ['TargetPartyId', 'TargetPartyName'], ['OpportunityId', 'OpportunityName', ...also]);
const aboutLead = (...also: readonly string[]) =>
  about(leads, ['CustomerId', 'CustomerPartyName'], ['LeadId', 'LeadName', ...also]);

/** Lets an account and the records that belong to it follow each other. */
const followEachOther = (type: ObjectType, account: Reference, dependents: readonly Dependent[]) =>
  dependents.map((dependent) => {
    const others = dependents.filter((other) => other !== dependent);
    return followAccount(
      type,
      account,
      dependent,
      others.map(({ reference }) => reference),
    );
  });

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
    ...followEachOther(type, activityAccount, [activityContact, aboutOpportunity(), aboutLead()]),
    // Must run after the scripts that can remove the contact.
    markMainContact(type, activityAccount, activityContact.reference, [
      'ActivityContact',
      'ContactId',
      'PrimaryContactFlag',
    ]),
  ]),
  // The form of calls runs the scripts of both types: which one depends on the field.
  ...[interactions, wrapUps].flatMap((type) => [
    ...followEachOther(
      type,
      ['AccountPartyId', 'AccountPartyUniqueName'],
      [followContact(['ContactPartyId', 'ContactPartyUniqueName']), aboutOpportunity(), aboutLead()],
    ),
    proposeSubject(type),
  ]),
  ...followEachOther(
    conversationMessages,
    ['AccountPartyId', 'AccountPartyUniqueName', 'AccountNumber'],
    [aboutOpportunity('OpportunityNumber'), aboutLead('LeadNumber')],
  ),
];
