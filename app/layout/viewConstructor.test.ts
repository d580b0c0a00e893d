/*
 * Checks how layouts, fields and actions are derived from a small made-up application definition.
 * Helpers build its attributes, fields, views and types, and three object types share them, so
 * that differences in results come from the few facts that set a type or child apart. Before each
 * test the definition, the user settings and an empty list of privileges are put into the
 * services, from where the functions under test get them. Some tests build a single field with
 * buildField, while others ask for whole layouts.
 */
import { beforeEach, expect, it } from 'vitest';
import { services } from 'vkcore';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import type { FieldDefinition } from './definition.ts';
import { buildField } from './fieldTemplate.ts';
import type { LayoutField } from './layoutField.ts';
import {
  getChildLayout,
  getDefaultSortAttributeForRelated,
  getEntityDetails,
  getLayout,
  getTypeDefinition,
} from './viewConstructor.ts';

type Definition = services.ApplicationDefinition;
type Attribute = NonNullable<Definition['typeLib']['resources'][string]['attributes']>[number];

/**
 * The label equals the name, so tests can expect one from the other. `facts` is spread last and
 * can therefore replace the type as well as add properties.
 */
const textAttribute = (name: string, facts: Partial<Attribute> = {}): Attribute => ({
  name,
  type: 'string',
  label: name,
  ...facts,
});
/**
 * A field with this list gets `Code` as its lookup attribute, from the source of the map, and
 * `Text` as its meaning attribute, from the display attributes.
 */
const listOfValues = { childRef: 'L', attributeMap: [{ source: 'Code', target: 'x' }], displayAttributes: ['Text'] };

/**
 * Several attributes come in pairs that show where a rule ends. `Tall` has a height of 3 and
 * becomes multi-line text, while `Flat` has 1 and stays plain text. `BackupPHONENUMBER_c` counts
 * as a phone number, but `SupplierPhoneNumber` doesn't.
 */
const attributes = [
  textAttribute('Id'),
  textAttribute('Name'),
  textAttribute('PrimaryFlag', { lov: listOfValues }),
  textAttribute('DoNotCallFlag'),
  textAttribute('KeyAccount_c', { lov: listOfValues, properties: { AttributeType: 'Checkbox' } }),
  textAttribute('Tall', { properties: { DISPLAYHEIGHT: '3' } }),
  textAttribute('Channels', { lov: listOfValues, properties: { DISPLAYHEIGHT: '4' } }),
  textAttribute('Flat', { properties: { DISPLAYHEIGHT: '1' } }),
  textAttribute('PhoneNumber'),
  textAttribute('BackupPHONENUMBER_c'),
  textAttribute('SupplierPhoneNumber'),
  textAttribute('EmailAddress', { properties: { AttributeType: 'Clob' } }),
  textAttribute('Status', { lov: listOfValues }),
  textAttribute('Share', { type: 'number' }),
  textAttribute('Price', { type: 'number', properties: { AttributeType: 'Currency' } }),
  textAttribute('Due', { type: 'date' }),
  textAttribute('Met', { type: 'datetime' }),
  textAttribute('StartTime'),
  textAttribute('AccountId', { mandatory: true, updatable: false }),
  textAttribute('CustomerPartyName', { updatable: false }),
  textAttribute('PrimaryContactPartyName'),
];

const field = (name: string, itemType = 'primaryItem', facts: Partial<FieldDefinition> = {}) => ({
  name,
  itemType,
  selectedDisplayType: 'text',
  ...facts,
});
/**
 * The layout is active and names no roles, regions or expression, so selectLayout accepts it for
 * any user. Its style isn't among the template codes, which makes the section a card with fields
 * in slots.
 */
const view = (type: string, fields: readonly FieldDefinition[], contextualActions: readonly object[] = []) => ({
  type,
  layouts: [{ id: type, active: true, fieldSets: [{ props: { template: 'mstyle111' }, fields }], contextualActions }],
});

