import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { UserSettingsProvider } from '../../definition/user/userSettingsProvider.ts';
import { orElse } from '../../log/attempts.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import { fetchListPage } from '../../search/service/listPages.ts';
import type { QueryValues } from '../../util/values.ts';
import { BotQueryParam } from '../contract/botQueryRequest.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { getAssociatedNameField } from './applyContext.ts';
import { fetchDetailRow, LIST_ORDER, queryNamesOf, search, toQueryParams } from './queries.ts';

/** The assistant service's word for the people at an appointment or in a deal, of whom one is the main contact. */
export const GUESTS = 'Guests';
/** The service's word for people who no longer take part. */
export const FORMER_GUESTS = 'FormerGuests';

/** An item to add to a child collection. */
export interface NewItem {
  readonly collection: string;
  readonly values: Readonly<Record<string, unknown>>;
  /** True if the form should remove the item with these values. */
  readonly isRemoved?: boolean;
}

/** Returns the child collection with the guests, and its attribute with their keys. */
async function findGuestList(resource: string) {
  const path = await resolveAttribute(GUESTS, resource, await loadEntityMap());
  const [collection, key] = path?.split('.') ?? [];
  return collection && key ? { collection, key } : undefined;
}

const isActivityType = (type: TypeDefinition | undefined): boolean => type?.getAttribute('ActivityId') !== undefined;
const isActivity = (row: Row): boolean => isActivityType(row.getDefinition().getTypeDefinition());

/** Returns the attribute with the person's name, next to the one with their key. */
const findNameKey = (itemType: TypeDefinition | undefined, key: string): string =>
  [key.replace(/Id$/, 'Name'), 'PartyName'].find((name) => itemType?.getAttribute(name)) ?? key;

/** Whether records of this type can have several contacts. */
export const canHaveGuests = async (resource: string): Promise<boolean> =>
  (await findGuestList(resource)) !== undefined;

/** Returns the items of a child collection. Lists of records don't contain them. */
async function fetchItems(row: Row, collection: string) {
  const isComplete = row.getDefinition().children.has(collection);
  const [whole = row] = isComplete ? [row] : (await fetchDetailRow(row.currentValues, row._getResourceName())).rows;
  return Array.from({ length: whole.getChildRowCount(collection) }, (_, at) => whole.getChildRow(collection, at));
}

/** Returns the keys of all contacts of a record, the main one first. */
async function findGuestKeys(row: Row): Promise<readonly string[]> {
  const list = await findGuestList(row._getResourceName());
  if (!list || row.isNewRow()) return [];
  const { collection, key } = list;
  const items = await fetchItems(row, collection);
  // The server adds the main contact to the collection.
  return [...new Set([row.get('PrimaryContactId'), ...items.map((item) => item?.[key])].filter(Boolean).map(String))];
}

/**
 * Returns the contacts of an appointment, unless it only has a main one. "The contact" of a deal is always the main one.
 */
export async function fetchGuests(row: Row): Promise<CollectionOfRows | undefined> {
  const keys = isActivity(row) ? await findGuestKeys(row) : [];
  if (keys.every((key) => key === String(row.get('PrimaryContactId')))) return undefined;
  const page = await search({ resource: 'contacts', params: [new BotQueryParam('PartyId', 'in', keys.join(','))] });
  const positionOf = (person: Row) => keys.indexOf(String(person.getPrimaryKeyValue()));
  return Object.assign(page, { rows: page.rows.toSorted((one, other) => positionOf(one) - positionOf(other)) });
}

/** Maximum number of a person's appointments to consider. */
const MAX_OF_GUEST = 200;

/**
 * Returns the condition for all appointments with a person, if they aren't the main contact of some. `values` finds those
 * whose main contact they are. Undefined if there are no others, or if the server can't search for them.
 */
export async function findOfGuest(resource: string, values: QueryValues): Promise<BotQueryParam | undefined> {
  const type = (await MetadataProvider.getInstance()).findType(resource);
  const contactKey = type?.getReferences().get('contacts')?.sourceKey ?? '';
  const person = values[contactKey];
  const list = person && isActivityType(type) ? await findGuestList(resource) : undefined;
  if (!type || !list) return undefined;
  const isGuest = new BotQueryParam(`${list.collection}.${list.key}`, 'equals', person);
  const queryNames = await queryNamesOf(resource);
  const find = async (param: BotQueryParam) => {
    const page = { resource, queryNames, dynamicParams: toQueryParams([param]) };
    return (await fetchListPage({ ...page, orderBy: LIST_ORDER, limit: MAX_OF_GUEST })).rows;
  };
  const rows = await orElse(`Failed to search for the guests of ${resource}: `, [], () => find(isGuest));
  if (rows.every((row) => String(row.get(contactKey)) === String(person))) return undefined;
  // The server adds the main contact of a new appointment to the others later.
  const all = [...rows, ...(await find(new BotQueryParam(contactKey, 'equals', person)))];
  const keys = new Set(all.map((row) => String(row.getPrimaryKeyValue())));
  return new BotQueryParam(type.getPrimaryKey(), 'in', [...keys].join(','));
}

