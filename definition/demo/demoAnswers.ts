import { applicationDefinition } from '../applicationDefinition.ts';
import { appSettings } from '../appSettings.ts';
import type { ObjectType } from '../authoring/objectType.ts';
import type { Collection } from '../authoring/resource.ts';
import { listUrl } from '../authoring/resourceJson.ts';
import { lists, lookupValues } from '../lists.ts';
import { objectTypes } from '../objects/index.ts';
import { searchEntities } from '../searchEntities.ts';
import { createDemoData } from './demoData.ts';
import { demoUser } from './demoUser.ts';
import type { DemoRecord } from './ledger.ts';

/** Number of accounts. It's small enough for each list to fit on one page. */
const accounts = 16;

/** Base URL of the records. Records need a URL, but no request is ever sent to it. */
const service = 'https://demo.invalid/crmRestApi/resources/latest';

const pageOf = <Item>(items: readonly Item[]) => ({ items, count: items.length, hasMore: false, offset: 0 });

function withLink(record: DemoRecord, { key }: Pick<Collection, 'key'>, url: string) {
  const href = `${url}/${record[key]}`;
  return { href, values: { ...record, links: [{ rel: 'self', href, properties: { changeIndicator: '1' } }] } };
}

function toServerRecord(record: DemoRecord, { resource }: ObjectType) {
  const { href, values } = withLink(record, resource, `${service}/${resource.name}`);
  const children = Object.entries(resource.children).map(([name, child]) => {
    const items = record[name];
    const toServerItem = (item: DemoRecord) => withLink(item, child, `${href}/child/${name}`).values;
    return [name, pageOf(Array.isArray(items) ? items.map(toServerItem) : [])];
  });
  return { ...values, ...Object.fromEntries(children) };
}

function data() {
  const records = createDemoData({ accounts });
  return objectTypes.map((type) => {
    const isOfType = (record: DemoRecord) => type.only.every(({ attribute, value }) => record[attribute] === value);
    const items = (records[type.resource.name] ?? []).filter(isOfType).map((record) => toServerRecord(record, type));
    return { urlDescrip: { url: `${service}/${type.name}`, objectType: type.name }, response: pageOf(items) };
  });
}

/** Encodes a value for a finder, in the same way as the app. */
const toFinderValue = (code: string) => (/^[A-Za-z0-9]*$/.test(code) ? code : encodeURIComponent(JSON.stringify(code)));

/**
 * Returns the lists of values. A list that depends on another list has a separate answer for each of that list's
 * values.
 */
function lovs() {
  const values = lookupValues();
  const collections = objectTypes.flatMap(({ resource }) => [resource, ...Object.values(resource.children)]);
  const answers = collections.flatMap(({ attributes }) =>
    Object.values(attributes).flatMap(({ choices }) => {
      if (!choices) return [];
      const items = values.filter(({ LookupType }) => LookupType === choices.list);
      if (!choices.dependsOn) return { url: listUrl(choices.list), response: pageOf(items) };
      return Object.keys(lists[attributes[choices.dependsOn]?.choices?.list ?? ''] ?? {}).map((code) => ({
        url: listUrl(choices.list, toFinderValue(code)),
        response: pageOf(items.filter((item) => 'ParentCode' in item && item.ParentCode === code)),
      }));
    }),
  );
  return [...new Map(answers.map((answer) => [answer.url, answer])).values()];
}

const describes = () =>
  searchEntities().map(({ name, label, resource, fields, sortableFields }) => ({
    resource,
    entity: { entityName: name, localizedName: label, pqeRestResourceName: resource },
    fields: fields.map((field) => ({
      field: field.name,
      attributeType: field.kind,
      displayLabel: field.label,
      pqeRestAttributeName: field.attribute,
    })),
    attributes: sortableFields.map((attributeName) => ({ attributeName, isSortable: true })),
  }));

const searchIdOf = ({ name }: ObjectType) => `all-${name}`;

/**
 * Returns one saved search for each list. Only a server can run saved searches, so these show all records, and are
 * named accordingly.
 */
function savedSearch() {
  const searchOf = (type: ObjectType, _entity: string) => ({
    _entity,
    queryUuid: searchIdOf(type),
    name: `All ${type.labels[1].toLowerCase()}`,
    q: { op: '$and' as const, criteria: type.only.map((condition) => ({ ...condition, op: '$eq' as const })) },
  });
  return Object.fromEntries(
    searchEntities().map(({ name, resource }) => [
      resource,
      objectTypes
        .filter((type) => type.resource.name === resource && !type.isSecondView)
        .map((type) => searchOf(type, name)),
    ]),
  );
}

function userAccess() {
  const { privileges } = applicationDefinition().connections;
  return { privileges: privileges.filter((privilege) => !demoUser.missingPrivileges.includes(privilege)) };
}

/** Selects the saved search of each list in advance, so that lists show their records immediately. */
const userPreferences = () =>
  Object.fromEntries(
    objectTypes
      .filter(({ isOnNavigator }) => isOnNavigator)
      .map((type) => [`${type.name}-list-selected-saved-search`, searchIdOf(type)]),
  );

/** Responses of the demo company's server, for the demo mode without a server. Dates are relative to today. */
export const demoAnswers = {
  definition: applicationDefinition,
  appSettings,
  describes,
  savedSearch,
  userSettings: () => demoUser.settings,
  userAccess,
  userPreferences,
  data,
  lovs,
};
