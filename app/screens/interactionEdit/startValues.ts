import { util } from 'vkcore';
import { say } from '../../i18n/logCall.ts';
import { toMoment } from '../../shell/formatting/moments.ts';
import type { ContactParams } from '../../shell/navigationParameters.ts';
import { isEmpty, type Values } from '../../templates/record.ts';
import { readWholeDays } from '../../templates/values/activityDates.ts';

const activityFields = {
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

const ownAccount = { AccountPartyId: 'AccountPartyId', AccountPartyUniqueName: 'AccountPartyUniqueName' };

/** Fields that an interaction copies from the record that it is logged for, by the type of that record. */
const inheritedFields: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  accounts: { AccountPartyId: 'PartyId', AccountPartyUniqueName: 'OrganizationName' },
  contacts: { AccountPartyId: 'AccountPartyId', AccountPartyUniqueName: 'AccountName' },
  opportunities: {
    AccountPartyId: 'TargetPartyId',
    AccountPartyUniqueName: 'TargetPartyName',
    OpportunityId: 'OptyId',
    OpportunityName: 'Name',
    ContactPartyId: 'PrimaryContactId',
    ContactPartyUniqueName: 'PrimaryContactPartyName',
  },
  leads: {
    AccountPartyId: 'CustomerId',
    AccountPartyUniqueName: 'CustomerPartyName',
    LeadId: 'LeadId',
    LeadName: 'Name',
    ContactPartyId: 'PrimaryContactId',
    ContactPartyUniqueName: 'PrimaryContactPartyName',
  },
  activities: activityFields,
  appointments: activityFields,
  tasks: activityFields,
  callReports: activityFields,
  callsToLog: activityFields,
  interactions: ownAccount,
  conversationMessages: ownAccount,
};

/** Sets the start of an all-day appointment to midnight in the user's time zone. Other records stay unchanged. */
function withLocalStart(record: Values): Values {
  const { AllDayFlag, ActivityStartDate } = readWholeDays('appointments', record);
  return AllDayFlag && typeof ActivityStartDate === 'string'
    ? { ...record, ActivityStartDate: toMoment(ActivityStartDate).toISOString() }
    : record;
}

const nameFields = {
  AccountPartyId: 'AccountPartyUniqueName',
  ContactPartyId: 'ContactPartyUniqueName',
  OpportunityId: 'OpportunityName',
  LeadId: 'LeadName',
};

/** Types of records whose account and main contact the form only proposes. They follow when the user corrects the record. */
const proposingTypes: readonly unknown[] = ['contacts', 'opportunities', 'leads'];

/**
 * Returns the values that a new record copies from the record that it is logged for. Excludes names without a key: the
 * record contains them as free text, and they wouldn't be saved. "Proposed" and the name of a key marks values that the
 * form's scripts may replace.
 */
export function findInheritedValues(resource: string | undefined, record: Values): Values {
  const values = withLocalStart(record);
  const inherited = Object.fromEntries(
    Object.entries(inheritedFields[resource ?? ''] ?? {}).flatMap(([name, source]) =>
      isEmpty(values[source]) ? [] : [[name, values[source]]],
    ),
  );
  for (const [key, name] of Object.entries(nameFields)) if (isEmpty(inherited[key])) delete inherited[name];
  for (const key of ['AccountPartyId', 'ContactPartyId']) {
    if (proposingTypes.includes(resource) && !isEmpty(inherited[key])) inherited[`Proposed${key}`] = inherited[key];
  }
  return inherited;
}

/**
 * Returns whether a record refers to others without containing their names, as records in lists may. A form would show
 * empty fields for them, but save their keys.
 */
export function lacksNames(resource: string | undefined, record: Values): boolean {
  const values = findInheritedValues(resource, record);
  return Object.entries(nameFields).some(([key, name]) => !isEmpty(values[key]) && isEmpty(values[name]));
}

/** Returns the fields that connect a new record with the account of another record. */
export function inheritAccount(type: string, resource: string | undefined, record: Values): Values {
  const { AccountPartyId: idName, AccountPartyUniqueName: name } = (type !== 'accounts' && inheritedFields[type]) || {};
  const { AccountPartyId, AccountPartyUniqueName } = findInheritedValues(resource, record);
  return idName && name && !isEmpty(AccountPartyId) ? { [idName]: AccountPartyId, [name]: AccountPartyUniqueName } : {};
}

/** Returns the proposed subject, and a template with which scripts update it when the user corrects the names in it. */
function proposeSubject(subject: string, values: Values): Values {
  const source = ['ContactPartyUniqueName', 'AccountPartyUniqueName', 'LeadName'].find(
    (field) => !isEmpty(values[field]) && subject.includes(String(values[field])),
  );
  return source
    ? { ProposedSubject: subject, SubjectTemplate: subject.replace(String(values[source]), () => `{${source}}`) }
    : {};
}

/**
 * Returns the initial values of an interaction. Values from its record take precedence, except for the contact: the user
 * may have chosen one that isn't the record's main contact.
 */
export function findStartValues(
  resource: string | undefined,
  record: Values,
  { contactId, contactName, subject, channel, startTime }: ContactParams = {},
  now = new Date(),
): Values {
  const inherited = findInheritedValues(resource, record);
  const hasOtherContact = !isEmpty(contactId) && !util.isSameKey(contactId, inherited.ContactPartyId);
  const contact = hasOtherContact
    ? { ContactPartyId: contactId, ContactPartyUniqueName: isEmpty(contactName) ? undefined : contactName }
    : {};
  const person = inherited.ContactPartyUniqueName;
  const defaultSubject = isEmpty(person) ? undefined : say('logCall.called', String(person));
  const Subject = isEmpty(subject) ? defaultSubject : subject;
  // The user may log the contact before the appointment was due to start.
  const start = String(inherited.StartTime ?? startTime ?? '');
  const hasBegun = Date.parse(start) <= now.getTime();
  return {
    ...(Subject && {
      Subject,
      ...(isEmpty(inherited.Subject) && proposeSubject(Subject, { ...inherited, ...contact })),
    }),
    ...(channel && { ChannelTypeCd: channel }),
    ...inherited,
    ...contact,
    StartTime: hasBegun ? start : now.toISOString(),
  };
}
