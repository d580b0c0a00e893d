/*
 * Renders the visualization components in a real browser and checks what users and automated tests
 * get from them: drawn texts, parts found by name, and the selection after a click. Tables of
 * cases run the same check on many components. Except for the template case, each test creates its
 * element with `show`, which returns once the page has settled. The row helpers freeze their
 * records, so a component that writes to one fails here. Tests that change data during a click
 * depend on timing: the change must come after the press and before the release.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import { useTestPage } from 'kxs/kxtestpage';
import { afterEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'kxs/kxchart';
import 'kxs/kxdiagram';
import 'kxs/kxgantt';
import 'kxs/kxgauge';
import 'kxs/kxnbox';
import 'kxs/kxsunburst';
import 'kxs/kxthematicmap';
import 'kxs/kxtimeline';
import 'kxs/kxtreemap';
import type { SubIdLocator } from '../widget/baseComponent.ts';
import { getNodeBySubId, getSubIdByNode } from '../widget/componentAccess.ts';

const page = useTestPage();

/** Stores often freeze their records to prevent accidental changes. */
const freeze = (rows: readonly object[]) => rows.map((row) => Object.freeze({ ...row }));
/**
 * Modules run in strict mode, so writing to a frozen row throws. Only the row itself is frozen,
 * not nested objects such as its `tasks`. The attribute `id` becomes the key, which is what
 * `selection` contains later.
 */
const rowsOf = (...rows: readonly object[]) => new ArrayDataProvider(freeze(rows), { keyAttributes: 'id' });
const treeOf = (...rows: readonly object[]) => new ArrayTreeDataProvider(freeze(rows), { keyAttributes: 'id' });
/**
 * Finds only SVG text elements, in document order. Labels drawn as HTML wouldn't be included.
 */
const textsIn = (root: Element) => [...root.querySelectorAll('text')].map((text) => text.textContent);

/**
 * Lies within `range`, so that tasks and items with these dates are in the visible period.
 */
const time = { start: '2026-03-02', end: '2026-03-20' };
const range = { start: '2026-03-01', end: '2026-03-28', minorAxis: { scale: 'weeks' } };
/**
 * A grid with a single cell. `cell` refers to its row and column by their ids.
 */
const grid = { rows: [{ id: 'high' }], columns: [{ id: 'low' }] };
const cell = { row: 'high', column: 'low' };
/**
 * A triangle that contains the point (8, 7), where the second marker is placed.
 */
const corners = [
  [0, 0],
  [10, 0],
  [10, 10],
];
const area = { type: 'Feature', id: 'A', geometry: { type: 'Polygon', coordinates: [corners] } };
const map = { mapProvider: { geo: { type: 'FeatureCollection', features: [area] } }, labelDisplay: 'on' };

interface DiagramNodes {
  getNodeCount(): number;
  getNodeByIndex(index: number): { setPosition(point: object): void };
}
/**
 * Places the nodes in a line, 60 apart, so the third one is at x = 120.
 */
const layout = (nodes: DiagramNodes) => {
  for (let index = 0; index < nodes.getNodeCount(); index++) {
    nodes.getNodeByIndex(index).setPosition({ x: index * 60, y: 0 });
  }
};

/**
 * Sets the properties before the element is attached, so that its first rendering already has the
 * data.
 */
async function show(tag: string, properties: object): Promise<HTMLElement> {
  const element = Object.assign(document.createElement(tag), properties);
  page.host.append(element);
  await page.settle();
  return element;
}

// The spy on `console.error` would otherwise keep swallowing the errors of later tests.
afterEach(() => {
  vi.restoreAllMocks();
});

/**
 * Typical values of CRM records: numbers as text and text as numbers, unknown names, and a single value instead of a
 * list.
 */
const oddValues = {
  borderRadius: 4,
  categories: 'north',
  color: 7,
  description: 12,
  icon: 'star',
  itemType: 'meeting',
  labelDisplay: 'loud',
  labelPosition: 'nowhere',
  progress: 40,
  secondaryLabel: 3,
  shortDesc: 5,
  svgClassName: 9,
  type: 'call',
};
/**
 * Has its text both as `label` and as `title`, so the same row suits components that read either
 * of them.
 */
const normalRow = { id: 1, label: 'Plan', title: 'Plan' };
/**
 * The text is a number here. The test looks for it as drawn text that begins with "2026".
 */
const oddRow = { ...oddValues, id: 2, label: 2026, title: 2026 };
/**
 * Serves as the `format` function of a converter, to show that a tick label that can't be
 * formatted doesn't stop the chart from drawing its items.
 */
