import {
  applicationDefinition,
  appSettings,
  createDemoData,
  createServiceRecords,
  type DemoOptions,
  demoUser,
  searchEntities,
  serverReports,
} from 'definition';
import type { ResourceSeed } from './records.ts';
import { isJsonObject, type JsonObject } from './route.ts';
import { sampleHost } from './sampleHost.ts';
import type { Seed } from './state.ts';

/** As it would arrive over the line. */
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

const nameContact = ({ PersonFirstName, PersonLastName }: JsonObject) => ({
  ContactName: [PersonFirstName, PersonLastName].filter(Boolean).join(' '),
});

/** Attached files have addresses of their own, and an order names that of its document. */
function withProposal(order: JsonObject): JsonObject {
  const [document] = Array.isArray(order.Attachment) ? order.Attachment : [];
  if (!isJsonObject(document)) return order;
  const place = `salesOrders/${order.OrderHeaderId}/child/Attachment/${document.AttachedDocumentId}`;
  const address = `https://${sampleHost}/crmRestApi/resources/latest/${place}/enclosure/FileContents`;
  return { ...order, ProposalUrl: address };
}

/** The demonstration: a company with as many accounts as wanted, the app's own definition, and one user. */
export function createSeed(options?: DemoOptions & { readonly primingEnabled?: boolean }): Seed {
  const definition = applicationDefinition();
  const data = createDemoData(options);
  const resources = Object.entries(definition.typeLib.resources).map(([name, resource]): [string, ResourceSeed] => {
    const defaults = resource.attributes.flatMap((attribute) =>
      attribute.defaultValue === undefined ? [] : [[attribute.name, attribute.defaultValue]],
    );
    const children = Object.entries(resource.children).map(([child, facts]) => [child, keyOf(facts)]);
    const records = data[name] ?? [];
    return [
      name,
      {
        key: keyOf(resource),
        records: name === 'salesOrders' ? records.map(withProposal) : records,
        children: Object.fromEntries(children),
        finders: findersOf(resource),
        defaults: Object.fromEntries(defaults),
        ...(name === 'contacts' && { derive: nameContact }),
      },
    ];
  });
  return {
    users: [{ ...demoUser, password: 'perch-on-wire' }],
    resources: { ...Object.fromEntries(resources), ...createServiceRecords(data.accounts ?? [], options?.today) },
    searchEntities: searchEntities(),
    reports: serverReports(),
    app: { definition: toJson(definition), settings: toJson(appSettings(options)) },
  };
}

/** Two hundred accounts and what belongs to them. The first user is the one to sign in as. */
export const sampleSeed: Seed = createSeed();
