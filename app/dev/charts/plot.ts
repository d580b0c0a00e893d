/*
 * Describes what can appear inside a plot area: bars, lines, areas, points, ranges, stock prices
 * and box plots, with gaps, selections and reference objects. Most data is written out, while the
 * larger series are computed by formulas without randomness, so the charts look the same on each
 * load. The finished table goes to `drawSamples`.
 */
import type { ChartOptions } from 'kxs/kxchart-toolkit';
import type { Piece } from '../piece.ts';
import { drawSamples } from './samples/drawSamples.ts';

/**
 * Items belong to months by position, and a null keeps its place. In "Lines with gaps", the value
 * for "Jan" has a null on both sides, so it stands alone with no neighbor to connect to. In the
 * bars above and below zero, "Won" has a real 0 in "Dec" but no value in "Feb".
 */
const months = ['Oct', 'Nov', 'Dec', 'Jan', 'Feb', 'Mar'];
/**
 * Adds a small, fast ripple to a slow wave that repeats about every 251 points. Results stay
 * between 0.75 and 3.25 times `height`, so a height of 20 gives values from 15 to 65, beginning
 * with 40.
 */
const wave = (count: number, height: number) =>
  Array.from({ length: count }, (_, index) => height * (2 + Math.sin(index / 40) + Math.sin(index * 1.7) / 4));
/**
 * Each entry becomes a sample of its own in the table below, such as "Areas, curved". All five
 * share the same data, including the gap in "Dec", so only the shape of the line differs.
 */
const lineTypes = ['stepped', 'centeredStepped', 'segmented', 'centeredSegmented', 'curved'] as const;

/**
 * Selections find an item by the names of its series and group, so renaming either one loses the
 * selection. Ranges are derived from their lower end: in "Spread" with the target line, the
 * distance grows from 12 to 22, from 10–22 in "Oct" to 12–34 in "Mar". The labels of the range
 * bars repeat the formula of `high` and have to change with it. A box plot with `low` 10 gets
 * quartiles at 18, 23 and 32, `high` 43 and a single item beyond it at 52; the offsets have to
 * keep rising to preserve that order.
 */
