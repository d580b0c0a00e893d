import {
  applicationDefinition,
  appSettings,
  copiedValues,
  createDemoData,
  createServiceRecords,
  type DemoOptions,
  demoAdministrator,
  demoUser,
  findConversionRate,
  findTownPosition,
  formatAddress,
  type SettingsOptions,
  searchEntities,
  serverReports,
} from 'definition';
import { consequences } from './consequences/index.ts';
import { findPhone, leadAddress } from './consequences/leads.ts';
import type { FindRecord, ResourceSeed } from './records.ts';
import { isJsonObject, type Json, type JsonObject, Refusal } from './route.ts';
import { sampleHost } from './sampleHost.ts';
import type { AppContent, Seed } from './state.ts';

/** Converts a document to plain JSON, as a client would receive it. */
const toJson = (document: object) => JSON.parse(JSON.stringify(document)) as JsonObject;

interface ResourceDescription {
  readonly attributes: readonly {
    readonly name: string;
    readonly label?: string;
    readonly updatable?: boolean;
    readonly defaultValue?: string | number | boolean;
  }[];
  readonly collection: {
    readonly finders: readonly { readonly name: string; readonly attributes: readonly { readonly name: string }[] }[];
  };
}

const findersOf = ({ collection }: ResourceDescription) =>
  Object.fromEntries(collection.finders.map(({ name, attributes }) => [name, attributes.map((each) => each.name)]));

const keyOf = (resource: ResourceDescription) => findersOf(resource).PrimaryKey?.[0] ?? '';

const allCopies = copiedValues();

const withFormattedAddress = (address: Json): Json =>
  isJsonObject(address) ? { ...address, ...formatAddress(address) } : address;

/** Codes of countries whose numbers keep their leading zero after the country's code. */
const codesBeforeZero: readonly string[] = ['39', '225', '242', '378'];

/** Joins the parts in which a lead stores the phone number that the user has typed. */
function joinPhone(lead: JsonObject): string {
  const getPart = (part: string) => String(lead[`PrimaryContactPhone${part}`] ?? '');
  if (!getPart('Number')) return '';
  const [country, extension] = [getPart('CountryCode'), getPart('Extension')];
  const number = [getPart('AreaCode'), getPart('Number')].filter(Boolean).join(' ');
  return [
    country && `+${country}`,
    country && !codesBeforeZero.includes(country) ? number.replace(/^0/, '') : number,
    extension && `ext. ${extension}`,
  ]
    .filter(Boolean)
    .join(' ');
}

/** Whether the user has never filled in a field. Fields that the user has emptied contain an empty text. */
const isUntouched = (value: Json | undefined) => (value ?? null) === null;

/**
 * Returns the address of a lead's account if the user hasn't entered another one, or removed it. Otherwise, the lead
 * would be missing from the leads in that town.
 */
function deriveLeadAddress(lead: JsonObject, find: FindRecord): JsonObject {
  const hasNoAddress = ['Address1', 'Address2', 'City', 'State', 'PostalCode', 'Country'].every((part) =>
    isUntouched(lead[`PrimaryContact${part}`]),
  );
  const account = hasNoAddress ? find('accounts', 'PartyId', lead.CustomerId ?? null) : undefined;
  if (!account?.City) return {};
  return Object.fromEntries(Object.entries(leadAddress).map(([name, source]) => [name, account[source] ?? null]));
}

/**
 * Returns the phone number and the email address of a lead's main contact, unless the user has typed others or removed
 * them.
 */
