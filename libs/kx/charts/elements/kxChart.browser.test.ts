/*
 * Tests the chart element in a browser, from its options and templates to the drawn SVG and the
 * events that it reports. Each test shows a chart on the shared test page, waits with `settle`
 * where a render must finish first, and then checks options, texts or shapes. User actions are
 * simulated with mouse events on the drawn parts, or with an event sent straight to the drawing
 * component that `findChart` returns.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { Chart } from 'kxs/kxchart-toolkit';
import { DataProviderRefreshEvent } from 'kxs/kxdataprovider';
import { expect, it, vi } from 'vitest';
import { findOwner } from '../../plx/scene/owners.ts';
import { useTestPage } from '../../testing/page.testing.ts';
import 'kxs/kxchart';

const page = useTestPage();

/**
 * Two sources and two kinds give two groups and two series, but only three bars, because Partner
 * has no Hot row. The sources are arrays, so they also cover group IDs that aren't plain strings.
 */
const rows = [
  { id: 1, source: ['Website'], kind: 'Hot', count: 6 },
  { id: 2, source: ['Website'], kind: 'Warm', count: 9 },
  { id: 3, source: ['Partner'], kind: 'Warm', count: 4 },
];

/**
 * The series template turns off the legend entries. The first test relies on this when it expects
 * that "Warm" doesn't appear in the chart's text.
 */
const template = `<kx-chart type="bar" drilling="on" hide-and-show-behavior="withRescale" x-axis.title="Source"
    value-formats.value.tooltip-label="Leads" data="[[data]]" on-kx-item-drill="[[drill]]">
  <template slot="itemTemplate" data-kx-as="item">
    <kx-chart-item value="[[item.data.count]]" group-id="[[item.data.source]]" series-id="[[item.data.kind]]">
    </kx-chart-item>
  </template>
  <template slot="seriesTemplate" data-kx-as="series">
    <kx-chart-series display-in-legend="off"></kx-chart-series>
  </template>
</kx-chart>`;

/**
 * Finds only bars with a pointer cursor, so the tests that use it turn on drilling or selection.
 */
const barsIn = (root: Element) => [...root.querySelectorAll('path[cursor="pointer"]')];
const move = { bubbles: true, clientX: 50, clientY: 50 };

it('draws rows with its templates, shows values in a tooltip, and drills on a double click', async () => {
  const drilled: unknown[] = [];
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  await page.bind(template, { data, drill: ({ detail }: CustomEvent) => drilled.push(detail) });
  await page.settle();
  // Skips the first bar and takes the second, Website and Warm with the value 9. One further bar
  // means three in all, one for each row.
  const [, bar, ...others] = barsIn(page.host);
  expect(others).toHaveLength(1);
  expect(page.host.textContent).toContain('Source');
  expect(page.host.textContent).not.toContain('Warm');

  bar?.dispatchEvent(new MouseEvent('mousemove', move));
  const tip = document.querySelector('.kx-plx-datatip');
  // The cells alternate between label and value. "Leads" comes from the tooltip label that the
  // template sets for values.
  expect([...(tip?.querySelectorAll('td') ?? [])].map((cell) => cell.textContent)).toEqual([
    'Group',
    'Website',
    'Series',
    'Warm',
    'Leads',
    '9',
  ]);
  // A browser sends two clicks before a double click, so the test does the same. The expected list
  // has one entry, so the single clicks must not drill as well.
  bar?.dispatchEvent(new MouseEvent('click', move));
  bar?.dispatchEvent(new MouseEvent('click', move));
  bar?.dispatchEvent(new MouseEvent('dblclick', move));
  expect(drilled).toEqual([expect.objectContaining({ id: 2, series: 'Warm', group: 'Website', itemData: rows[1] })]);
});

it('updates "hiddenCategories" and the axis when the user hides and shows a series in the legend', async () => {
  const chart = await page.show('<kx-chart></kx-chart>', {
    type: 'bar',
    groups: ['a', 'b'],
    series: [
      { id: 'Hot', items: [1, 2] },
      { id: 'Warm', items: [30, 40] },
    ],
    hideAndShowBehavior: 'withRescale',
  });
  // Queries the texts again on each call, so that no step works with nodes from before a render.
  const texts = () => [...chart.querySelectorAll('text')];
  const clickLegendEntry = () => {
    const entry = texts().find(({ textContent }) => textContent === 'Warm');
    entry?.dispatchEvent(new MouseEvent('click', move));
  };
  // Counts only texts made up entirely of digits as axis values, which leaves out the names of
  // groups and series.
  const getAxisValues = () =>
    texts().flatMap(({ textContent }) => (/^\d+$/.test(textContent ?? '') ? [Number(textContent)] : []));
  const before = getAxisValues();
  // The largest value is 40, so the axis must reach at least that. Without "Warm" the largest is
  // 2, and the axis must end below 4, which shows that it was scaled again.
  expect(Math.max(...before)).toBeGreaterThanOrEqual(40);
  clickLegendEntry();
  await page.settle();
  expect(chart.hiddenCategories).toEqual(['Warm']);
  expect(Math.max(...getAxisValues())).toBeLessThan(4);
  clickLegendEntry();
  await page.settle();
  expect(chart.hiddenCategories).toEqual([]);
  expect(getAxisValues()).toEqual(before);
});

