import type { AttributeValue } from './authoring/attributes.ts';
import type { ObjectType } from './authoring/objectType.ts';
import { accounts } from './objects/accounts.ts';
import { appointments } from './objects/appointments.ts';
import { assets } from './objects/assets.ts';
import { callReports } from './objects/callReports.ts';
import { contacts } from './objects/contacts.ts';
import { leads } from './objects/leads.ts';
import { opportunities } from './objects/opportunities.ts';
import { tasks } from './objects/tasks.ts';

/** The app refers to this search by its ID. */
export const callsToLogSearch = '42d890ae-60d9-4a39-8f60-2afe5039a1c1';

/** Condition in the format of the search service. Dates can be relative to now: "now/d-30d" is midnight 30 days ago. */
type Criterion<Name extends string> = { readonly attribute: Name } & (
  | { readonly op: '$eq' | '$ne' | '$lt' | '$ge'; readonly value: AttributeValue }
  | { readonly op: '$in'; readonly values: readonly AttributeValue[] }
  | { readonly op: '$wi'; readonly value1: string; readonly value2: string }
  /** True if the attribute has no value. */
  | { readonly op: '$npr' }
);

/** True if one of the conditions is. */
type Alternatives<Name extends string> = { readonly op: '$or'; readonly criteria: readonly Criterion<Name>[] };

const is = <N extends string>(attribute: N, value: AttributeValue): Criterion<N> => ({ attribute, op: '$eq', value });
const isNot = <N extends string>(attribute: N, value: AttributeValue): Criterion<N> => ({
  attribute,
  op: '$ne',
  value,
});
const before = <N extends string>(attribute: N, value: string): Criterion<N> => ({ attribute, op: '$lt', value });
const from = <N extends string>(attribute: N, value: string): Criterion<N> => ({ attribute, op: '$ge', value });
const oneOf = <N extends string>(attribute: N, ...values: string[]): Criterion<N> => ({ attribute, op: '$in', values });
const within = <N extends string>(attribute: N, value1: string, value2: string): Criterion<N> => ({
  attribute,
  op: '$wi',
  value1,
  value2,
});

const beforeOrNever = <N extends string>(attribute: N, value: string): Alternatives<N> => ({
  op: '$or',
  criteria: [before(attribute, value), { attribute, op: '$npr' }],
});

const mine = is('_userRelevantItems', true);
const isOpenLead = oneOf('StatusCode', 'UNQUALIFIED', 'QUALIFIED');
const isOpenTask = [isNot('StatusCode', 'COMPLETE'), isNot('StatusCode', 'CANCELED')];
const starred = is('_userFavorite', true);

/**
 * A leading "-" in the order means descending. Phones store the IDs of searches, so these must not change. Conditions
 * can also use attributes of child collections.
 */
type Search<Name extends string> = readonly [
  id: string,
  name: string,
  order: Name | `-${Name}`,
  ...(Criterion<Name | '_userRelevantItems' | '_userFavorite' | `${string}.${string}`> | Alternatives<Name>)[],
];

/** By default, lists show the result of the first search. */
function searchesOf<Name extends string>(type: ObjectType<Name>, ...searches: readonly Search<NoInfer<Name>>[]) {
  const typeCriteria = type.only.map(({ attribute, value }) => is(attribute, value));
  return searches.map(([queryUuid, name, order, ...criteria], index) => ({
    /** Resource of the records, and name of the type that lists them. */
    resource: type.resource.name,
    type: type.name,
    queryUuid,
    name,
    isDefault: index === 0,
    q: { op: '$and' as const, criteria: [...typeCriteria, ...criteria] },
    sort: [{ attribute: order.replace(/^-/, ''), direction: order.startsWith('-') ? 'descending' : 'ascending' }],
  }));
}

/** Returns the saved searches that the demo company offers to all users. */
export const savedSearches = () => [
  ...searchesOf(
    appointments,
    ['upcoming-appointments', 'My upcoming appointments', 'ActivityStartDate', mine, from('ActivityEndDate', 'now/d')],
    ['past-appointments', 'My past appointments', '-ActivityStartDate', mine, before('ActivityEndDate', 'now')],
    [
      callsToLogSearch,
      'My calls to log',
      '-ActivityStartDate',
      mine,
      // The app hides those that aren't over yet. Offline, they must appear as soon as they are.
      within('ActivityEndDate', 'now/d-14d', 'now/d+2d'),
      isNot('ActivityAssignee.DismissFlag', true),
      isNot('StatusCode', 'CANCELED'),
      isNot('ResponseCode', 'REJECT'),
    ],
  ),
  ...searchesOf(
    tasks,
    ['open-tasks', 'My open tasks', 'DueDate', mine, ...isOpenTask],
    ['overdue-tasks', 'My overdue tasks', 'DueDate', mine, ...isOpenTask, before('DueDate', 'now/d')],
    ['completed-tasks', 'My completed tasks', '-DueDate', mine, is('StatusCode', 'COMPLETE')],
  ),
  ...searchesOf(
    accounts,
    ['my-accounts', 'My accounts', 'OrganizationName', mine],
    ['favourite-accounts', 'My favorites', 'OrganizationName', starred],
    ['customers', 'Customers', 'OrganizationName', is('Type', 'CUSTOMER')],
    ['all-accounts', 'All accounts', 'OrganizationName'],
    [
      'silent-accounts',
      'No contact for a month',
      'LastContactDate',
      mine,
      beforeOrNever('LastContactDate', 'now/d-30d'),
    ],
  ),
  ...searchesOf(
    contacts,
    ['my-contacts', 'My contacts', 'ContactName', mine],
    ['favourite-contacts', 'My favorites', 'ContactName', starred],
    ['contacts-by-account', 'All contacts by account', 'AccountName'],
  ),
  ...searchesOf(
    opportunities,
    ['open-opportunities', 'My open opportunities', 'EffectiveDate', mine, is('StatusCode', 'OPEN')],
    ['favourite-opportunities', 'My favorites', 'EffectiveDate', starred],
    [
      'closing-soon',
      'Closing within 30 days',
      '-Revenue',
      is('StatusCode', 'OPEN'),
      before('EffectiveDate', 'now/d+31d'),
    ],
    ['won-opportunities', 'Won opportunities', '-EffectiveDate', is('StatusCode', 'WON')],
    ['all-opportunities', 'All opportunities', 'Name'],
  ),
  ...searchesOf(
    leads,
    ['open-leads', 'My open leads', '-Score', mine, isOpenLead],
    ['favourite-leads', 'My favorites', 'Name', starred],
    ['hot-leads', 'Hot leads', '-Score', is('Rank', 'HOT'), isOpenLead],
    ['all-leads', 'All leads', 'Name'],
  ),
  ...searchesOf(
    callReports,
    ['my-call-reports', 'My call reports', '-ActivityStartDate', mine],
    ['recent-call-reports', 'Last 30 days', '-ActivityStartDate', from('ActivityStartDate', 'now/d-30d')],
  ),
  ...searchesOf(
    assets,
    ['all-assets', 'All assets', 'Description'],
    ['service-due', 'Service due within 30 days', 'NextServiceDate', before('NextServiceDate', 'now/d+31d')],
  ),
];
