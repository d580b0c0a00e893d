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
import type { JsonObject } from './route.ts';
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

/** The demonstration: a company with as many accounts as wanted, the app's own definition, and one user. */
export function createSeed(options?: DemoOptions & { readonly primingEnabled?: boolean }): Seed {
  const definition = applicationDefinition();
  const data = createDemoData(options);
  const resources = Object.entries(definition.typeLib.resources).map(([name, resource]): [string, ResourceSeed] => {
    const defaults = resource.attributes.flatMap((attribute) =>
      attribute.defaultValue === undefined ? [] : [[attribute.name, attribute.defaultValue]],
    );
    const children = Object.entries(resource.children).map(([child, facts]) => [child, keyOf(facts)]);
    return [
      name,
      {
        key: keyOf(resource),
        records: data[name] ?? [],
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
