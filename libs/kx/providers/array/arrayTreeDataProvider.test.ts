/*
 * Checks a provider for nested rows: looking up keys and child rows on every level, and reporting
 * changes of any level through the listeners of the whole tree. The tests share a small tree of
 * two levels and read it with keysBelow, either directly or through a view that maps the keys.
 */
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import type { MutationDetail } from 'kxs/kxdataprovider';
import { type ObservableArray, observableArray } from 'kxs/kxobservable';
import { TreeDataProviderView } from 'kxs/kxtreedataproviderview';
import { expect, it } from 'vitest';

interface Unit {
  readonly id: string;
  readonly children?: readonly Unit[] | ObservableArray<Unit>;
}

/**
 * Returns null if the tree has no provider for the child rows, which differs from an empty list of
 * keys.
 */
const keysBelow = async (
  tree: ArrayTreeDataProvider<Unit> | TreeDataProviderView<Unit>,
  parentKey: unknown,
): Promise<unknown> => {
  const found = await tree.getChildDataProvider(parentKey)?.fetchByOffset({ offset: 0 });
  return found?.results.map(({ metadata }) => metadata.key) ?? null;
};

/**
 * North has observable children and South a plain array, so both kinds are read. The observable
 * one is returned too, so that a test can change a lower level directly.
 */
const createUnits = () => {
  const north = observableArray<Unit>([{ id: 'Hamburg' }, { id: 'Kiel' }]);
  const units = observableArray<Unit>([
    { id: 'North', children: north },
    { id: 'South', children: [{ id: 'Ulm' }] },
  ]);
  return { north, units };
};

it.each([
  { keyAttributes: 'id', keys: ['North', 'Hamburg', 'South'] },
  { keyAttributes: undefined, keys: [0, 2, 1] },
])(
  'a tree returns the rows below a row, and finds keys on every level (key field: $keyAttributes)',
  async ({ keyAttributes, keys }) => {
    const tree = new ArrayTreeDataProvider<Unit>(createUnits().units, { keyAttributes });
    // Rome doesn't exist and must be missing from the results without affecting the other keys.
    const { results } = await tree.fetchByKeys({ keys: new Set([...keys, 'Rome']) });
    expect([...results].map(([key, { data }]) => [key, data.id])).toEqual([
      [keys[0], 'North'],
      [keys[1], 'Hamburg'],
      [keys[2], 'South'],
    ]);
    expect(await keysBelow(tree, keys[0])).toContain(keys[1]);
    expect(await keysBelow(tree, keys[1])).toBe(null);
  },
);

it('a tree reports changes on any level, with the parent keys', () => {
  const { north, units } = createUnits();
  const tree = new ArrayTreeDataProvider<Unit>(units, { keyAttributes: 'id' });
  const details: MutationDetail<unknown, Unit>[] = [];
  tree.addEventListener('mutate', ({ detail }) => detail && details.push(detail));
  north.push({ id: 'Bremen' });
  // Keeps the object of North, so only the second row differs. Ulm and Köln go and come with their
  // parents and aren't listed in the event.
  units.value = [...units.value.slice(0, 1), { id: 'West', children: [{ id: 'Köln' }] }];
  const events = details.map(({ remove, add }) =>
    [remove, add].map((part) => part && [[...part.keys], part.parentKeys, part.indexes]),
  );
  // Indexes count within a level: Bremen is third below North, hence 2. A parent key of null
  // stands for the top level.
  expect(events).toEqual([
    [undefined, [['Bremen'], ['North'], [2]]],
    [
      [['South'], [null], [1]],
      [['West'], [null], [1]],
    ],
  ]);
});

it('a view of a tree translates keys on every level', async () => {
  // Without a key field, the tree itself uses numbers as keys. North is a key only in the view,
  // which has to translate it to find the child rows.
  const tree = new ArrayTreeDataProvider<Unit>(createUnits().units);
  const view = new TreeDataProviderView(tree, {
    dataMapping: { mapFields: ({ data }) => ({ data, metadata: { key: data.id } }) },
  });
  await view.fetchByOffset({ offset: 0 });
  expect(await keysBelow(view, 'North')).toEqual(['Hamburg', 'Kiel']);
});

it('accepts rows of which only some have the property "children"', async () => {
  // The inner row has no children property, so its type differs from that of the outer row, and
  // the constructor has to accept both.
  const tree = new ArrayTreeDataProvider([{ id: 'North', children: [{ id: 'Kiel' }] }], { keyAttributes: 'id' });
  const found = await tree.getChildDataProvider('North')?.fetchByOffset({ offset: 0 });
  expect(found?.results.map(({ data }) => data.id)).toEqual(['Kiel']);
});
