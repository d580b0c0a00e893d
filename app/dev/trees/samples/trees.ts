/*
 * Creates nested rows with values and shows them in a tree map or a sunburst. Trees are built from
 * the leaves up, because a parent's value is the sum of its children. The builders are kept by
 * name and run when a view is created, so each view gets its own rows.
 */
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import { make } from '../../make.ts';

interface Row {
  /**
   * Serves as the key in the data provider, so it must be unique in the whole tree.
   */
  readonly id: string;
  readonly label: string;
  readonly value?: number;
  readonly color?: string;
  readonly shortDesc?: string;
  readonly children?: readonly Row[];
}

const colors = Array.from({ length: 8 }, (_, index) => `var(--series-${index + 1})`);

/** Creates a row. Its value is the sum of its children, if it has any. */
function row(path: string, label: string, color: string | undefined, content: number | readonly Row[]): Row {
  const children = typeof content === 'number' ? undefined : content;
  // An empty list gives 0, and a child without a value counts as 0.
  const value = typeof content === 'number' ? content : content.reduce((sum, child) => sum + (child.value ?? 0), 0);
  const shortDesc = `${label}: ${value.toLocaleString()} €`;
  // The path keeps equal labels apart, such as the same product in two areas. A missing color or
  // list of children is left out instead of being set to undefined.
  return { id: `${path}/${label}`, label, value, shortDesc, ...(color && { color }), ...(children && { children }) };
}

const regions: Readonly<Record<string, readonly string[]>> = {
  Ireland: ['Munster', 'Leinster', 'Connacht', 'Ulster'],
  'Great Britain': ['Scotland', 'Wales', 'North West', 'South East', 'London'],
  Spain: ['Galicia', 'Catalonia', 'Andalusia'],
  Germany: ['Bavaria', 'Hesse', 'Saxony', 'Hamburg'],
};
const products = ['Cold rooms', 'Compressors', 'Spare parts', 'Service'];

/**
 * A country's areas and products share its color. The values range from 200 to 2120 in steps of
 * 120: the third product in the first area of the second country gets 200 + (37 + 106) % 17 * 120,
 * which is 1040.
 */
const sales = (): readonly Row[] => [
  row(
    '',
    'All sales',
    'var(--ink-2)',
    Object.entries(regions).map(([country, areas], index) =>
      row(
        '',
        country,
        colors[index],
        areas.map((area, position) =>
          row(
            country,
            area,
            colors[index],
            products.map((product, at) =>
              row(
                `${country}/${area}`,
                product,
                colors[index],
                200 + ((index * 37 + position * 91 + at * 53) % 17) * 120,
              ),
            ),
          ),
        ),
      ),
    ),
  ),
];

/**
 * 50 branches with 99 customers make 5,000 rows in all. The values range from 10 to 409 and look
 * random, but are the same each time: the second customer of the first branch gets 10 + 7919 %
 * 400, which is 329.
 */
const many = (): readonly Row[] =>
  Array.from({ length: 50 }, (_, group) =>
    row(
      '',
      `Branch ${group + 1}`,
      colors[group % 8],
      Array.from({ length: 99 }, (_, index) =>
        row(`b${group}`, `Customer ${index + 1}`, colors[group % 8], 10 + (((group * 99 + index) * 7919) % 400)),
      ),
    ),
  );

/**
 * Calls itself with one level less until it reaches the last row. Each level adds a small row
 * beside the deeper branch, so the value at level n is n + 1, or 21 at the top. The labels count
 * the other way, from "Level 1" at level 20 to "Level 20" at level 1.
 */
const deep = (level: number): readonly Row[] =>
  level === 0
    ? [row('deep', 'The last one', colors[0], 1)]
    : [
        row('deep', `Level ${21 - level}`, colors[level % 8], [
          ...deep(level - 1),
          row('deep', `Beside ${level}`, colors[1], 1),
        ]),
      ];

const trees: Readonly<Record<'sales' | 'many' | 'odd' | 'deep' | 'one' | 'none', () => readonly Row[]>> = {
  sales,
  many,
  // Written out without the helper, which always sets a value and so couldn't create a row without
  // one.
  odd: () => [
    { id: 'a', label: 'Refrigeration plants for creameries, cold rooms and slaughterhouses in the west', value: 30 },
    { id: 'b', label: 'مصانع الألبان', value: 12, color: colors[1] ?? '' },
    { id: 'zero', label: 'Zero', value: 0 },
    { id: 'negative', label: 'Negative', value: -4 },
    { id: 'missing', label: 'No size' },
    { id: 'tiny', label: 'Tiny', value: 0.001 },
  ],
  // The labels are counted from 21, so they start at "Level 1" only with this depth.
  deep: () => deep(20),
  one: () => [row('', 'Only one', colors[2], 5)],
  none: () => [],
};

export interface TreeSample {
  readonly tree: keyof typeof trees;
  readonly properties?: Readonly<Record<string, unknown>>;
}

const edgeCases: Readonly<Record<string, TreeSample>> = {
  '5,000 customers': { tree: 'many', properties: { selectionMode: 'none' } },
  'Zero, negative and missing sizes, long names': { tree: 'odd' },
  'Twenty levels': { tree: 'deep' },
  'One node': { tree: 'one' },
  Empty: { tree: 'none' },
};

/** Shows each sample below a heading, followed by edge cases that every tree view must handle. */
export function showTrees(
  host: HTMLElement,
  tag: 'kx-treemap' | 'kx-sunburst',
  samples: Readonly<Record<string, TreeSample>>,
): undefined {
  // The edge cases are spread last. A sample with the same title as one of them would be replaced
  // by it.
  for (const [title, { tree, properties = {} }] of Object.entries({ ...samples, ...edgeCases })) {
    const view = document.createElement(tag);
    const data = new ArrayTreeDataProvider([...trees[tree]()], { keyAttributes: 'id' });
    // The sample's properties come last, so they can also replace the data or the animation.
    view.setProperties({ data, animationOnDataChange: 'auto', ...properties });
    host.append(make('h2', { textContent: title }), view);
  }
}
