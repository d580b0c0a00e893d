import { findConversionRate } from 'definition';
import { findByName } from '../findByName.ts';
import type { Records } from '../records.ts';
import { isJsonObject, type Json, type JsonObject, Refusal } from '../route.ts';
import type { State, User } from '../state.ts';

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

export function convertLead(leads: Records, { parameters }: JsonObject, { resources }: State, user: User): JsonObject {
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