const fail = () => {
  throw new Error('No such value');
};
/** None of these values can be converted. */
const invalidRow = { ...oddValues, id: 3, label: {}, value: 'much', start: 'soon', x: 'east', row: 'none' };

// Each case has a tag, a name for the way the records are passed, and the properties. Most of the
// difficulty lies in mixing the rows: one that can't be drawn must not take the normal and the odd
// one with it.
it.each<[string, string, object]>([
  [
    'kx-chart',
    'data',
    { data: rowsOf({ ...normalRow, value: 3 }, { ...oddRow, value: '4' }, { ...invalidRow, items: [null] }) },
  ],
  [
    'kx-chart',
    'data on a time axis',
    {
      type: 'line',
      timeAxisType: 'enabled',
      data: rowsOf(
        invalidRow,
        { ...normalRow, value: 3, groupId: time.start },
        { ...oddRow, value: '4', groupId: time.end },
      ),
    },
  ],
  [
    'kx-chart',
    'series',
    {
      groups: ['a', 'b', 'c'],
      series: [{ items: [{ ...normalRow, value: 3 }, { ...oddRow, value: '4' }, invalidRow] }],
    },
  ],
  [
    'kx-chart',
    'series with gaps and a converter that fails',
    {
      groups: ['a', 'b', 'c'],
      series: [
        null,
        { items: 'none' },
        {
          items: [
            { ...normalRow, value: 3 },
            { ...oddRow, value: 4 },
            { label: {}, value: 5 },
          ],
        },
      ],
      yAxis: {
        referenceObjects: [null, { value: 'much' }, { items: [null] }],
        tickLabel: { converter: { format: fail } },
      },
      legend: { sections: [null, { items: null }, { items: [null, { text: 3 }] }] },
    },
  ],
  [
    'kx-gantt',
    'taskData',
    { ...range, taskData: rowsOf({ ...normalRow, ...time }, { ...oddRow, ...time }, invalidRow) },
  ],
  [
    'kx-gantt',
    'rowData',
    {
      ...range,
      rowData: rowsOf({ id: 1, label: 8, tasks: [normalRow, oddRow].map((task) => ({ ...task, ...time })) }),
    },
  ],
  [
    'kx-timeline',
    'data',
    { ...range, data: rowsOf({ ...normalRow, start: time.start }, { ...oddRow, start: time.start }) },
  ],
  [
    'kx-timeline',
    'series',
    { ...range, series: [{ items: [normalRow, oddRow].map((item) => ({ ...item, start: time.start })) }] },
  ],
  ['kx-treemap', 'data', { data: treeOf({ ...normalRow, value: 3 }, { ...oddRow, value: '4' }, invalidRow) }],
  ['kx-sunburst', 'data', { data: treeOf({ ...normalRow, value: 3 }, { ...oddRow, value: '4' }, invalidRow) }],
  ['kx-nbox', 'data', { ...grid, data: rowsOf({ ...normalRow, ...cell }, { ...oddRow, ...cell }, invalidRow) }],
  ['kx-diagram', 'nodeData', { layout, nodeData: rowsOf(normalRow, oddRow, invalidRow) }],
  ['kx-diagram', 'nodes', { layout, nodes: [normalRow, oddRow, invalidRow] }],
  [
    'kx-thematic-map',
    'markerData',
    { ...map, markerData: rowsOf({ ...normalRow, x: 1, y: 1 }, { ...oddRow, x: '8', y: 7 }, invalidRow) },
  ],
  [
    'kx-thematic-map',
    'markers',
    { ...map, markers: [{ ...normalRow, x: 1, y: 1 }, { ...oddRow, x: '8', y: 7 }, invalidRow] },
  ],
])('%s draws odd records of "%s" as well as possible, and the others normally', async (tag, _, properties) => {
  // A component may format the number 2026 with a separator, as "2,026". Without its comma it
  // matches like the plain text.
  const texts = textsIn(await show(tag, properties)).map((text) => text?.replace(',', ''));
  // Other texts, such as those of an axis, are allowed. The pattern is open at the end because a
  // component may add something after the label. Nothing is expected of the invalid rows.
  expect(texts).toEqual(expect.arrayContaining(['Plan', expect.stringMatching(/^2026/)]));
});