const samples: Readonly<Record<string, ChartOptions>> = {
  'Animated bars and a line': {
    type: 'combo',
    animationOnDisplay: 'auto',
    groups: months,
    series: [
      { name: 'Deals won', type: 'bar', items: [4, 6, 3, 7, 5, 8] },
      { name: 'Revenue', type: 'line', assignedToY2: 'on', items: [74, 118, 60, 140, 128, 165] },
    ],
  },
  'Bars above and below zero, one selected': {
    type: 'bar',
    selectionMode: 'single',
    selection: [{ series: 'Won', group: 'Jan' }],
    groups: months,
    series: [
      { name: 'Won', items: [37, 52, 0, 87, null, 64] },
      { name: 'Lost', items: [-12, -37, -20, -8, -25, -16] },
    ],
  },
  'Stacked, one selected, with labels and totals': {
    type: 'bar',
    orientation: 'horizontal',
    stack: 'on',
    stackLabel: 'on',
    selectionMode: 'single',
    selection: [{ series: 'Warm', group: 'Trade fair' }],
    // Uses the plain number as the label, for example 7 for "Warm" at "Trade fair". The stack
    // there totals 4 + 7 = 11.
    dataLabel: ({ value }: { value?: number }) => value,
    groups: ['Website', 'Trade fair', 'Partner', 'Service engineer'],
    series: [
      { name: 'Hot', items: [6, 4, 3, 5] },
      { name: 'Warm', items: [9, 7, 2, 4] },
    ],
  },
  'Lines with gaps': {
    type: 'line',
    groups: months,
    series: [
      { name: 'This year', items: [92, 118, null, 140, null, 166] },
      { name: 'Last year', items: [80, 96, 102, 88, null, null] },
    ],
  },
  'Stacked areas with a gap': {
    type: 'area',
    stack: 'on',
    groups: months,
    series: [
      { name: 'Cold rooms', items: [220, 260, 310, 290, 380, 420] },
      { name: 'Compressors', items: [180, 210, null, 260, 300, 340] },
    ],
  },
  ...Object.fromEntries(
    lineTypes.map((lineType) => [
      `Areas, ${lineType}`,
      {
        type: 'area',
        stack: 'on',
        styleDefaults: { lineType },
        groups: months,
        series: [
          { name: 'One', items: [20, 26, null, 29, 38, 42] },
          { name: 'Two', items: [18, 21, 12, 26, 30, 34] },
        ],
      },
    ]),
  ),
  'Ranges, with a target line and a highlighted area': {
    type: 'area',
    groups: months,
    yAxis: {
      referenceObjects: [
        { type: 'line', value: 30, text: 'Target', color: 'var(--fail)', lineStyle: 'dashed', location: 'front' },
        { type: 'area', low: 5, high: 12, text: 'Usual', color: 'var(--done)' },
      ],
    },
    xAxis: { referenceObjects: [{ type: 'line', value: 3, text: 'Today' }] },
    series: [{ name: 'Spread', items: [10, 12, 8, 14, 16, 12].map((low, at) => ({ low, high: low + 12 + 2 * at })) }],
  },
  'Range bars with labels': {
    type: 'bar',
    groups: months,
    series: [
      {
        name: 'Spread',
        items: [10, 12, 8, 14, 16, 12].map((low, at) => ({ low, high: low + 22 + at, label: [low, low + 22 + at] })),
      },
    ],
  },
  '5,000 points': {
    type: 'line',
    groups: Array.from({ length: 5000 }, (_, index) => `${index}`),
    series: [{ name: 'Temperature', items: wave(5000, 20) }],
  },
  '1,000 bars': {
    type: 'bar',
    groups: Array.from({ length: 1000 }, (_, index) => `${index}`),
    series: [{ name: 'Temperature', items: wave(1000, 20) }],
  },
  'Points with labels': {
    type: 'scatter',
    groups: months,
    series: [
      { name: 'One', items: months.map((label, at) => ({ x: 10 + 7 * at, y: 30 - ((at * 11) % 17), label })) },
      { name: 'Two', items: months.map((_, at) => ({ x: 13 + 6 * at, y: 12 + ((at * 7) % 13) })) },
    ],
  },
  'Share prices': {
    type: 'stock',
    groups: months,
    series: [
      {
        name: 'Corvane',
        items: [40, 46, 43, 51, 49, 56].map((open, at) => {
          // Each month closes at the price at which the next one opens, and the last closes at 61.
          // Both lists have six entries; the fallback satisfies the type of an indexed access,
          // which may be undefined.
          const close = [46, 43, 51, 49, 56, 61][at] ?? open;
          // Taking the minimum and maximum keeps `low` and `high` outside both prices, whether
          // they rise or fall. 40 to 46 gives 36 and 49; the fall from 46 to 43 gives 39 and 49.
          return { open, close, low: Math.min(open, close) - 4, high: Math.max(open, close) + 3 };
        }),
      },
    ],
  },
  'Box plots': {
    type: 'boxPlot',
    groups: months,
    selectionMode: 'single',
    selection: [{ series: 'Days to close', group: 'Dec' }],
    series: [
      {
        name: 'Days to close',
        items: [10, 14, 9, 16, 12, 18].map((low) => ({
          low,
          q1: low + 8,
          q2: low + 13,
          q3: low + 22,
          high: low + 33,
          items: [{ value: low + 42 }],
        })),
      },
    ],
  },
  'Bars around a circle': {
    type: 'bar',
    coordinateSystem: 'polar',
    stack: 'on',
    selectionMode: 'single',
    selection: [{ series: 'One', group: 'Jan' }],
    groups: months,
    series: [
      { name: 'One', items: [20, 26, 31, 29, 38, 42] },
      { name: 'Two', items: [18, 21, 12, 26, 30, 34] },
    ],
  },
  'Curved areas around a circle': {
    type: 'area',
    coordinateSystem: 'polar',
    styleDefaults: { lineType: 'curved' },
    groups: months,
    series: [
      { name: 'One', items: [20, 26, 31, 29, 38, 42] },
      { name: 'Two', items: [38, 21, 12, 26, 30, 14] },
    ],
  },
};

export const piece: Piece = {
  title: 'Plot areas of charts',
  render: (host) => drawSamples(host, samples),
};
