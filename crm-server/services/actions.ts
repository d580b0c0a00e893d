import { findConversionRate } from 'definition';
import { findByName, toPlainName } from '../findByName.ts';
import { pick } from '../query/fields.ts';
import type { Records } from '../records.ts';
import { type CrmRequest, isJsonObject, type Json, type JsonObject, Refusal, type Route } from '../route.ts';
import type { State, User } from '../state.ts';
import { resourceOf } from './businessObjects.ts';
import { userOf } from './signedInUser.ts';

const maxDuplicates = 10;
/** Attributes that identify a person or a company. */
const identifyingAttributes = /^(OrganizationName|.*EmailAddress|.*(Phone|Mobile)Number)$/;
/** Digits of a phone number without its prefixes. Shorter ones, such as an extension, must be equal. */
const shortestPhoneNumber = 7;
/** Parts of a name, which identify a person only together: too many people share one of them. */
const firstOrLastName = /^(Person)?(First|Last)Name$/;

/**
 * Whether two values are spelled the same. One of two phone numbers may lack the country's prefix, as in 087 123 4567 and
 * +353 87 123 4567.
 */
function isSameName(name: string, value: Json | undefined, other: Json | undefined): boolean {
  const [one = '', another = ''] = [value, other].map((each) => toPlainName(name, each));
  if (!/Number$/.test(name)) return one === another;
  const [longer = '', shorter = ''] = [one, another]
    .map((each) => each.replace(/\D/g, '').replace(/^0+/, ''))
    .sort((a, b) => b.length - a.length);
  return shorter.length >= shortestPhoneNumber ? longer.endsWith(shorter) : longer === shorter;
}

/** Returns records that share identifying attributes with the given one, the most similar first. */
function findDuplicates(records: Records, body: JsonObject): JsonObject {
  const [newRecord = {}] = Object.values(body).filter(isJsonObject);
  const names = Object.keys(newRecord).filter((name) => toPlainName(name, newRecord[name]) !== '');
  const identifyingGroups = [
    ...names.filter((name) => identifyingAttributes.test(name)).map((name) => [name]),
    names.filter((name) => firstOrLastName.test(name)),
  ].filter((group) => group.length > 0);
  const matches = records.all.flatMap((record) => {
    const matchingGroups = identifyingGroups.filter((group) =>
      group.every((name) => isSameName(name, record[name], newRecord[name])),
    );
    if (matchingGroups.length === 0) return [];
    return {
      ...pick(record, undefined),
      MatchScore: Math.round((100 * matchingGroups.length) / identifyingGroups.length),
    };
  });
  return { result: matches.sort((one, other) => other.MatchScore - one.MatchScore).slice(0, maxDuplicates) };
}

/**
 * Simulates the actions that a company has defined itself. Writes their parameters and the given changes into the
 * record that the parameters refer to.
 */
function runCustomAction(records: Records, { parameters }: JsonObject, changes: JsonObject = {}): JsonObject {
  const parameterObjects = Array.isArray(parameters) ? parameters.filter(isJsonObject) : [];
  const values = Object.fromEntries(parameterObjects.flatMap((parameter) => Object.entries(parameter)));
  const keyName = Object.keys(values).find((name) => name.toLowerCase() === records.keyName.toLowerCase()) ?? '';
  const { [keyName]: key, ...others } = values;
  const record = records.get(String(key));
  if (!record) throw new Refusal(404, `There is no record ${key}`);
  records.update(record, { ...others, ...changes });
  return { result: 'done' };
}

/** Rejects a lead and removes its owner, since somebody else has to take care of it. */
const rejectLead = (leads: Records, body: JsonObject): JsonObject =>
  runCustomAction(leads, body, { StatusCode: 'REJECTED', OwnerId: null, OwnerPartyName: null });

/** Attributes of an opportunity, and the attributes of a lead from which they are copied. */
const leadAttributesOfOpportunity = {
  Name: 'Name',
  TargetPartyId: 'CustomerId',
  TargetPartyName: 'CustomerPartyName',
  PrimaryContactId: 'PrimaryContactId',
  PrimaryContactPartyName: 'PrimaryContactPartyName',
  Revenue: 'BudgetAmount',
  Comments: 'Description',
  CurrencyCode: 'CurrencyCode',
  OwnerPartyId: 'OwnerId',
  OwnerName: 'OwnerPartyName',
};

/** Attributes of an opportunity's product, and the attributes of a lead's product from which they are copied. */
const leadAttributesOfProduct = {
  InventoryItemId: 'InventoryItemId',
  Description: 'ProductItemDescription',
  ProdGroupId: 'ProductGroupId',
  ProdGroupName: 'ProductGroupName',
  Quantity: 'Quantity',
};