it('kx-nbox draws its rows as described by a template', async () => {
  // The template has to be a child of the element, so this test passes markup instead of using
  // `show`. `data-kx-as` gives the name under which the expression reaches the record:
  // `item.data.name` is "Ann".
  const element = await page.show(
    `<kx-nbox>
      <template slot="nodeTemplate" data-kx-as="item">
        <kx-nbox-node label="[[item.data.name]]" row="high" column="low"></kx-nbox-node>
      </template>
    </kx-nbox>`,
    { ...grid, data: rowsOf({ id: 1, name: 'Ann' }) },
  );
  expect(textsIn(element)).toContain('Ann');
});

/**
 * Gets the context of an item and returns an object whose `insert` is the element to draw.
 */
type Renderer = (context: object) => object;

// Each case has two items, so that one is left to be drawn after the renderer has failed for the
// other. The function puts the renderer into the property where the component expects it.
it.each<[string, (renderer: Renderer) => object]>([
  [
    'kx-gantt',
    (renderer) => ({ ...range, taskData: rowsOf({ id: 1, ...time }, { id: 2, ...time }), taskContent: { renderer } }),
  ],
  [
    'kx-timeline',
    (itemBubbleContentRenderer) => ({
      ...range,
      data: rowsOf({ id: 1, start: time.start }, { id: 2, start: time.start }),
      itemBubbleContentRenderer,
    }),
  ],
  ['kx-treemap', (renderer) => ({ data: treeOf({ id: 1, value: 3 }, { id: 2, value: 3 }), nodeContent: { renderer } })],
  ['kx-diagram', (renderer) => ({ layout, nodeData: rowsOf({ id: 1 }, { id: 2 }), nodeContent: { renderer } })],
  [
    'kx-thematic-map',
    (renderer) => ({
      ...map,
      markers: [
        { id: 1, x: 1, y: 1 },
        { id: 2, x: 8, y: 7 },
      ],
      renderer,
    }),
  ],
])("%s draws the other items if an application's renderer fails for one", async (tag, createProperties) => {
  // Records the calls and keeps the expected error out of the test output.
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  let isFirst = true;
  const element = await show(
    tag,
    createProperties(() => {
      // Only the very first call fails. If a component calls the renderer again for the same item,
      // it succeeds.
      if (isFirst) {
        isFirst = false;
        throw new Error('No such field');
      }
      // Needs the SVG namespace. `createElement` would make an unknown HTML element that isn't
      // drawn as a circle.
      const insert = document.createElementNS('http://www.w3.org/2000/svg', 'circle');
      insert.classList.add('own');
      return { insert };
    }),
  );
  // Doesn't require an exact number, since a repeated call may also draw the item that failed at
  // first.
  expect(element.querySelectorAll('.own').length).toBeGreaterThan(0);
  // The error must be reported, not silently dropped, and must not be repeated for the same
  // failure.
  expect(log).toHaveBeenCalledOnce();
});

// Cases without a locator check only how the component itself is found.
it.each<[string, object, SubIdLocator | undefined]>([
  ['kx-chart', { data: rowsOf({ id: 1, value: 3 }) }, { subId: 'kx-chart-item', seriesIndex: 0, itemIndex: 0 }],
  ['kx-rating-gauge', { value: 3 }, { subId: 'item[1]' }],
  ['kx-nbox', { ...grid, data: rowsOf({ id: 1, ...cell }) }, { subId: 'kx-nbox-node', id: 1 }],
  [
    'kx-gantt',
    { ...range, taskData: rowsOf({ id: 1, ...time }) },
    { subId: 'kx-gantt-taskbar', rowIndex: 0, index: 0 },
  ],
  [
    'kx-timeline',
    { ...range, data: rowsOf({ id: 1, start: time.start }) },
    { subId: 'kx-timeline-item', seriesIndex: 0, itemIndex: 0 },
  ],
  ['kx-thematic-map', { ...map, markers: [{ id: 1, x: 1, y: 1 }] }, { subId: 'kx-thematicmap-marker', index: 0 }],
  ...['spark-chart', 'led-gauge', 'status-meter-gauge', 'diagram', 'treemap', 'sunburst'].map(
    (name): [string, object, undefined] => [`kx-${name}`, {}, undefined],
  ),
])('lets automated tests find %s and its parts by name', async (tag, properties, locator) => {
  const element = await show(tag, properties);
  // An empty locator stands for the component itself, and an unknown name gives `null`.
  expect([getNodeBySubId(element, {}), getNodeBySubId(element, { subId: 'none' })]).toEqual([element, null]);
  if (!locator) return;
  const part = getNodeBySubId(element, locator);
  // Goes there and back: the node found by the locator must lead to the same locator again. If the
  // node is missing or outside the component, the expression is `false`, which doesn't equal the
  // locator either.
  expect(part instanceof Node && element.contains(part) && getSubIdByNode(element, part)).toEqual(locator);
});

