import {
  applicationDefinition,
  appSettings,
  createDemoData,
  createServiceRecords,
  type DemoOptions,
  demoAdministrator,
  demoUser,
  formatAddress,
  relatedNames,
  searchEntities,
  serverReports,
} from 'definition';
import { consequences } from './consequences.ts';
import type { ResourceSeed } from './records.ts';
import { isJsonObject, type Json, type JsonObject } from './route.ts';
import { sampleHost } from './sampleHost.ts';
import type { AppContent, Seed } from './state.ts';

/** Converts a document to plain JSON, as a client would receive it. */
const toJson = (document: object) => JSON.parse(JSON.stringify(document)) as JsonObject;

interface ResourceDescription {
  readonly attributes: readonly { readonly name: string; readonly defaultValue?: string | number | boolean }[];
  readonly collection: {
    readonly finders: readonly { readonly name: string; readonly attributes: readonly { readonly name: string }[] }[];
  };
}

const findersOf = ({ collection }: ResourceDescription) =>
  Object.fromEntries(collection.finders.map(({ name, attributes }) => [name, attributes.map((each) => each.name)]));

const keyOf = (resource: ResourceDescription) => findersOf(resource).PrimaryKey?.[0] ?? '';

const named = relatedNames();

const withFormattedAddress = (address: Json): Json =>
  isJsonObject(address) ? { ...address, ...formatAddress(address) } : address;

/** Joins the parts in which a lead stores its contact's phone number. */
function joinPhone(lead: JsonObject): JsonObject {
  const of = (part: string) => lead[`PrimaryContactPhone${part}`];
  const country = of('CountryCode') && `+${of('CountryCode')}`;
  const extension = of('Extension') && `ext. ${of('Extension')}`;
  const parts = of('Number') ? [country, of('AreaCode'), of('Number'), extension] : [];
  return { PrimaryContactFormattedPhoneNumber: parts.filter(Boolean).join(' ') || null };
}

/** Derives the full names of people, and the names of other records that a record refers to. */
function deriveNames(resource: string): NonNullable<ResourceSeed['derive']> {
  const ofResource = named.filter((each) => each.resource === resource);
  return (record, find) => {
    const namesIn = (values: JsonObject, child?: string) =>
      Object.fromEntries(
        ofResource.flatMap(({ key, name, of, ...place }) => {
          const value = place.child === child && values[key];
          // The record no longer refers to another one.
          if (value === null) return [[name, null]];
          const other = value ? find(of.resource, of.key, value) : undefined;
          return other ? [[name, other[of.name] ?? null]] : [];
        }),
      );
    const collections = new Set(ofResource.flatMap(({ child }) => child ?? []));
    const items = [...collections].flatMap((child) => {
      const current = record[child];
      if (!Array.isArray(current)) return [];
      return [[child, current.map((item) => (isJsonObject(item) ? { ...item, ...namesIn(item, child) } : item))]];
    });
    const { PersonFirstName: first, PersonLastName: last } = record;
    const ContactName = [first, last].filter(Boolean).join(' ');
    return {
      ...(resource === 'contacts' && { ContactName }),
      ...(resource === 'leads' && joinPhone(record)),
      ...(resource === 'opportunities' && record.CurrencyCode === 'EUR' && { CrmConversionRate: 1 }),
      ...(Array.isArray(record.Address) && { Address: record.Address.map(withFormattedAddress) }),
      ...namesIn(record),
      ...Object.fromEntries(items),
    };
  };
}

/** Adds the URL of its attached document to an order. */
function withProposal(order: JsonObject): JsonObject {
  const [document] = Array.isArray(order.Attachment) ? order.Attachment : [];
  if (!isJsonObject(document)) return order;
  const place = `salesOrders/${order.OrderHeaderId}/child/Attachment/${document.AttachedDocumentId}`;
  const address = `https://${sampleHost}/crmRestApi/resources/latest/${place}/enclosure/FileContents`;
  return { ...order, ProposalUrl: address };
}

/** The application definition and settings of the demo company. */
export const sampleContent = (options?: { readonly primingEnabled?: boolean }): AppContent => ({
  definition: toJson(applicationDefinition()),
  settings: toJson(appSettings({ ...options, assistantHost: sampleHost })),
});

/** Attributes by which feeds show who talked or wrote to a customer. */
const participant = 'OwnerResourcePartyUniqueName';
const authors: Readonly<Record<string, string>> = {
  interactions: participant,
  conversationMessages: 'SenderPartyName',
};

/**
 * Creates the demo data: a company with any number of accounts, the app's own definition, a salesperson and an
 * administrator.
 */
export function createSeed(options?: DemoOptions & { readonly primingEnabled?: boolean }): Seed {
  const definition = applicationDefinition();
  const data = createDemoData(options);
  const resources = Object.entries(definition.typeLib.resources).map(([name, resource]): [string, ResourceSeed] => {
    const defaults = resource.attributes.flatMap((attribute) =>
      attribute.defaultValue === undefined ? [] : [[attribute.name, attribute.defaultValue]],
    );
    const children = Object.entries(resource.children).map(([child, facts]) => [child, keyOf(facts)]);
    const isConversation = name === 'interactions';
    const known = data[name] ?? [];
    const records = isConversation
      ? known.map((each) => ({ ...each, [participant]: demoUser.settings.PartyName }))
      : known;
    return [
      name,
      {
        key: keyOf(resource),
        records: name === 'salesOrders' ? records.map(withProposal) : records,
        children: Object.fromEntries(children),
        finders: findersOf(resource),
        defaults: Object.fromEntries(defaults),
        derive: deriveNames(name),
        ...(authors[name] && { author: authors[name] }),
        authors: { Note: 'PartyName', Attachment: 'CreatedByUserName', Attachments: 'CreatedByUserName' },
        ...(consequences[name] && { updateOthers: consequences[name] }),
      },
    ];
  });
  return {
    users: [demoUser, demoAdministrator].map((user) => ({ ...user, password: 'perch-on-wire' })),
    resources: { ...Object.fromEntries(resources), ...createServiceRecords(data.accounts ?? [], options?.today) },
    searchEntities: searchEntities(),
    reports: serverReports(),
    app: sampleContent(options),
  };
}

/** Two hundred accounts with their related records. Sign in as the first user. */
export const sampleSeed: Seed = createSeed();
