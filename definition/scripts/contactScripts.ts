import type { ObjectType } from '../authoring/objectType.ts';
import { companyCurrency } from '../currencies.ts';
import { accounts } from '../objects/accounts.ts';
import { appointments } from '../objects/appointments.ts';
import { callReports } from '../objects/callReports.ts';
import { contacts } from '../objects/contacts.ts';
import { conversationMessages } from '../objects/conversations.ts';
import { interactions, wrapUps } from '../objects/interactions.ts';
import { contactAddress, contactDetails, leads } from '../objects/leads.ts';
import { opportunities } from '../objects/opportunities.ts';
import { tasks } from '../objects/tasks.ts';
import { declareProposals } from './proposals.ts';
import type { StandardScript } from './standardScript.ts';

/** Attributes that contain the key and the name of another record. Emails also contain its number. */
type Reference = readonly [key: string, name: string, ...number: readonly string[]];

/**
 * Declares a function that recognizes names whose spelling the user has corrected. Otherwise, adding "Ltd" to a typed
 * company would count as choosing another one.
 */
const declareResembles = `
  const resembles = (one, other) => {
    const [a, b] = [one, other].map((name) => String(name ?? '').toLowerCase().replace(/[^\\p{L}\\p{N}]/gu, ''));
    if (!a || !b) return false;
    if (a.startsWith(b) || b.startsWith(a)) return true;
    // Number of letters to insert, remove or replace.
    let distances = Array.from({ length: b.length + 1 }, (_, at) => at);
    for (const [row, letter] of [...a].entries()) {
      const next = [row + 1];
      for (const [at, each] of [...b].entries())
        next.push(Math.min(distances[at + 1] + 1, next[at] + 1, distances[at] + (letter === each ? 0 : 1)));
      distances = next;
    }
    return distances.at(-1) <= Math.max(a.length, b.length) / 4;
  };`;

/** Reference to a record that belongs to an account, such as a contact. */
interface Dependent {
  readonly type: ObjectType;
  /** Attributes of that record with the key and the name of its account. */
  readonly account: Reference;
  readonly reference: Reference;
  /** Attribute of that record with its name. */
  readonly title: string;
  /** Attributes of that record with the key and the name of its main contact. */
  readonly mainContact?: Reference;
  /** Child collection of the form's record that also contains that record. */
  readonly list?: ContactList;
}

/**
 * A record's contacts: their collection, and its attributes for the contact's key, the mark of the main one, and the
 * name of the contact's company.
 */
type ContactList = readonly [collection: string, key: string, flag: string, company: string];

/**
 * Lets an account and the records that belong to it follow each other.
 *
 * - Choosing an account removes the contact, opportunity or lead that belongs to another one. Choosing the previous account
 *   again restores them.
 * - Choosing a contact, opportunity or lead also proposes its account, unless the user has chosen an account or another
 *   record that belongs to it. If the user has cleared the account, records of other accounts are removed then, too.
 *   Clearing the field doesn't change the account.
 * - With another account, an empty contact becomes the main contact of the chosen account, opportunity or lead. The same
 *   happens when the form of a new record opens.
 * - A proposed contact is replaced by the main contact of the chosen opportunity or lead.
 * - Call reports say what has happened, so they never propose a contact.
 */