function deriveContactDetails(lead: JsonObject, find: FindRecord): JsonObject {
  const contact = find('contacts', 'PartyId', lead.PrimaryContactId ?? null);
  const contactPhone = contact && findPhone(contact);
  // Forms show the parts, and pages the complete number. A number such as "+49 5141 7" already contains its country.
  const hasCountry = /^\s*(\+|00)/.test(String(lead.PrimaryContactPhoneNumber ?? ''));
  const phone = {
    ...(hasCountry && { PrimaryContactPhoneCountryCode: null }),
    ...(contactPhone &&
      isUntouched(lead.PrimaryContactPhoneNumber) && {
        PrimaryContactPhoneCountryCode: null,
        PrimaryContactPhoneAreaCode: null,
        PrimaryContactPhoneNumber: contactPhone,
      }),
  };
  return {
    ...deriveLeadAddress(lead, find),
    ...phone,
    PrimaryContactFormattedPhoneNumber: joinPhone({ ...lead, ...phone }) || null,
    PrimaryContactEmailAddress: lead.PrimaryContactEmailAddress ?? contact?.EmailAddress ?? null,
  };
}

/** Attributes that contain the owner of a record, by resource. */
const ownerAttributes: Readonly<Record<string, { readonly key: string; readonly name: string }>> = {
  accounts: { key: 'OwnerPartyId', name: 'OwnerName' },
  contacts: { key: 'OwnerPartyId', name: 'OwnerName' },
  opportunities: { key: 'OwnerPartyId', name: 'OwnerName' },
  leads: { key: 'OwnerId', name: 'OwnerPartyName' },
  activities: { key: 'OwnerId', name: 'OwnerName' },
};

/** Completes the owner. New records only have the name of the user who created them. */
function deriveOwner(resource: string, record: JsonObject, find: FindRecord): JsonObject {
  const { key, name } = ownerAttributes[resource] ?? {};
  if (!key || !name) return {};
  const owner = record[key]
    ? find('resources', 'PartyId', record[key])
    : record[key] === undefined && record[name] && find('resources', 'PartyName', record[name]);
  return owner ? { [key]: owner.PartyId ?? null, [name]: owner.PartyName ?? null } : {};
}

/** Returns the position of records with an address of their own. All others have the position of their customer. */
function derivePosition(resource: string, record: JsonObject, find: FindRecord): JsonObject {
  if (resource === 'leads') {
    const { PrimaryContactCity: town, CustomerId = null } = record;
    const customer = find('accounts', 'PartyId', CustomerId);
    return customer && (!town || town === customer.City) ? {} : { GeoLocation: findTownPosition(String(town)) ?? null };
  }
  const hasAddress = resource === 'contacts' && Array.isArray(record.Address) && record.Address.length > 0;
  return hasAddress ? { GeoLocation: record.GeoLocation ?? null } : {};
}

/** Attributes for short numbers that users can read to each other, by resource. */
const numberAttributes: Readonly<Record<string, string>> = {
  accounts: 'PartyNumber',
  contacts: 'PartyNumber',
  opportunities: 'OptyNumber',
  leads: 'LeadNumber',
  activities: 'ActivityNumber',
  assets: 'AssetNumber',
};

/** Returns the last digits of the record's key if it has no number yet. */
function deriveNumber(resource: string, keyName: string, record: JsonObject): JsonObject {
  const name = numberAttributes[resource];
  return !name || record[name] ? {} : { [name]: String(Number(record[keyName]) % 100_000_000) };
}

type Derive = NonNullable<ResourceSeed['derive']>;

/**
 * Refuses references to records that another user has deleted, such as a deal's customer. Otherwise, the customer would
 * be missing without a word.
 */
function refuseDeletedReferences(
  name: string,
  { attributes }: ResourceDescription,
): NonNullable<ResourceSeed['check']> {
  const references = allCopies.filter(({ resource }) => resource === name);
  return (changes, find, childName) => {
    for (const { key, target } of references.filter(({ child }) => child === childName)) {
      const value = changes[key];
      if (!value || find(target.resource, target.key, value)) continue;
      const label = attributes.find((each) => each.name === key)?.label ?? target.resource.replace(/s$/, '');
      throw new Refusal(400, `Another user has deleted the ${label.toLowerCase()}. Choose another one.`);
    }
  };
}