/** Adds the catalog's price to a product, in the currency of its opportunity. */
function withPrice(product: JsonObject, currency: Json | undefined, resources: State['resources']): JsonObject {
  const { InventoryItemId } = product;
  const item = resources.get('catalogProductItems')?.all.find((each) => each.InventoryItemId === InventoryItemId);
  const price = Number(item?.ListPrice) / (findConversionRate(currency) ?? Number.NaN);
  return InventoryItemId && price ? { ...product, UnitPrice: Math.round(price * 100) / 100 } : product;
}

const copyAttributes = (record: JsonObject, attributes: Readonly<Record<string, string>>): JsonObject =>
  Object.fromEntries(Object.entries(attributes).map(([name, source]) => [name, record[source] ?? null]));

/** Win probability of the first sales stage, in percent. */
const firstProbability = 20;

/** Days until a converted lead is expected to close. */
const daysToClose = 28;

/** Attributes of a contact's address, and the attributes of a lead from which they are copied. */
const leadAttributesOfAddress = {
  Country: 'PrimaryContactCountry',
  Address1: 'PrimaryContactAddress1',
  Address2: 'PrimaryContactAddress2',
  City: 'PrimaryContactCity',
  State: 'PrimaryContactState',
  PostalCode: 'PrimaryContactPostalCode',
};

/** Returns the address in a lead as the main address of a new record. */
function copyAddress(lead: JsonObject): JsonObject {
  const address = copyAttributes(lead, leadAttributesOfAddress);
  return address.Address1 || address.City
    ? { Address: [{ ...address, AddressType: 'OFFICE', PrimaryFlag: true }] }
    : {};
}

/** Beginnings of Irish and British mobile numbers, where the sample company's customers are. */
const mobilePrefix = /^(?:(?:\+|00)353|0)8[3-9]|^(?:(?:\+|00)44|0)7[1-9]/;

/** Returns what a lead contains about its main contact, apart from the name. Leads have only one phone number. */
function copyContactDetails(lead: JsonObject): JsonObject {
  const number = lead.PrimaryContactFormattedPhoneNumber ?? null;
  const isMobile = mobilePrefix.test(String(number).replace(/\(0\)|[^\d+]/g, ''));
  return {
    [isMobile ? 'MobileNumber' : 'WorkPhoneNumber']: number,
    EmailAddress: lead.PrimaryContactEmailAddress ?? null,
    ...copyAddress(lead),
  };
}

/** First and last names of a person. Particles such as "van der" and "Ní" belong to the last name. */
const personName =
  /^(.*?)((?:(?<=\s)(?:[ÓO]|Ua|U[ií]|N[ií]|Nic|Ma[cg]|Mhic|Mhac|Giolla|an|de[lnr]?|di|da|dos?|du|la|le|van|von|ter|ten|zu[mr]?|af|al|el|bin)\s+)*\S+)$/iu;

/**
 * Finds the records for the names that users have typed into a lead, or creates them. Returns the keys of the lead's
 * account and contact.
 */
function findOrCreateParties(lead: JsonObject, resources: State['resources']): JsonObject {
  const { OwnerId: OwnerPartyId = null } = lead;
  const [accounts, contacts] = ['accounts', 'contacts'].map((name) => resources.get(name));
  const company = String(lead.CustomerPartyName ?? '').trim();
  const person = String(lead.PrimaryContactPartyName ?? '')
    .replace(/^([^,]+),([^,]+)$/, '$2 $1')
    .replace(/^\s*(?:mrs?|ms|miss|herr|frau|monsieur|madame)\.?\s+/i, '')
    .trim();
  const knownAccount = lead.CustomerId ?? findByName(accounts?.all, 'OrganizationName', company)?.PartyId;
  const account =
    !knownAccount && company
      ? accounts?.create({
          OrganizationName: company,
          OwnerPartyId,
          ...(lead.CurrencyCode && { CurrencyCode: lead.CurrencyCode }),
          ...copyAddress(lead),
        })
      : undefined;
  const CustomerId = knownAccount ?? account?.PartyId ?? null;
  const staff = contacts?.all.filter(({ AccountPartyId }) => CustomerId && AccountPartyId === CustomerId);
  const knownContact = lead.PrimaryContactId ?? findByName(staff, 'ContactName', person)?.PartyId;
  const [, firstNames = '', PersonLastName = ''] = personName.exec(person) ?? [];
  const contact =
    !knownContact && PersonLastName
      ? contacts?.create({
          PersonFirstName: firstNames.trim(),
          PersonLastName,
          AccountPartyId: CustomerId,
          OwnerPartyId,
          ...copyContactDetails(lead),
        })
      : undefined;
  if (account && contact) accounts?.update(account, { PrimaryContactPartyId: contact.PartyId ?? null });
  return { CustomerId, PrimaryContactId: knownContact ?? contact?.PartyId ?? null };
}