const followEachOther = (type: ObjectType, account: Reference, dependents: readonly Dependent[]): StandardScript => ({
  scriptId: `${type.name}-references`,
  type,
  on: ['onLoad', 'onFieldValueChange'],
  content: `${declareProposals}${declareResembles}
    const account = ${JSON.stringify(account)};
    const [accountKey, accountName] = account;
    const dependents = ${JSON.stringify(dependents.map(({ type: { name, resource }, ...others }) => ({ ...others, type: name, key: resource.key })))};
    const changed = context.getAttribute();
    const before = row.getOriginalValues() ?? {};
    const hasAccount = () => row.getColumn(accountKey) || row.getColumn(accountName);
    const hadAccount = hasAccount();
    const isPreviousAccount = () => before[accountKey] && isSame(before[accountKey], row.getColumn(accountKey));
    const setReference = (names, values = {}) => {
      for (const each of names) row.setColumn(each, values[each] ?? null);
    };
    const contact = ${type !== callReports} && dependents.find(({ type }) => type === '${contacts.name}');
    const proposeContact = (key, name) => {
      propose(contact.reference[0], key);
      row.setColumn(contact.reference[1], name);
    };
    const findRecord = ({ type, key, reference }) => {
      const records = query(type);
      records.addDynamicParam({ field: key, operator: 'equals', value: row.getColumn(reference[0]) });
      return records.execute(0, 1)[0];
    };
    const findListedCompany = ({ reference, list: [collection, key, , company] = [] }) => {
      const people = (collection && row.getColumn(collection)?.items) ?? [];
      return people.find((person) => isSame(person[key], row.getColumn(reference[0])))?.[company];
    };
    const belongsToAccount = (dependent) => {
      const [key] = dependent.reference;
      // Without an account, records that the user has chosen stay.
      if (!hasAccount()) return !canPropose(key);
      const isPrevious = isSame(before[key], row.getColumn(key));
      if (isPrevious && isPreviousAccount()) return true;
      const record = findRecord(dependent);
      const typedAccount = !row.getColumn(accountKey) && row.getColumn(accountName);
      const company = record ? record.getColumn(dependent.account[1]) : findListedCompany(dependent);
      const names = [isPrevious && before[accountName], company];
      if (typedAccount) return names.some((name) => name && resembles(name, typedAccount));
      // The device may not have the record. Then it probably belongs to the account that it was saved or chosen with.
      const earlierAccount = isPrevious ? before[accountKey] : row.getColumn('EarlierAccount');
      const owner = record?.getColumn(dependent.account[0]) || earlierAccount;
      if (owner) return isSame(owner, row.getColumn(accountKey));
      if (company) return company === row.getColumn(accountName);
      // Records without an account fit any. If nothing is known about it, only what the user has just chosen stays.
      return Boolean(record) || !isPrevious;
    };
    if (changed === accountName) {
      row.setColumn('Proposed' + accountKey, null);
      for (const dependent of dependents) {
        const { reference } = dependent;
        const [key, name] = reference;
        const values = [...reference, 'Proposed' + key];
        const removed = row.getColumn('Removed' + key);
        if (row.getColumn(key) && !belongsToAccount(dependent)) {
          if (!removed || !canPropose(key))
            row.setColumn('Removed' + key, Object.fromEntries(values.map((each) => [each, row.getColumn(each)])));
          setReference(values);
        }
        if (removed && !row.getColumn(key) && !row.getColumn(name)) {
          // The user may have chosen the other account by mistake.
          setReference(values, removed);
          if (!isSame(findRecord(dependent)?.getColumn(dependent.account[0]), row.getColumn(accountKey)))
            setReference(values);
        }
        if (isPreviousAccount() && !row.getColumn(name)) setReference(reference, before);
      }
    }
    // A new record may already have an account when its form opens.
    const isNewAccount = changed === accountName ? !isPreviousAccount() : !changed && row.isNew();
    if (isNewAccount && contact && row.getColumn(accountKey) && !row.getColumn(contact.reference[1])) {
      const chosenAccount = findRecord({ type: '${accounts.name}', key: '${accounts.resource.key}', reference: account });
      const mainContact = chosenAccount?.getColumn('PrimaryContactPartyId');
      const people = query('${contacts.name}');
      people.addDynamicParam({ field: 'AccountPartyId', operator: 'equals', value: row.getColumn(accountKey) });
      // The device may not know yet that the first contact of an account has become its main contact.
      const [person, ...others] = mainContact ? [] : people.execute(0, 2);
      if (mainContact) proposeContact(mainContact, chosenAccount.getColumn('PrimaryContactName'));
      else if (person && others.length === 0) proposeContact(person.getColumn('PartyId'), person.getColumn('ContactName'));
    }
    const chosen = dependents.find(({ reference }) => reference[1] === changed);
    if (chosen) {
      const [key, name] = chosen.reference;
      for (const mark of ['Proposed', 'Removed']) row.setColumn(mark + key, null);
      const record = row.getColumn(key) && findRecord(chosen);
      const typedName = !row.getColumn(key) && row.getColumn(name);
      const others = dependents.filter((each) => each !== chosen && row.getColumn(each.reference[0]));
      const proposed = others.filter(({ reference }) => canPropose(reference[0]));
      // Leads can have the typed name of an account that doesn't exist yet.
      const isProposed = row.getColumn(accountKey) && canPropose(accountKey) && proposed.length === others.length;
      const [ownerKey, ownerName] = chosen.account;
      const belongsToOther = () => {
        const records = query(chosen.type);
        records.addDynamicParam({ field: ownerKey, operator: 'equals', value: row.getColumn(accountKey) });
        return !records.execute().some((each) => resembles(each.getColumn(chosen.title), typedName));
      };
      // A person who isn't a contact yet may work for any company.
      if (record ? !hadAccount || isProposed : typedName && isProposed && belongsToOther()) {
        const newAccount = record ? record.getColumn(ownerKey) : null;
        if (!isSame(newAccount, row.getColumn(accountKey))) {
          setReference(account);
          propose(accountKey, newAccount);
          if (newAccount) row.setColumn(accountName, record.getColumn(ownerName));
          for (const each of others)
            if (proposed.includes(each) || !belongsToAccount(each)) setReference(each.reference);
        }
      }
      const [mainContactKey, mainContactName] = chosen.mainContact ?? [];
      const mainContact = mainContactKey && record && record.getColumn(mainContactKey);
      const isFree = proposed.includes(contact) || (!hadAccount && contact && !row.getColumn(contact.reference[1]));
      if (mainContact && isFree && isSame(record.getColumn(ownerKey), row.getColumn(accountKey)))
        proposeContact(mainContact, record.getColumn(mainContactName));
    }
    row.setColumn('EarlierAccount', row.getColumn(accountKey));`,
});

