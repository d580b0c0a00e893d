import type { model } from 'vkcore';
import { say } from '../i18n/logCall.ts';
import type { ContactParams } from '../shell/navigationParameters.ts';
import { Constants } from '../vocabulary/index.ts';

type Values = Readonly<Record<string, unknown>>;

/**
 * Names of the attributes that describe the contact in a record or child item. If there are several, the first one with
 * a value is used.
 */
interface ContactFields {
  readonly id: string;
  readonly name: readonly string[];
  readonly email?: readonly string[];
  /** Attribute for the subject of records without a contact. */
  readonly topic?: string;
}

const childFieldsForInteractions: Readonly<Record<string, ContactFields>> = {
  ActivityContact: { id: 'ContactId', name: ['ContactName'], email: ['ContactEmail'] },
  contacts: {
    id: 'PartyId',
    name: ['ContactPartyName', 'ContactName'],
    email: ['ContactEmailAddress', 'EmailAddress'],
  },
  WqjLeadTcMembers1: { id: 'PartyId', name: ['PartyName'], email: ['EmailAddress'] },
  assetContacts: { id: 'ContactPartyId', name: ['PartyName'], email: ['EmailAddress'] },
};

const childFieldsForCalls: Readonly<Record<string, ContactFields>> = {
  ...childFieldsForInteractions,
  OpportunityContact: { id: 'PERPartyId', name: ['PartyName'], email: ['EmailAddress'] },
};

const primaryContact: ContactFields = {
  id: 'PrimaryContactId',
  name: ['PrimaryContactName'],
  email: ['PrimaryContactEmailAddress'],
  topic: 'AccountName',
};

const recordFields: Readonly<Record<string, ContactFields>> = {
  contacts: { id: 'PartyId', name: ['ContactName'], email: ['EmailAddress'] },
  callsToLog: primaryContact,
  callReports: primaryContact,
  appointments: primaryContact,
  leads: { id: 'PrimaryContactId', name: ['PrimaryContactPartyName'], topic: 'Name' },
};

const firstValueOf = (values: Values, names: readonly string[]) =>
  names.map((name) => values[name]).find(Boolean) ?? '';

function readContact(values: Values, { id, name, email }: ContactFields): ContactParams {
  return {
    contactId: values[id],
    contactName: firstValueOf(values, name),
    ...(email && { contactEmail: firstValueOf(values, email) }),
  };
}

const subjectKeys = {
  person: { email: 'emailed', text: 'texted', call: 'called' },
  organization: { email: 'emailWith', text: 'textWith', call: 'callWith' },
} as const;

/** Returns no subject without a name: "Called " would be saved unnoticed, but users fill in an empty field. */
function buildSubject(
  kind: keyof typeof subjectKeys,
  name: unknown,
  actionType: string | undefined,
): Pick<ContactParams, 'subject'> {
  if (!name) return {};
  const { email, text, call } = subjectKeys[kind];
  const key = actionType === Constants.ACTION_EMAIL ? email : actionType === Constants.ACTION_TEXT ? text : call;
  return { subject: say(`logCall.${key}`, String(name)) };
}

function readContactAndSubject(fields: ContactFields | undefined, item: Values, actionType?: string): ContactParams {
  const contact = fields ? readContact(item, fields) : {};
  const name = contact.contactName || (fields?.topic && item[fields.topic]);
  return { ...contact, ...buildSubject('person', name, actionType) };
}

function withoutEmail({ contactEmail, ...contact }: ContactParams): ContactParams {
  return contact;
}

/** Returns the contact for the form that logs a call, from an item of a child collection. */
export function getLogCallParamsOfChild(item: Values, childName: string, actionType?: string): ContactParams {
  return readContactAndSubject(childFieldsForCalls[childName], item, actionType);
}

/** Returns the contact for the form that logs an interaction, from an item of a child collection. */
export function getInteractionParamsOfChild(item: Values, childName: string, actionType?: string): ContactParams {
  return withoutEmail(readContactAndSubject(childFieldsForInteractions[childName], item, actionType));
}

/** Returns the contact for the form that logs a call, from a record. */
export function getLogCallParams(row: model.Row | undefined, actionType?: string): ContactParams {
  if (!row) return {};
  const values = row.currentValues;
  const resource = row._getResourceName();
  if (resource === 'accounts') {
    const isPerson = Boolean(values.ContactName);
    return {
      contactId: isPerson ? values.PartyId : values.PrimaryContactPartyId,
      contactName: isPerson ? values.ContactName : values.PrimaryContactName,
      ...buildSubject('organization', values.OrganizationName, actionType),
    };
  }
  if (resource === 'partners') {
    const contactName = row.getChildRow('contacts', 0)?.ContactName ?? '';
    return { contactId: values.PartyId, contactName, ...buildSubject('person', contactName, actionType) };
  }
  const fields = recordFields[resource];
  return fields ? readContactAndSubject(fields, values, actionType) : {};
}

/** Returns the contact for the form that logs an interaction, from a record. */
export function getInteractionParams(row: model.Row | undefined, actionType?: string): ContactParams {
  return withoutEmail(getLogCallParams(row, actionType));
}
