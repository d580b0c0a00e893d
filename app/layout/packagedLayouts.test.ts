/*
 * Runs the layout functions on the app's real application definition, so an edit to that data that
 * would leave a screen without its expected sections fails here. Before each test, the definition,
 * a sales user and the user's privileges go into the services; the tests then ask getLayout and
 * getChildLayout for layouts and compare the kinds of the sections. The test about offline values
 * reads the definition directly instead.
 */
import { applicationDefinition } from 'definition';
import { beforeEach, expect, it } from 'vitest';
import { services } from 'vkcore';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import type { LayoutTemplate, NoLayout } from './layoutTemplate.ts';
import { getChildLayout, getLayout, ViewTypes } from './viewConstructor.ts';

const definition = applicationDefinition();
/**
 * The tables of `it.each` are needed while tests are registered, which is before `beforeEach`
 * runs, so the features come straight from the definition.
 */
const features = definition.features;
useOfflineApp();

beforeEach(() => {
  services.MetadataProviderFactory.setDefaultAppDefinitionProvider({ getDefaultAppDefinition: async () => definition });
  services.UserSettingsProvider.getInstance().setUserSettings({
    UserName: 'kim',
    UserRoles: 'REP',
    ProfileOptions: '',
  });
  // The user gets every privilege that the definition lists. Otherwise a type could be refused for
  // lack of access, and the test would say nothing about its layouts.
  services.AccessControlProvider.getInstance().setUserAccess({ privileges: definition.connections.privileges });
});

const isForm = ({ type }: { readonly type: string }) => type === ViewTypes.EDIT;
/**
 * A view without a matching layout gives an empty object instead of an array. It becomes an empty
 * list here, so that `slice` and `filter` work in both cases.
 */
const kindsOf = (layout: LayoutTemplate | NoLayout | undefined) =>
  Array.isArray(layout) ? layout.map(({ kind }) => kind) : [];

it.each(features)(
  'the application definition has layouts of $featureRestResource for every view',
  async ({ featureRestResource, children, views }) => {
    for (const viewType of [ViewTypes.LIST, ViewTypes.PICKER, ViewTypes.SEARCH, ViewTypes.HOME] as const) {
      const [card] = await getLayout(featureRestResource, viewType);
      expect(card, viewType).toMatchObject({ kind: 'card', primaryItem: { label: expect.any(String) } });
    }
    const page = await getLayout(featureRestResource, ViewTypes.DETAIL);
    expect(kindsOf(page).slice(0, 2)).toEqual(['card', 'collection']);
    // Company news isn't shown as a child collection.
    const collections = children.filter(({ name }) => name !== 'Lumafact');
    expect(kindsOf(page).filter((kind) => kind === 'child')).toHaveLength(collections.length);
    const form = await getLayout(featureRestResource, ViewTypes.EDIT);
    // A feature without an edit view must give no sections at all. With one, the form has to start
    // with a collection, and what follows is left open.
    expect(kindsOf(form).slice(0, 1)).toEqual(views.some(({ type }) => type === ViewTypes.EDIT) ? ['collection'] : []);
    for (const { name } of collections) {
      expect(kindsOf(await getChildLayout(featureRestResource, name, ViewTypes.LIST)), name).toEqual(['card']);
      expect(kindsOf(await getChildLayout(featureRestResource, name, ViewTypes.EDIT)), name).toEqual(['collection']);
    }
  },
);

it.each(['accounts', 'contacts', 'opportunities', 'leads', 'tasks'])(
  'lists of %s load all values that forms edit, so that forms also show them offline',
  (resource) => {
    const [form] = features.find((each) => each.featureRestResource === resource)?.views.filter(isForm) ?? [];
    const type = definition.typeLib.types.find((each) => each.type.resourceName === resource)?.type;
    const edited = form?.layouts.flatMap(({ fieldSets }) => fieldSets.flatMap(({ fields }) => fields)) ?? [];
    // The fields of the list shape stand for what a list loads. They may include more than the
    // form edits, in any order, because `arrayContaining` ignores extras.
    const listed = type?.shapes.find(({ viewType }) => viewType === 'list')?.fields.map(({ id }) => id);
    const isPicture = (field: object) => 'selectedDisplayType' in field && field.selectedDisplayType === 'avatar';
    const values = edited.filter((field) => !isPicture(field));
    expect(listed).toEqual(expect.arrayContaining(values.map(({ name }) => name)));
  },
);

it('shows the closing dates of products by month in lists, and by day in forms', async () => {
  const findField = async (viewType: typeof ViewTypes.LIST | typeof ViewTypes.EDIT) => {
    const [layout] = await getChildLayout('opportunities', 'ChildRevenue', viewType);
    // A form keeps its fields in `items`, while a card has one property for each slot. The card's
    // values also include plain strings such as its `kind`, so the search below skips everything
    // that isn't an object.
    const fields = layout?.kind === 'collection' ? layout.items : Object.values(layout ?? {});
    return fields.find((field) => typeof field === 'object' && field?.name === 'EffectiveDate');
  };
  expect(await findField(ViewTypes.LIST)).toMatchObject({ rawDisplayType: 'monthDateYearLong', bucketize: true });
  expect(await findField(ViewTypes.EDIT)).toMatchObject({ rawDisplayType: 'date' });
});

it.each([
  ['opportunities', 'OpportunityContact'],
  ['appointments', 'ActivityContact'],
  ['appointments', 'ActivityAssignee'],
])('in %s, users fill %s by choosing existing records instead of typing', async (type, name) => {
  const page = await getLayout(type, ViewTypes.DETAIL);
  const sections = Array.isArray(page) ? page : [];
  const section = sections.find((each) => each.kind === 'child' && each.child.name === name);
  expect(section).toMatchObject({ child: { props: { relationship: 'M2M' } } });
});