/**
 * Lets the proposed subject of a call follow the contact or account that it mentions, until the user changes it. If the
 * user empties that field, the subject mentions the other one.
 */
const proposeSubject = (type: ObjectType): StandardScript => ({
  scriptId: `${type.name}-subject`,
  type,
  on: ['onFieldValueChange'],
  content: `${declareProposals}
    const template = row.getColumn('SubjectTemplate');
    if (template && canPropose('Subject')) {
      const findName = (name) =>
        [name, 'AccountPartyUniqueName', 'ContactPartyUniqueName'].map((each) => row.getColumn(each)).find(Boolean);
      const names = [...template.matchAll(/{(\\w+)}/g)].map(([, name]) => findName(name));
      const fillIn = () => template.replace(/{(\\w+)}/g, (_, name) => findName(name));
      propose('Subject', names.every(Boolean) ? fillIn() : null);
    }`,
});

/**
 * Leads have their own copy of the contact's details, for people who aren't contacts yet. Choosing another contact
 * removes the previous one's, but the address stays if both work for the same company.
 */
const leadContactDetails: StandardScript = {
  scriptId: 'leadContactDetails',
  type: leads,
  on: ['onFieldValueChange'],
  content: `${declareProposals}${declareResembles}
    const before = row.getOriginalValues() ?? {};
    const isUnchanged = (key, name) =>
      before[key] && row.getColumn(key)
        ? isSame(before[key], row.getColumn(key))
        : resembles(before[name], row.getColumn(name));
    if (before.PrimaryContactPartyName && ['CustomerPartyName', 'PrimaryContactPartyName'].includes(context.getAttribute())) {
      const isPreviousContact = isUnchanged('PrimaryContactId', 'PrimaryContactPartyName');
      const isColleague = row.getColumn('CustomerPartyName') && isUnchanged('CustomerId', 'CustomerPartyName');
      const address = ${JSON.stringify(Object.keys(contactAddress))};
      // Details that the user has removed must not return.
      const removed = new Set(row.getColumn('RemovedDetails') ?? []);
      for (const name of ${JSON.stringify(contactDetails)}) {
        const value = row.getColumn(name) ?? null;
        const previousValue = before[name] ?? null;
        const isKept = isPreviousContact || (isColleague && address.includes(name));
        // Details that the user has typed stay.
        if (isKept && value === null && removed.delete(name)) row.setColumn(name, previousValue);
        else if (!isKept && value !== null && value === previousValue) {
          row.setColumn(name, null);
          removed.add(name);
        }
      }
      row.setColumn('RemovedDetails', [...removed]);
    }`,
};

/**
 * Copies the main contact's details to a lead, as the server does, so that users can call this person while offline.
 */