/**
 * Adds a lead's account, contact and deal to its calls, emails, tasks and appointments, except those for another
 * account.
 */
function linkActivities(
  { LeadId }: JsonObject,
  { CustomerId, PrimaryContactId, OptyId }: JsonObject,
  resources: State['resources'],
): void {
  for (const name of ['interactions', 'conversationMessages']) {
    const records = resources.get(name);
    for (const each of records?.all.filter((record) => record.LeadId === LeadId) ?? []) {
      records?.update(each, {
        AccountPartyId: each.AccountPartyId ?? CustomerId ?? null,
        ...(name === 'interactions' && { ContactPartyId: each.ContactPartyId ?? PrimaryContactId ?? null }),
        OpportunityId: each.OpportunityId ?? OptyId ?? null,
      });
    }
  }
  const activities = resources.get('activities');
  for (const activity of activities?.all.filter((each) => each.LeadId === LeadId) ?? []) {
    if (activity.AccountId && activity.AccountId !== CustomerId) continue;
    activities?.update(activity, {
      AccountId: CustomerId ?? null,
      PrimaryContactId: activity.PrimaryContactId ?? PrimaryContactId ?? null,
      OpportunityId: activity.OpportunityId ?? OptyId ?? null,
    });
  }
}

function convertLead(leads: Records, { parameters }: JsonObject, { resources }: State, user: User): JsonObject {
  const [{ leadId } = {}] = Array.isArray(parameters) ? parameters.filter(isJsonObject) : [];
  const found = leads.get(String(leadId));
  if (!found) throw new Refusal(404, `There is no lead ${leadId}`);
  // Rejected leads lose their owner. Without one, the opportunity would count for every salesperson.
  const { PartyId, PartyName = null } = user.settings ?? {};
  const owner = found.OwnerId ? {} : { OwnerId: Number(PartyId), OwnerPartyName: PartyName };
  const lead: JsonObject = { ...found, ...owner };
  if (lead.StatusCode === 'CONVERTED') throw new Refusal(400, 'This lead is already an opportunity.');
  const parties = findOrCreateParties(lead, resources);
  const deal = resources.get('opportunities')?.create({
    ...copyAttributes({ ...lead, ...parties }, leadAttributesOfOpportunity),
    WinProb: firstProbability,
    EffectiveDate: new Date(Date.now() + daysToClose * 86_400_000).toISOString().slice(0, 10),
    OpportunityLead: [{ LeadNumber: lead.LeadNumber ?? null, LeadName: lead.Name ?? null }],
    Note: leads.getItems(lead, 'Note'),
    Attachment: leads.getItems(lead, 'Attachment'),
    ChildRevenue: leads
      .getItems(lead, 'WqjProdAssoc1')
      .map((product) => withPrice(copyAttributes(product, leadAttributesOfProduct), lead.CurrencyCode, resources)),
  });
  const OptyId = deal?.OptyId ?? null;
  linkActivities(lead, { ...parties, OptyId }, resources);
  leads.update(found, { ...owner, ...parties, OpportunityId: OptyId, StatusCode: 'CONVERTED' });
  return { result: 'done' };
}

function run(request: CrmRequest, state: State): JsonObject {
  const { records } = resourceOf(request, state);
  const { body } = request;
  if (!isJsonObject(body)) throw new Refusal(400, 'The body must be a JSON object with the data for the action');
  switch (request.param('action').toLowerCase()) {
    case 'findduplicates':
      return findDuplicates(records, body);
    case 'convertleadtoopty':
      return convertLead(records, body, state, userOf(request));
    case 'rejectlead':
      return rejectLead(records, body);
    case 'analyzetext':
      // The result of the analysis isn't needed here.
      return { result: 'done' };
    default:
      return runCustomAction(records, body);
  }
}

/** Operations on records besides reading and writing them. */
export const actions: readonly Route[] = [
  {
    method: 'POST',
    path: '/crmRestApi/resources/latest/:type/action/:action',
    answer: (request, state) => ({ status: 200, body: run(request, state) }),
  },
];