/** Derives the full names of people, and the values that a record copies from those to which it refers. */
function deriveValues(resource: string, typedNames: ReadonlySet<string>): Derive {
  const copiesInResource = allCopies.filter((each) => each.resource === resource);
  return (record, find) => {
    const getCopies = (values: JsonObject, child?: string) =>
      Object.fromEntries(
        copiesInResource.flatMap(({ key, name, target, ...location }) => {
          const value = location.child === child && values[key];
          // Without a reference, there is nothing to copy. Keeps names that users can type, since their record may not
          // exist yet.
          if (value === null) return typedNames.has(name) ? [] : [[name, null]];
          const relatedRecord = value ? find(target.resource, target.key, value) : undefined;
          return relatedRecord ? [[name, relatedRecord[target.name] ?? null]] : [];
        }),
      );
    const childNames = new Set(copiesInResource.flatMap(({ child }) => child ?? []));
    const childrenWithCopies = [...childNames].flatMap((child) => {
      const current = record[child];
      if (!Array.isArray(current)) return [];
      return [[child, current.map((item) => (isJsonObject(item) ? { ...item, ...getCopies(item, child) } : item))]];
    });
    const { PersonFirstName: first, PersonLastName: last } = record;
    const ContactName = [first, last].filter(Boolean).join(' ');
    return {
      ...(resource === 'contacts' && {
        ContactName,
        FormattedPhoneNumber: record.WorkPhoneNumber ?? null,
        FormattedMobileNumber: record.MobileNumber ?? null,
      }),
      ...(resource === 'leads' && { ...deriveContactDetails(record, find), ...withoutOldStatus(record) }),
      ...(resource === 'opportunities' && { CrmConversionRate: findConversionRate(record.CurrencyCode) ?? null }),
      ...(Array.isArray(record.Address) && { Address: record.Address.map(withFormattedAddress) }),
      ...deriveOwner(resource, record, find),
      ...getCopies(record),
      ...derivePosition(resource, record, find),
      ...Object.fromEntries(childrenWithCopies),
    };
  };
}

/**
 * Removes the date on which a lead was qualified, and the reasons for which it was retired or rejected, once they no
 * longer apply. Refuses to reopen a converted lead, which could be converted again.
 */
function withoutOldStatus({ StatusCode, OpportunityId }: JsonObject): JsonObject {
  if (OpportunityId && StatusCode !== 'CONVERTED') throw new Refusal(400, 'This lead is already an opportunity.');
  return {
    ...(StatusCode === 'UNQUALIFIED' && { QualifiedDate: null }),
    ...(StatusCode !== 'RETIRED' && { RetireReasonCode: null }),
    ...(StatusCode !== 'REJECTED' && { RejectReasonCode: null }),
    ...(StatusCode !== 'RETIRED' && StatusCode !== 'REJECTED' && { ReasonComment: null }),
  };
}

/**
 * Returns the revenue of a deal's products, and the stage and probability of a closed deal. With products, their total
 * replaces the deal's revenue, which becomes empty with the last of them.
 */
function calculateDeal({
  StatusCode = 'OPEN',
  ChildRevenue,
  ProductTotal: totalBefore = null,
}: JsonObject): JsonObject {
  const withRevenue = (product: Json): Json => {
    if (!isJsonObject(product)) return product;
    const { Quantity, UnitPrice } = product;
    if (Quantity === null || UnitPrice === null) return { ...product, RevnAmount: null };
    if (typeof Quantity !== 'number' || typeof UnitPrice !== 'number') return product;
    return { ...product, RevnAmount: Math.round(Quantity * UnitPrice * 100) / 100 };
  };
  const products = Array.isArray(ChildRevenue) ? ChildRevenue.map(withRevenue) : [];
  const total = products.reduce((sum: number, product) => sum + (Number(Object(product).RevnAmount) || 0), 0);
  const hasProducts = products.length > 0;
  const ProductTotal = hasProducts ? Math.round(total * 100) / 100 : null;
  return {
    ...(hasProducts && { ChildRevenue: products }),
    ...((hasProducts || totalBefore !== null) && { Revenue: ProductTotal }),
    ProductTotal,
    ...(StatusCode && StatusCode !== 'OPEN' && { SalesStage: StatusCode, WinProb: StatusCode === 'WON' ? 100 : 0 }),
  };
}