const copyLeadDetails: StandardScript = {
  scriptId: 'copyLeadDetails',
  type: leads,
  on: ['beforeSave'],
  content: `${declareProposals}
    const key = row.getColumn('PrimaryContactId');
    const people = query('${contacts.name}');
    people.addDynamicParam({ field: '${contacts.resource.key}', operator: 'equals', value: key });
    const isChosen = key && (row.isNew() || !isSame(key, row.getOriginalValues()?.PrimaryContactId));
    const [person] = isChosen ? people.execute(0, 1) : [];
    if (person) {
      const phone = person.getColumn('WorkPhoneNumber') || person.getColumn('MobileNumber');
      const details = { FormattedPhoneNumber: phone, EmailAddress: person.getColumn('EmailAddress') };
      for (const [name, value] of Object.entries(details))
        if (value && !row.getColumn('PrimaryContact' + name)) row.setColumn('PrimaryContact' + name, value);
      // The form shows the parts of the number.
      if (phone && !row.getColumn('PrimaryContactPhoneNumber')) {
        row.setColumn('PrimaryContactPhoneNumber', phone);
        for (const part of ['CountryCode', 'AreaCode']) row.setColumn('PrimaryContactPhone' + part, null);
      }
      row.setColumn('ContactDoNotContactFlag', person.getColumn('DoNotContactFlag') ?? false);
    }`,
};

/** Leads end by their own actions, which also create the opportunity or ask for the reason. */
const leadStatus: StandardScript = {
  scriptId: 'leadStatus',
  type: leads,
  on: ['beforeSave'],
  content: `
    const status = row.getColumn('StatusCode');
    const [isRetired, isRejected] = [status === 'RETIRED', status === 'REJECTED'];
    if (row.isNew() || row.getOriginalValues()?.StatusCode !== status) {
      if (status === 'CONVERTED')
        outcome.setErrorMessage('To convert a lead, choose “Convert to opportunity” in the menu of its page.');
      if (isRetired && !row.getColumn('RetireReasonCode'))
        outcome.setErrorMessage('To retire a lead, choose “Retire” in the menu of its page.');
      if (isRejected && !row.getColumn('RejectReasonCode'))
        outcome.setErrorMessage('To reject a lead, choose “Reject” in the menu of its page.');
      if (status === 'QUALIFIED' && !row.getColumn('QualifiedDate'))
        row.setColumn('QualifiedDate', new Date().toISOString());
      if (status === 'UNQUALIFIED' && row.getColumn('QualifiedDate')) row.setColumn('QualifiedDate', null);
      const oldReasons = isRetired ? [] : isRejected ? ['RetireReasonCode'] : ['RetireReasonCode', 'ReasonComment'];
      for (const name of oldReasons) if (row.getColumn(name)) row.setColumn(name, null);
    }`,
};

/**
 * Proposes the currency of the account for new deals and leads, unless the user has chosen one, or has typed an amount
 * in the displayed one.
 */
const proposeCurrency = (type: ObjectType, [key]: Reference, amount: string): StandardScript => ({
  scriptId: `${type.name}-currency`,
  type,
  on: ['onLoad', 'onFieldValueChange'],
  content: `${declareProposals}
    const changed = context.getAttribute();
    if (row.isNew() && changed === 'CurrencyCode') row.setColumn('ProposedCurrencyCode', '');
    const isTyped = changed && row.getColumn('${amount}');
    if (row.isNew() && !isTyped && canPropose('CurrencyCode', '${companyCurrency}')) {
      const account = row.getColumn('${key}');
      const accounts = query('accounts');
      accounts.addDynamicParam({ field: 'PartyId', operator: 'equals', value: account });
      const currency = account ? accounts.execute(0, 1)[0]?.getColumn('CurrencyCode') : '${companyCurrency}';
      if (currency) propose('CurrencyCode', currency);
    }`,
});

/**
 * Keeps the list of contacts in line with the chosen account and main contact.
 *
 * - Marks the main contact, as the server does when it saves the record.
 * - Another account removes the previous one's contacts, who would otherwise stay invited. Choosing the previous account
 *   again restores them. Contacts of other companies, such as partners, stay.
 */
