/*
 * Tests, on real charts, what the application's callbacks receive and how their answers turn into
 * labels. The first test compares the context of a pie item with that of the combined slice; the
 * others let a label callback answer or fail.
 */
import { Chart, type ChartOptions } from 'kxs/kxchart-toolkit';
import { afterEach, expect, it, vi } from 'vitest';
import { Logger } from '../../../kernel/logger.ts';
import { useDrawing } from '../../../testing/drawing.testing.ts';
import { getDataContext } from './contexts.ts';
import { getDataLabel } from './dataLabels.ts';

const drawing = useDrawing();

afterEach(() => vi.restoreAllMocks());

function chartOf(options: ChartOptions): Chart {
  const chart = new Chart(drawing.context);
  chart.SetOptions({ groups: ['Jan'], ...options });
  return chart;
}

it('callbacks receive the data of an item, or of the slice that combines small ones', () => {
  const row = { amount: 5 };
  const series = [
    { id: 'won', items: [{ id: 7, value: 5, _itemData: row }] },
    { id: 'lost', items: [95] },
  ];
  // The series `won` has 5 of 100 in total, which is below the threshold of 0.1, so it ends up in
  // the combined slice. Its own context can still be requested by index.
  const chart = chartOf({ type: 'pie', otherThreshold: 0.1, series });
  expect(getDataContext(chart, 0, 0)).toMatchObject({
    id: 7,
    value: 5,
    data: { id: 7, value: 5 },
    itemData: row,
    series: 'won',
    group: 'Jan',
    totalValue: 100,
  });
  // A negative series index stands for the combined slice. It has no series behind it, hence no
  // `seriesData`.
  const other = getDataContext(chart, -1);
  expect(other).toMatchObject({ id: 'Other', series: 'Other', value: 5, group: 'Jan' });
  expect(other).not.toHaveProperty('seriesData');
});

it.each([
  { answer: () => 12.5, label: '12.5' },
  { answer: () => '', label: 'own' },
  {
    answer: () => {
      throw new Error('broken');
    },
    label: 'own',
  },
])("labels an item with the callback's result, or else with its own label: $label", ({ answer, label }) => {
  // One case throws on purpose, so error logging is muted.
  vi.spyOn(Logger, 'error').mockImplementation(() => {});
  const chart = chartOf({ series: [{ items: [{ value: 1, label: 'own' }] }], dataLabel: answer });
  expect(getDataLabel(chart, 0, 0)).toBe(label);
});
