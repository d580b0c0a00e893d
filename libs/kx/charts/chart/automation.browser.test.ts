/*
 * Checks that the parts of a rendered chart can be found by name and named again from their
 * elements, and that item data and axis measurements are right. Each chart has two series and two
 * groups unless a case overrides them, so 0 and 1 are the valid indices.
 */
import { expect, it } from 'vitest';
import { Chart, type ChartOptions } from '../../ids/kxchart-toolkit.ts';
import { useDrawing } from '../../testing/drawing.testing.ts';

const drawing = useDrawing(360, 260);

function draw(options: ChartOptions): Chart {
  const chart = new Chart(drawing.context);
  drawing.context.getStage().addChild(chart);
  const data: ChartOptions = {
    groups: ['Mon', 'Tue'],
    series: [
      { id: 'a', items: [5, 3] },
      { id: 'b', items: [2, 4] },
    ],
  };
  // The options come last, so that a case can replace the default groups or series.
  chart.render({ ...data, ...options }, 360, 260);
  return chart;
}

// Each row has a title, the options, the names that must be found and those that must not. The
// unknown names include indices beyond the data, parts the chart doesn't have, and malformed
// names.
it.each<[string, ChartOptions, found: readonly string[], missing: readonly string[]]>([
  [
    'bars',
    {
      type: 'bar',
      xAxis: { title: 'Day' },
      yAxis: {
        referenceObjects: [
          { text: 'Low', value: 1 },
          { text: 'Goal', value: 3 },
        ],
      },
    },
    ['dataItem[1][0]', 'group[1]', 'xAxis:title', 'yAxis:referenceObject[1]', 'legend:section[0]:item[1]', 'plotArea'],
    [
      'dataItem[2][0]',
      'dataItem[0][7]',
      'yAxis:title',
      'y2Axis:title',
      'tooltip',
      'xAxis:referenceObject[0]',
      'a:b',
      '',
    ],
  ],
  ['lines without a legend', { type: 'line', legend: { rendered: 'off' } }, ['series[1]'], ['series[2]', 'legend:x']],
  [
    'a pie',
    { type: 'pie', pieCenter: { label: '14' } },
    ['dataItem[1]', 'pieCenterLabel'],
    ['xAxis:title', 'group[0]'],
  ],
  ['a funnel', { type: 'funnel' }, ['dataItem[0]'], ['dataItem[3]', 'pieCenterLabel']],
])(
  'finds the parts of a chart by their sub-IDs, and returns the same sub-IDs for them: %s',
  (_what, options, existingIds, unknownIds) => {
    const automation = draw(options).getAutomation();
    // Goes from name to element and back. A part that isn't found passes null on, so the failure
    // shows up at its position in the list.
    const names = existingIds.map((name) =>
      automation.getSubIdForDomElement(automation.getDomElementForSubId(name) ?? null),
    );
    expect(names).toEqual(existingIds);
    expect(unknownIds.filter((name) => automation.getDomElementForSubId(name))).toEqual([]);
  },
);

it('returns the data of an item, and the bounds and preferred size of an axis', () => {
  const chart = draw({ type: 'bar', selectionMode: 'single', selection: [{ series: 'b', group: 'Tue' }] });
  const automation = chart.getAutomation();
  // Series 1 and group 1 are "b" and "Tue", with the value 4, which is also the selected item.
  expect(automation.getDataItem(1, 1)).toMatchObject({ value: 4, series: 'b', group: 'Tue', selected: true });
  expect(automation.getDataItem(1, 2)).toBeUndefined();
  const space = chart.__getPlotAreaSpace();
  const axis = automation._getAxis('x');
  // The x-axis lies below the plot area, so its top edge can't be above the plot area's bottom
  // edge.
  expect(axis?.bounds.y).toBeGreaterThanOrEqual(space.y + space.h);
  const before = chart.xAxis?.getCoordAt(1);
  expect(axis?.getPreferredSize(100, 200).height).toBeGreaterThan(10);
  // Measuring must not lay out the displayed axis again, so the second group keeps its exact
  // coordinate.
  expect(chart.xAxis?.getCoordAt(1)).toBe(before);
});