const updateContactList = (
  type: ObjectType,
  [, accountName]: Reference,
  [contactKey, contactName]: Reference,
  [collection, key, flag, company]: ContactList,
): StandardScript => ({
  scriptId: `${type.name}-contactList`,
  type,
  on: ['onLoad', 'onFieldValueChange'],
  content: `${declareProposals}
    const account = row.getColumn('${accountName}');
    const before = row.getOriginalValues() ?? {};
    // Without an account, the record belongs to the company of its main contact.
    const previousAccount =
      before.${accountName} || before.${collection}?.items?.find((person) => person.${flag})?.${company};
    const accounts = new Set([...(row.getColumn('ChosenAccounts') ?? []), previousAccount, account].filter(Boolean));
    row.setColumn('ChosenAccounts', [...accounts]);
    const list = row.getColumn('${collection}');
    const isListed = (person) => list?.items?.some((other) => isSame(other.${key}, person.${key}));
    const removed = (row.getColumn('RemovedContacts') ?? []).filter((person) => !isListed(person));
    const people = [...(list?.items ?? []), ...removed];
    if (${JSON.stringify([contactName, accountName])}.includes(context.getAttribute()) && people.length > 0) {
      const findCompany = (person) => {
        const records = query('${contacts.name}');
        records.addDynamicParam({ field: '${contacts.resource.key}', operator: 'equals', value: person.${key} });
        return records.execute(0, 1)[0]?.getColumn('AccountName');
      };
      const isMain = (person) => isSame(person.${key}, row.getColumn('${contactKey}'));
      const hasLeft = (person) => {
        // Contacts that were added in this form have no company yet.
        const company = person.${company} ?? findCompany(person);
        return Boolean(account) && !isMain(person) && accounts.has(company) && company !== account;
      };
      for (const person of people) if (Boolean(person.${flag}) !== isMain(person)) person.${flag} = isMain(person);
      const items = people.filter((person) => !hasLeft(person));
      row.setColumn('RemovedContacts', people.filter(hasLeft));
      row.setColumn('${collection}', { ...list, items, count: items.length });
    }`,
});

/** The user is the sender of all emails to customers. */
const emailSender: StandardScript = {
  scriptId: 'emailSender',
  type: conversationMessages,
  on: ['onLoad', 'onFieldValueChange'],
  content: `row.setColumnVisible('SenderPartyName', row.getColumn('MessageTypeCd') === 'CRV_WQP_INBOUND');`,
};

const followContact = (reference: Reference, list?: ContactList): Dependent => ({
  type: contacts,
  account: ['AccountPartyId', 'AccountName'],
  reference,
  title: 'ContactName',
  ...(list && { list }),
});
const mainContact = ['PrimaryContactId', 'PrimaryContactPartyName'] as const;
const activityAccount = ['AccountId', 'AccountName'] as const;
const activityContact = ['PrimaryContactId', 'PrimaryContactName'] as const;
const activityContacts = ['ActivityContact', 'ContactId', 'PrimaryContactFlag', 'ContactAccountName'] as const;
const dealContacts = ['OpportunityContact', 'PERPartyId', 'PrimaryFlag', 'AccountName'] as const;
const dealAccount = ['TargetPartyId', 'TargetPartyName'] as const;
const leadAccount = ['CustomerId', 'CustomerPartyName'] as const;
const about = (type: ObjectType, account: Reference, reference: Reference) => ({
  type,
  account,
  reference,
  title: 'Name',
  mainContact,
});
const aboutOpportunity = (...also: readonly string[]): Dependent =>
  about(opportunities, dealAccount, ['OpportunityId', 'OpportunityName', ...also]);
const aboutLead = (...also: readonly string[]): Dependent => about(leads, leadAccount, ['LeadId', 'LeadName', ...also]);

export const contactScripts: readonly StandardScript[] = [
  followEachOther(opportunities, dealAccount, [followContact(mainContact, dealContacts)]),
  updateContactList(opportunities, dealAccount, mainContact, dealContacts),
  followEachOther(leads, leadAccount, [followContact(mainContact)]),
  leadContactDetails,
  copyLeadDetails,
  leadStatus,
  proposeCurrency(opportunities, dealAccount, 'Revenue'),
  proposeCurrency(leads, leadAccount, 'BudgetAmount'),
  ...[appointments, tasks, callReports].flatMap((type) => [
    followEachOther(type, activityAccount, [
      followContact(activityContact, activityContacts),
      aboutOpportunity(),
      aboutLead(),
    ]),
    // Must run after the script that can remove the contact.
    updateContactList(type, activityAccount, activityContact, activityContacts),
  ]),
  // The form of calls runs the scripts of both types: which one depends on the field.
  ...[interactions, wrapUps].flatMap((type) => [
    followEachOther(
      type,
      ['AccountPartyId', 'AccountPartyUniqueName'],
      [followContact(['ContactPartyId', 'ContactPartyUniqueName']), aboutOpportunity(), aboutLead()],
    ),
    proposeSubject(type),
  ]),
  emailSender,
  followEachOther(
    conversationMessages,
    ['AccountPartyId', 'AccountPartyUniqueName', 'AccountNumber'],
    [aboutOpportunity('OpportunityNumber'), aboutLead('LeadNumber')],
  ),
];