/** Returns the component that drew the element's picture. */
function findChart(element: Element): Chart {
  // Starts at the owner of a drawn text and climbs through the parents until it meets the chart,
  // so the chart must have drawn at least one text.
  let node = findOwner(element.querySelector('svg text'));
  while (node && !(node instanceof Chart)) node = node.getParent();
  if (!node) throw new Error('No chart was drawn');
  return node;
}

it('stores the visible range in its options when the user has changed it, and reports each change', async () => {
  const events: unknown[] = [];
  const xAxis = { title: 'Week', viewportStartGroup: 'a' };
  const series = [{ id: 'Won', items: [1, 2, 3] }];
  const chart = await page.show('<kx-chart></kx-chart>', { type: 'bar', groups: ['a', 'b', 'c'], series, xAxis });
  for (const type of ['kxViewportChange', 'kxViewportChangeInput']) {
    chart.addEventListener(type, (event) => event instanceof CustomEvent && events.push([type, event.detail.xMin]));
  }
  const component = findChart(chart);
  // Stands for a gesture that is still going on: it is reported as input, but the axis options
  // must stay as they were.
  component.dispatchEvent({ type: 'viewportChange', complete: false, xMin: 0.2, xMax: 1.5 });
  expect(chart.xAxis).toEqual(xAxis);
  // The finished gesture replaces the start group with numbers and keeps the title, which has
  // nothing to do with the range.
  component.dispatchEvent({ type: 'viewportChange', complete: true, xMin: 0.5, xMax: 1.5 });
  expect(chart.xAxis).toEqual({
    title: 'Week',
    viewportStartGroup: null,
    viewportEndGroup: null,
    viewportMin: 0.5,
    viewportMax: 1.5,
  });
  expect(events).toEqual([
    ['kxViewportChangeInput', 0.2],
    ['kxViewportChange', 0.5],
  ]);
});

it('accepts dates as text on a time axis, and shows groups without dates by name', async () => {
  const series = [{ id: 'Won', items: [1, 2, 3] }];
  const chart = await page.show('<kx-chart x-axis.viewport-max="2026-03-05"></kx-chart>', {
    type: 'line',
    timeAxisType: 'auto',
    groups: ['2026-03-02', '2026-03-04', '2026-03-06'],
    series,
  });
  chart.setProperty('xAxis.referenceObjects', [{ value: '2026-03-03' }]);
  await page.settle();
  const { xAxis } = findChart(chart);
  // Months count from zero, so 2 is March. The dates are built in local time, and the chart must
  // read its date texts in the same way.
  const timeOf = (day: number) => new Date(2026, 2, day).getTime();
  expect([xAxis?.getViewportMax(), chart.querySelectorAll('polyline').length]).toEqual([timeOf(5), 2]);
  chart.groups = ['North', 'South', 'West'];
  // Clears the end of the range and the reference object, which were dates and don't fit groups
  // that are plain names.
  chart.xAxis = {};
  await page.settle();
  expect(chart.textContent).toContain('South');
});

it('keeps an item without an ID selected in the next render, by its series and group', async () => {
  const chart = await page.show('<kx-chart></kx-chart>', {
    type: 'bar',
    groups: ['a', 'b'],
    series: [{ id: 'Won', items: [1, 2] }],
    selectionMode: 'single',
  });
  // The items are plain numbers without IDs, so the selection can only name the second bar by its
  // series and group.
  barsIn(chart)[1]?.dispatchEvent(new MouseEvent('click', move));
  expect(chart.selection).toEqual([{ series: 'Won', group: 'b' }]);
  // Changes an option unrelated to the selection, to bring about another render.
  chart.setProperty('title', { text: 'Deals' });
  await page.settle();
  const selected = findChart(chart)
    .getChartObjPeers()
    .filter((peer) => peer.isSelected?.());
  expect(selected.map((peer) => peer.getGroup())).toEqual(['b']);
});

it('says that its data failed to load, and draws the data after a refresh', async () => {
  // Keeps the expected error out of the test's output.
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const fetch = vi.spyOn(data, 'fetchFirst').mockImplementation(() => {
    throw new Error('No network');
  });
  await page.bind(template, { data, drill: () => {} });
  await page.settle();
  expect(page.host.textContent).toContain('Couldn’t load the data');
  // Must come before the refresh event, so that the next fetch reaches the real method and not the
  // one that throws.
  fetch.mockRestore();
  log.mockRestore();
  data.dispatchEvent(new DataProviderRefreshEvent());
  await page.settle();
  expect([barsIn(page.host).length, page.host.textContent?.includes('Couldn’t')]).toEqual([3, false]);
});