/**
 * The display attributes serve the search test, which has no layout to go by, and the `default`
 * order of the list shape serves the sorting test.
 */
const typeNamed = (resourceName: string) => ({
  type: {
    id: resourceName,
    resourceName,
    keys: {
      primaryKey: 'Id',
      children: [
        { id: 'Address', primaryKey: 'Id' },
        { id: 'Note', primaryKey: 'Id' },
        { id: 'notes', primaryKey: 'Id' },
      ],
    },
    displayAttributes: [
      { id: 'Name', importance: 'primary' as const },
      { id: 'PhoneNumber', importance: 'secondary' as const },
    ],
    shapes: [
      {
        id: `${resourceName}List`,
        viewType: 'list' as const,
        fields: [{ id: 'Name' }],
        orderBy: [{ id: 'default', columnName: 'Name', sortOrder: 'desc' as const }],
      },
    ],
  },
});

const names = ['leads', 'deals', 'interactions'];
/**
 * `NoteTxt` can't be updated here, which is the one difference between `notes` and the other
 * children. It decides whether editing is offered.
 */
const readOnlyNotes = { attributes: [...attributes, textAttribute('NoteTxt', { updatable: false })] };
const children = { Address: { attributes }, Note: { attributes }, notes: readOnlyNotes };
/**
 * Both the hidden `Name` and the visible `Status` are in the list layout of every child, so a
 * child that shows `Name` anyway must have ignored `rendered`.
 */
const hiddenAndShownFields = [field('Name', 'primaryItem', { rendered: false }), field('Status', 'typeItem')];

/**
 * The privileges listed here are those that need to be granted, and the user has none. Leads
 * therefore can't be deleted and interactions can't be opened, while deals aren't listed and stay
 * unrestricted. The list views also ask for an action `gone`, which has no entry in `actions`, and
 * for a field `Unknown`, which no type has.
 */
const definition: Definition = {
  applicationId: 'a',
  applicationVersion: '1',
  typeLib: {
    resources: Object.fromEntries(names.map((name) => [name, { endpoint: name, attributes, children }])),
    types: names.map(typeNamed),
  },
  connections: { privileges: ['leads.delete', 'interactions.get'] },
  features: names.map((name) => ({
    id: name,
    name,
    featureRestResource: name,
    icon: name === 'deals' ? 'unicorn' : 'flag',
    views: [
      view(
        'Mobile.List',
        [field('Name'), field('PhoneNumber', 'phoneItem'), field('Unknown', 'typeItem'), field('Name', 'itemKey')],
        [{ id: 'delete' }, { id: 'edit' }, { id: 'gone' }],
      ),
      // The items of "Address" connect the record to others.
      { type: 'Mobile.Edit', layouts: [{ fieldSets: [{ props: { childName: 'Address', relationship: 'M2M' } }] }] },
    ],
    children: Object.keys(children).map((child) => ({
      name: child,
      views: [view('Mobile.List', hiddenAndShownFields, [{ id: 'delete' }, { id: 'edit' }])],
    })),
  })),
  actions: [
    { id: 'delete', iconId: 'trash', labelId: 'actions.delete', value: 'DELETE' },
    { id: 'edit', iconId: 'edit', labelId: 'actions.edit', value: 'EDIT' },
  ],
};

useOfflineApp();

// Settings are written again before each test because one test changes the profile options, which
// would otherwise carry over to the tests after it.
beforeEach(() => {
  services.MetadataProviderFactory.setDefaultAppDefinitionProvider({ getDefaultAppDefinition: async () => definition });
  services.UserSettingsProvider.getInstance().setUserSettings({
    UserName: 'kim',
    ProfileOptions: 'QHM_DISABLE_FREEFORM:deal',
  });
  services.AccessControlProvider.getInstance().setUserAccess({ privileges: [] });
});