/** Adds the URL of the attached document to an order. */
function withProposal(order: JsonObject): JsonObject {
  const [document] = Array.isArray(order.Attachment) ? order.Attachment : [];
  if (!isJsonObject(document)) return order;
  const path = `salesOrders/${order.OrderHeaderId}/child/Attachment/${document.AttachedDocumentId}`;
  const url = `https://${sampleHost}/crmRestApi/resources/latest/${path}/enclosure/FileContents`;
  return { ...order, ProposalUrl: url };
}

/** The application definition and settings of the demo company. */
export const sampleContent = (options?: SettingsOptions): AppContent => ({
  definition: toJson(applicationDefinition()),
  settings: toJson(appSettings({ ...options, assistantHost: sampleHost })),
});

/** Its default is only a proposal in forms, since a lead without an address has no country. */
const proposedCountry = 'PrimaryContactCountry';

const ownerNameAttribute = 'OwnerResourcePartyUniqueName';

/** Attributes that contain the user who created a record. Feeds show who talked or wrote to a customer. */
const authorAttributes: Readonly<Record<string, string>> = {
  ...Object.fromEntries(Object.entries(ownerAttributes).map(([resource, { name }]) => [resource, name])),
  interactions: ownerNameAttribute,
  conversationMessages: 'SenderPartyName',
};

/**
 * Creates the demo data: a company with any number of accounts, the app's own definition, a salesperson and an
 * administrator.
 */
export function createSeed(options?: DemoOptions & SettingsOptions): Seed {
  const definition = applicationDefinition();
  const data = createDemoData(options);
  const resources = Object.entries(definition.typeLib.resources).map(([name, resource]): [string, ResourceSeed] => {
    const defaults = resource.attributes.flatMap(({ name: attribute, defaultValue }) =>
      defaultValue === undefined || attribute === proposedCountry ? [] : [[attribute, defaultValue]],
    );
    const typedNames = resource.attributes.filter(({ updatable }) => updatable !== false).map((each) => each.name);
    const children = Object.entries(resource.children).map(([child, childResource]) => [child, keyOf(childResource)]);
    const isConversation = name === 'interactions';
    const demoRecords = data[name] ?? [];
    const derive = deriveValues(name, new Set(typedNames));
    const records = isConversation
      ? demoRecords.map((each) => ({ ...each, [ownerNameAttribute]: demoUser.settings.PartyName }))
      : demoRecords;
    return [
      name,
      {
        key: keyOf(resource),
        records: name === 'salesOrders' ? records.map(withProposal) : records,
        children: Object.fromEntries(children),
        finders: findersOf(resource),
        defaults: Object.fromEntries(defaults),
        check: refuseDeletedReferences(name, resource),
        derive: (record, find) => {
          const derived = { ...deriveNumber(name, keyOf(resource), record), ...derive(record, find) };
          return name === 'opportunities' ? { ...derived, ...calculateDeal({ ...record, ...derived }) } : derived;
        },
        ...(authorAttributes[name] && { author: authorAttributes[name] }),
        authors: { Note: 'PartyName', Attachment: 'CreatedByUserName', Attachments: 'CreatedByUserName' },
        ...(consequences[name] && { updateOthers: consequences[name] }),
      },
    ];
  });
  return {
    users: [demoUser, demoAdministrator].map((user) => ({ ...user, password: 'perch-on-wire' })),
    resources: { ...Object.fromEntries(resources), ...createServiceRecords(data, options?.today) },
    searchEntities: searchEntities(),
    reports: serverReports(),
    app: sampleContent(options),
  };
}

/** Two hundred accounts with their related records. Sign in as the first user. */
export const sampleSeed: Seed = createSeed();