/** Returns the field with the user's colleagues at an appointment, and their names. */
export async function findColleagues(row: Row): Promise<{ targetKey: string; names: string } | undefined> {
  const targetKey = await resolveAttribute('Colleagues', row._getResourceName(), await loadEntityMap());
  const [collection = '', key = ''] = targetKey?.split('.') ?? [];
  const nameKey = findNameKey(row.getDefinition().getTypeDefinition().children.get(collection), key);
  const user = UserSettingsProvider.getInstance().getLocalUserSettings()?.PartyId;
  const others = targetKey
    ? (await fetchItems(row, collection)).filter((item) => String(item?.[key]) !== String(user))
    : [];
  return targetKey && others.length > 0
    ? { targetKey, names: others.map((item) => item?.[nameKey]).join(', ') }
    : undefined;
}

/** Returns the item that adds a person to a record. Undefined if they're already one of its contacts. */
export async function createGuest(row: Row, person: Row): Promise<NewItem | undefined> {
  const list = await findGuestList(row._getResourceName());
  const personKey = person.getPrimaryKeyValue();
  const keys = [String(row.get('PrimaryContactId')), ...(await findGuestKeys(row))];
  if (!list || keys.includes(String(personKey))) return undefined;
  const { collection, key } = list;
  const name = findNameKey(row.getDefinition().getTypeDefinition().children.get(collection), key);
  return { collection, values: { [key]: personKey, [name]: person.getPrimaryDisplayAttributeName() } };
}

/** Returns the item with a person in a record, which the form should remove. Undefined if they don't take part. */
export async function findGuest(row: Row, person: Row): Promise<NewItem | undefined> {
  const { collection = '', key = '' } = (await findGuestList(row._getResourceName())) ?? {};
  const isPerson = (value: unknown) => String(value) === String(person.getPrimaryKeyValue());
  const item = collection ? (await fetchItems(row, collection)).find((each) => isPerson(each?.[key])) : undefined;
  const primaryKey = row.getDefinition().getTypeDefinition().children.get(collection)?.primaryKey ?? '';
  return item && { collection, values: { [primaryKey]: item[primaryKey] }, isRemoved: true };
}

/**
 * Returns the item that makes a changed record's new contact the main one in its list of contacts. In an appointment,
 * this person takes the place of the previous one. Undefined if the contact is the same.
 */
export async function createMainContact(row: Row, changedRow: Row): Promise<NewItem | undefined> {
  const resource = row._getResourceName();
  const type = row.getDefinition().getTypeDefinition();
  const { sourceKey: name = '' } = type.getReferences().get('contacts') ?? {};
  const personKey = changedRow.get(name);
  const guests = await findGuestList(resource);
  const [collection = '', key = ''] = guests
    ? [guests.collection, guests.key]
    : (type.getRelationships().get('contacts')?.sourceKey.split('.') ?? []);
  const itemType = type.children.get(collection);
  const flag = [...(itemType?.attributes.values() ?? [])].find(({ properties }) => properties.primaryFlag === 'true');
  if (!personKey || personKey === row.get(name) || !itemType || !flag) return undefined;
  const [whole = row] = (await fetchDetailRow(row.currentValues, resource)).rows;
  const items = Array.from({ length: whole.getChildRowCount(collection) }, (_, at) =>
    whole.getChildRow(collection, at),
  );
  const findItem = (person: unknown) => items.find((item) => String(item?.[key]) === String(person));
  const item = findItem(personKey) ?? (isActivity(row) ? findItem(row.get(name)) : undefined);
  const personName = changedRow.get(getAssociatedNameField(type, name) ?? name);
  const { primaryKey } = itemType;
  const values = { [key]: personKey, [findNameKey(itemType, key)]: personName, [flag.name]: true };
  return { collection, values: { ...values, ...(item && { [primaryKey]: item[primaryKey] }) } };
}