// Each row has an attribute, the display type that the layout asks for, and part of the expected
// field. The attribute often overrules the layout: `Status` is asked for as text but has a list of
// values, so it becomes `selectOne`. An explicit `selector` is kept, even for the tall text.
it.each<[string, string, Partial<LayoutField>]>([
  ['PrimaryFlag', 'text', { rawDisplayType: 'primary', isLov: false }],
  ['DoNotCallFlag', 'text', { rawDisplayType: 'boolean' }],
  ['KeyAccount_c', 'boolean', { rawDisplayType: 'boolean' }],
  ['Tall', 'text', { rawDisplayType: 'multiLineText', noOfLines: 3 }],
  ['Tall', 'selector', { rawDisplayType: 'selector' }],
  ['Channels', 'selectMany', { rawDisplayType: 'selectMany' }],
  ['Flat', 'text', { rawDisplayType: 'text' }],
  ['PhoneNumber', 'text', { rawDisplayType: 'phone', icon: 'phone' }],
  ['BackupPHONENUMBER_c', 'text', { rawDisplayType: 'phone' }],
  ['SupplierPhoneNumber', 'text', { rawDisplayType: 'text' }],
  ['EmailAddress', 'text', { rawDisplayType: 'text' }],
  ['Status', 'text', { rawDisplayType: 'selectOne', lookupAttribute: 'Code', meaningAttribute: 'Text' }],
  ['Share', 'percent', { rawDisplayType: 'percentInt' }],
  ['Price', 'number', { rawDisplayType: 'currency', currencyField: 'CurrencyCode' }],
  ['Due', 'dateRelative', { rawDisplayType: 'date', icon: 'calendar' }],
  ['Met', 'text', { rawDisplayType: 'datetime', dateOnly: expect.objectContaining({ value: false }) }],
  ['StartTime', 'text', { mandatory: true }],
])('derives the display of %s with type "%s" from its attribute', async (name, selectedDisplayType, expected) => {
  // The type definition of interactions is available although the user may not open their layouts,
  // so access isn't a concern here.
  const built = buildField('Mobile.Edit', { name, selectedDisplayType }, await getTypeDefinition('interactions'));
  expect(built).toMatchObject(expected);
});

it('a selector is read-only or mandatory if the attribute that it writes is', async () => {
  // `sourceKey` names the attribute that a choice writes, which can differ from the one shown.
  // With `AccountId`, mandatory and not updatable, the selector is both mandatory and read-only.
  // With `Name` it is neither, although the displayed `CustomerPartyName` is itself read-only.
  const buildSelector = async (sourceKey: string) =>
    buildField(
      'Mobile.Edit',
      { name: 'CustomerPartyName', selectedDisplayType: 'selector', props: { fieldMapping: [{ sourceKey }] } },
      await getTypeDefinition('leads'),
    );
  expect(await buildSelector('AccountId')).toMatchObject({ selectorReadOnly: true, mandatory: true });
  expect(await buildSelector('Name')).toMatchObject({ selectorReadOnly: false, mandatory: false, readonly: true });
});

it('a selector accepts typed names if the server stores them and the company allows them', async () => {
  const buildSelector = async (name: string) =>
    buildField(
      'Mobile.Edit',
      { name, selectedDisplayType: 'selector', props: { fieldMapping: [{ sourceKey: 'Name' }] } },
      await getTypeDefinition('leads'),
    );
  // `CustomerPartyName` isn't updatable, so a typed name couldn't be stored. The profile option
  // set before the test names `deal` and leaves leads alone.
  expect(await buildSelector('CustomerPartyName')).not.toHaveProperty('enabledFreeFormSelector');
  expect(await buildSelector('PrimaryContactPartyName')).toHaveProperty('enabledFreeFormSelector', true);
  // The option holds the singular `lead`, yet it applies to the type `leads`.
  services.UserSettingsProvider.getInstance().setUserSettings({
    UserName: 'kim',
    ProfileOptions: 'QHM_DISABLE_FREEFORM:lead',
  });
  expect(await buildSelector('PrimaryContactPartyName')).not.toHaveProperty('enabledFreeFormSelector');
});