/**
 * Equal values give the items equal shares, so that the first one is large enough to be clicked in
 * a treemap or sunburst.
 */
const plan = (id: number) => ({ id, label: `Plan ${id}`, value: 5 });
type Plan = ReturnType<typeof plan>;

/** The locator or selector finds the first item. */
it.each<[tag: string, (rows: readonly Plan[]) => object, locator: SubIdLocator | string]>([
  ['kx-chart', (rows) => ({ data: rowsOf(...rows) }), { subId: 'kx-chart-item', seriesIndex: 0, itemIndex: 0 }],
  [
    'kx-gantt',
    (rows) => ({ ...range, taskData: rowsOf(...rows.map((row) => ({ ...row, ...time }))) }),
    { subId: 'kx-gantt-taskbar', rowIndex: 0, index: 0 },
  ],
  [
    'kx-timeline',
    (rows) => ({ ...range, data: rowsOf(...rows.map((row) => ({ ...row, start: time.start }))) }),
    { subId: 'kx-timeline-item', seriesIndex: 0, itemIndex: 0 },
  ],
  ['kx-treemap', (rows) => ({ data: treeOf(...rows) }), 'rect'],
  ['kx-sunburst', (rows) => ({ data: treeOf(...rows) }), 'path:nth-of-type(2)'],
  ['kx-nbox', (rows) => ({ ...grid, data: rowsOf(...rows.map((row) => ({ ...row, ...cell }))) }), 'text'],
  ['kx-diagram', (rows) => ({ layout, nodeData: rowsOf(...rows) }), 'text'],
  [
    'kx-thematic-map',
    (rows) => ({ ...map, markerData: rowsOf(...rows.map((row, index) => ({ ...row, x: 1 + index, y: 1 }))) }),
    { subId: 'kx-thematicmap-marker', index: 0 },
  ],
])(
  '%s selects the pressed item even if new data moves it before the pointer is released',
  async (tag, create, locator) => {
    const rows = [plan(1), plan(2), plan(3)];
    const element = await show(tag, { selectionMode: 'single', ...create(rows) });
    // A locator goes through the component's own lookup, a string through a CSS selector. Anything
    // that isn't an element counts as not found.
    const findFirst = () => {
      const part = typeof locator === 'string' ? element.querySelector(locator) : getNodeBySubId(element, locator);
      return part instanceof Element ? part : undefined;
    };
    // Changes the order from 1, 2, 3 to 4, 3, 2, 1. Item 1 moves from the first place to the last,
    // and the new item 4 takes the place under the pointer. `toReversed` leaves `rows` as it is.
    const change = () => Object.assign(element, create([plan(4), ...rows.toReversed()]));
    // The new data arrives 30 ms after the press, while the click below holds the button for 300
    // ms. A shorter hold could end before the items have moved, and the test would prove nothing.
    element.addEventListener('pointerdown', () => setTimeout(change, 30), { once: true });
    await userEvent.click(findFirst() ?? element, { delay: 300, force: true });
    await page.settle();
    // The key of the pressed item, not 4, which is under the pointer at the release. `Reflect.get`
    // is used because the type `HTMLElement` has no `selection`.
    expect(Reflect.get(element, 'selection')).toEqual([1]);
  },
);

it('selects a slice by its label, even if the label moves out of the slice before the pointer is released', async () => {
  // The two values add up to 100, so `value` is also the percentage of the first slice.
  const slices = (value: number) => ({ data: rowsOf({ id: 1, value }, { id: 2, value: 100 - value }) });
  const element = await show('kx-chart', { type: 'pie', selectionMode: 'single', ...slices(40) });
  // The first slice has 40 of 100, which its label shows as "40.0%". The other one shows a
  // different percentage, so the text identifies the slice.
  const label = [...element.querySelectorAll('text')].find(({ textContent }) => textContent === '40.0%');
  // Shrinks the pressed slice from 40% to 1% while the button is still down.
  element.addEventListener('pointerdown', () => setTimeout(() => Object.assign(element, slices(1)), 30), {
    once: true,
  });
  await userEvent.click(label ?? element, { delay: 300, force: true });
  await page.settle();
  // The text "1.00%" proves that the new data has been drawn. Otherwise the test could pass
  // without the slice ever changing.
  expect([textsIn(element).includes('1.00%'), Reflect.get(element, 'selection')]).toEqual([true, [1]]);
});
