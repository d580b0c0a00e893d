import { type Attribute, key, time } from './authoring/attributes.ts';
import type { Resource } from './authoring/resource.ts';
import { lookupValues } from './lists.ts';
import { objectTypes } from './objects/index.ts';
import { positionFields } from './positions.ts';
import { savedSearches } from './savedSearches.ts';

/** Names that the search service uses for the resources in its index. */
const entityNames: Readonly<Record<string, string>> = {
  accounts: 'Account',
  contacts: 'Contact',
  opportunities: 'Opportunity',
  leads: 'Lead',
  activities: 'Activity',
  assets: 'Asset',
  products: 'Product',
  resources: 'Resource',
};

const months = [
  { key: 'Earlier', to: 'now/M-1M' },
  { key: 'Last month', from: 'now/M-1M', to: 'now/M' },
  { key: 'This month', from: 'now/M', to: 'now/M+1M' },
  { key: 'Next month', from: 'now/M+1M', to: 'now/M+2M' },
  { key: 'Later', from: 'now/M+2M' },
];

/** Default groups in reports, by the type of a field. */
const defaultBuckets = {
  Date: months,
  DateTime: months,
  Currency: [
    { key: 'Under 10,000', to: 10_000 },
    { key: '10,000 to 50,000', from: 10_000, to: 50_000 },
    { key: '50,000 or more', from: 50_000 },
  ],
  Percentage: [
    { key: 'Under 40%', to: 40 },
    { key: '40% to 70%', from: 40, to: 70 },
    { key: '70% or more', from: 70 },
  ],
  Number: undefined,
  Boolean: undefined,
  String: undefined,
};

const kinds = {
  string: 'String',
  attachment: 'String',
  integer: 'Number',
  number: 'Number',
  boolean: 'Boolean',
  date: 'Date',
  datetime: 'DateTime',
} as const;

function fieldOf(name: string, { type, label, properties, choices }: Attribute) {
  const special = properties?.AttributeType;
  const kind = special === 'Currency' || special === 'Percentage' ? special : kinds[type];
  const values = choices && lookupValues().filter(({ LookupType }) => LookupType === choices.list);
  return {
    name,
    attribute: name,
    kind,
    label,
    buckets: defaultBuckets[kind],
    meanings: values && Object.fromEntries(values.map(({ LookupCode, Meaning }) => [LookupCode, Meaning])),
  };
}

/** Fields that the service has in addition to the attributes, by resource. */
const furtherFields: Readonly<Record<string, readonly ReturnType<typeof fieldOf>[]>> = {
  activities: [
    { ...fieldOf('SortDate', time('Sorted by')), attribute: 'ActivityStartDate' },
    // Finds appointments by any person who takes part.
    fieldOf('ActivityContact.ContactId', key('Participant')),
  ],
};

/**
 * Returns the field for a record's position. The service's name for this field is a path, such as
 * "PrimaryAddress.GeoLocation".
 */
function positionOf({ name, attributes: { GeoLocation: position } }: Resource): readonly ReturnType<typeof fieldOf>[] {
  const field = positionFields[name];
  return field && position ? [{ ...fieldOf(field, position), attribute: 'GeoLocation' }] : [];
}

function entityOf(name: string, resource: Resource) {
  const types = objectTypes.filter((type) => type.resource === resource);
  const attributes = Object.entries(resource.attributes).filter(
    ([attribute]) => attribute !== 'ConflictId' && attribute !== 'GeoLocation',
  );
  return {
    name,
    label: resource.labels[1],
    resource: resource.name,
    fields: [
      ...attributes.map(([attribute, facts]) => fieldOf(attribute, facts)),
      ...(furtherFields[resource.name] ?? []),
      ...positionOf(resource),
    ],
    // Offline searches use the same attributes, so that a text finds the same records online and offline.
    keywordFields: [...new Set(types.flatMap(({ search }) => search))],
    sortableFields: attributes.filter(([, { display }]) => display !== 'none').map(([attribute]) => attribute),
    owner: ['OwnerPartyId', 'OwnerId'].find((attribute) => attribute in resource.attributes),
    savedSearches: savedSearches()
      .filter((search) => search.resource === resource.name)
      .map(({ queryUuid, name, isDefault, q, sort }) => ({ queryUuid, name, isDefault, q, sort })),
  };
}

/** Describes the index of the demo company's search service. */
export const searchEntities = () =>
  [...new Set(objectTypes.map(({ resource }) => resource))].flatMap((resource) => {
    const name = entityNames[resource.name];
    return name ? [entityOf(name, resource)] : [];
  });
