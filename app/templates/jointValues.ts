import { model, type Runtime } from 'vkcore';
import { loadSource } from '../layout/layoutSource.ts';
import { ViewTypes } from '../layout/viewConstructor.ts';

type ItemType = Parameters<(typeof model.findJointNames)['fallback']>[0];

/** Matches the parts of an address in records and in their lists of addresses. */
const addressPart = /^(Country|Address\d|AddressLine\d|City|State|Province|County|PostalCode)$/;

/** Returns the names of the editable parts of an address. The country comes last. */
export const findAddressParts = ({ attributes }: ItemType): readonly string[] =>
  [...attributes.values()]
    .filter(({ name, updatable }) => updatable && addressPart.test(name))
    .map(({ name }) => name)
    .sort((a, b) => Number(a === 'Country') - Number(b === 'Country'));

/**
 * Attributes that tell how far a deal or lead is, and those that closing it changes. An open deal's date is
 * independent.
 */
const states = [
  ['StatusCode', 'SalesStage', 'WinProb', 'ReasonWonLostCode', 'RetireReasonCode'],
  ['StatusCode', 'EffectiveDate'],
];

/** Contains the currency of a record's amounts. */
export const currencyName = 'CurrencyCode';

export const isAmount = ({ properties }: model.Attribute): boolean => properties.AttributeType === 'Currency';

/** Whether the attribute belongs to the rule of a series. */
export const isPartOfRule = (name: string): boolean => name.startsWith('Recur');

/** Matches the customer of a deal or an activity, and their contact. */
const customerPart = /^(TargetParty|Account|PrimaryContact(Party)?)(Id|Name)$/;

/** The times of an appointment. The start of one user could be after the end of another one. */
const times: readonly string[] = ['ActivityStartDate', 'ActivityEndDate'];

const isEditableRule = ({ name, updatable }: model.Attribute) => updatable && isPartOfRule(name);

/** Returns all attributes that form one value with the given one, including itself. Empty for most attributes. */
export function findJointNames({ attributes }: ItemType, name: string): readonly string[] {
  const stateNames = [...new Set(states.filter((names) => names.includes(name)).flat())];
  if (attributes.has('StatusCode') && stateNames.length > 0) return stateNames.filter((each) => attributes.has(each));
  const attribute = attributes.get(name);
  if (attribute && isAmount(attribute) && attributes.get(currencyName)?.updatable) return [name, currencyName];
  if (times.includes(name)) return times.filter((each) => attributes.has(each));
  if (isPartOfRule(name)) return [...attributes.values()].filter(isEditableRule).map((each) => each.name);
  // A lead contains all details of its contact. Those of two people must not be combined.
  if (name.startsWith('PrimaryContact') && attributes.has('PrimaryContactPhoneNumber'))
    return [...attributes.keys()].filter((each) => each.startsWith('PrimaryContact'));
  const pattern = [addressPart, customerPart].find((each) => each.test(name));
  if (
    !pattern ||
    (pattern === customerPart && !attributes.has('SalesStage') && !attributes.has('ActivityFunctionCode'))
  )
    return [];
  // Some records have a read-only copy of an address.
  const isPart = ({ name: each, updatable }: model.Attribute) =>
    pattern.test(each) && (pattern === customerPart || updatable);
  return [...attributes.values()].filter(isPart).map((each) => each.name);
}

/** Attributes that identify an item in a list of people, products, addresses or objectives. */
const uniqueNames: readonly string[] = [
  'PERPartyId',
  'ContactId',
  'AssigneeId',
  'InventoryItemId',
  'Address1',
  'ObjectiveCode',
];

/** Fields in which users choose several codes. */
const listDisplays: readonly (string | undefined)[] = ['selectMany', 'multiSelectTag'];

async function findCodeLists(row: model.Row): Promise<readonly string[]> {
  const { feature } = await loadSource(row._getResourceName(), ViewTypes.EDIT);
  const sections = feature.views.flatMap(({ layouts }) => layouts.flatMap(({ fieldSets = [] }) => fieldSets));
  const fields = sections.flatMap(({ fields = [] }) => fields);
  return fields.filter(({ selectedDisplayType }) => listDisplays.includes(selectedDisplayType)).map(({ name }) => name);
}

/** Tells the core which values belong together, so that it never combines those of two users. */
export function describeJointValues(runtime: Runtime): void {
  runtime.provide(model.findUniqueName, ({ attributes }) => uniqueNames.find((name) => attributes.has(name)));
  runtime.provide(model.findJointNames, findJointNames);
  runtime.provide(model.findCodeLists, (row) => findCodeLists(row).catch(() => []));
}