it('puts known fields into their slots, and offers only permitted actions', async () => {
  const [card] = await getLayout('leads', 'Mobile.List');
  expect(card).toMatchObject({ primaryItem: { name: 'Name' }, phoneItem: { rawDisplayType: 'phone' } });
  // The layout puts `Name` in `itemKey`, but the card is identified by the type's primary key,
  // `Id`. Of the three requested actions just `edit` is left, since arrays must match in length.
  expect(card).toMatchObject({ itemKey: { name: 'Id' }, contextualActions: [{ name: 'edit', type: 'regular' }] });
  expect(card).not.toHaveProperty('typeItem');
  const [deal] = await getLayout('deals', 'Mobile.List');
  // Deleting isn't restricted for deals, so it comes first, and it holds a child action that asks
  // for confirmation.
  expect(deal?.contextualActions?.[0]?.children?.childActions[0]?.id).toBe('delete.confirm');
});

it("shows a type's display attributes if it has no layout for search results", async () => {
  // `PhoneNumber` is the type's secondary display attribute. It appears as plain text here,
  // whereas the list layout shows it as a phone number.
  const [card] = await getLayout('leads', 'Mobile.Search');
  expect(card).toMatchObject({
    templateType: 'mstyle109',
    iconItem: 'flag',
    secondaryItem: { rawDisplayType: 'text' },
  });
});

it('shows all fields of child items, except for addresses, where the layout can hide fields', async () => {
  expect((await getChildLayout('leads', 'Note', 'Mobile.List'))[0]).toMatchObject({ primaryItem: { rendered: true } });
  expect((await getChildLayout('leads', 'Address', 'Mobile.List'))[0]).not.toHaveProperty('primaryItem');
});

it('offers to edit child items only if they have a form', async () => {
  // The layouts of all three children ask for both `delete` and `edit`, and none of the children
  // has an edit view, so a missing `edit` was removed by the code.
  const actionsOf = async (childName: string) =>
    (await getChildLayout('leads', childName, 'Mobile.List'))[0]?.contextualActions?.map(({ name }) => name);
  // Notes need no form, since they have their own screen. The text of `notes` is read-only here.
  expect([await actionsOf('Note'), await actionsOf('notes'), await actionsOf('Address')]).toEqual([
    ['delete', 'edit'],
    ['delete'],
    ['delete'],
  ]);
});

it('offers to remove items that connect two records, which deletes neither of them', async () => {
  // The M2M relationship of `Address` is set in the edit view of its parent, not in the child's
  // own view, and must be found there.
  const labelOf = async (childName: string) =>
    (await getChildLayout('leads', childName, 'Mobile.List'))[0]?.contextualActions?.[0]?.label;
  expect([await labelOf('Note'), await labelOf('Address')]).toEqual(['Delete', 'Remove']);
});

it('replaces icons that the app does not have', async () => {
  // The definition gives deals the icon `unicorn`, which is replaced by the general `card_sd`,
  // while the known `flag` is kept.
  const icons = await Promise.all(['leads', 'deals'].map(async (type) => (await getEntityDetails(type)).icon));
  expect(icons).toEqual(['flag', 'card_sd']);
});

it('returns no layout, or rejects with a code, if something is missing', async () => {
  // A missing view isn't an error: callers get an empty object and must check for it. Lack of
  // access and an unknown type reject with different codes, and an unknown child rejects without
  // any value.
  expect(await getLayout('leads', 'Mobile.Detail')).toEqual({});
  await expect(getLayout('interactions', 'Mobile.List')).rejects.toBe('VKM-101');
  await expect(getLayout('unknown', 'Mobile.List')).rejects.toBe('VKM-201');
  await expect(getChildLayout('leads', 'Unknown', 'Mobile.List')).rejects.toBeUndefined();
});

it('returns the default order of a type for sorting related records', async () => {
  // The order itself has no name, so the label must come from the attribute in its `columnName`.
  const expected = { name: 'Name', direction: 'desc', label: 'Name' };
  expect(await getDefaultSortAttributeForRelated('deals')).toEqual(expected);
});
