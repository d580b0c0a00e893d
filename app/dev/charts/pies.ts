/*
 * Describes pies and rings as variations of one set of options and leaves the drawing to
 * `drawSamples`. A spread replaces whole fields and doesn't merge them: a sample that sets
 * `styleDefaults` loses those it inherited. That's why "3D ring" states its inner radius itself,
 * while the samples built on `ring` leave `styleDefaults` alone.
 */
import type { ChartOptions } from 'kxs/kxchart-toolkit';
import type { Piece } from '../piece.ts';
import { drawSamples } from './samples/drawSamples.ts';

type Slice = readonly [name: string, value: number | null, label?: string];

/**
 * Makes one series per slice, as the legend and the selection refer to slices by series. `['Warm',
 * 14, '46.67%']` becomes a series "Warm" with the item value 14 and that label; without a label,
 * the field is left out altogether.
 */
const seriesOf = (slices: readonly Slice[]) =>
  slices.map(([name, value, label]) => ({ id: name, name, items: [{ value, ...(label && { label }) }] }));

/**
 * The labels are fixed texts, worked out from the total of 30: 9 / 30 is 30.00%. They have to
 * change along with the values, and so does the "30" in the center of the ring.
 */
const leads: readonly Slice[] = [
  ['Hot', 9, '30.00%'],
  ['Warm', 14, '46.67%'],
  ['Cool', 7, '23.33%'],
];
/**
 * The values add up to 100, so they are also percentages. With `otherThreshold` at 0.1, the slices
 * of 8, 7 and 5 fall below a tenth and make up one of 20.
 */
const products: readonly Slice[] = [
  ['Cold rooms', 50],
  ['Compressors', 30],
  ['Spare parts', 8],
  ['Service contracts', 7],
  ['Training', 5],
];

const pie: ChartOptions = {
  type: 'pie',
  groups: ['Sales'],
  selectionMode: 'multiple',
  drilling: 'on',
  hoverBehavior: 'dim',
  hideAndShowBehavior: 'withRescale',
  animationOnDisplay: 'auto',
  animationOnDataChange: 'auto',
  series: seriesOf(leads),
};
const ring = { ...pie, styleDefaults: { pieInnerRadius: 0.55 } };
/**
 * Sizes vary between 20 and 79 but are the same on each load: the first accounts have 20, 79 and
 * 78.
 */
const many = seriesOf(Array.from({ length: 200 }, (_, index) => [`Account ${index + 1}`, 20 + ((index * 7919) % 60)]));

/**
 * "All zero" takes only the names from `leads`, because their labels would still claim
 * percentages. In the 3D sample, index 1 moves "Compressors" out.
 */
const samples: Readonly<Record<string, ChartOptions>> = {
  Pie: pie,
  'Ring with its largest slice first': { ...ring, sorting: 'descending', pieCenter: { label: '30' } },
  'Small slices combined into one, and a selected slice': {
    ...pie,
    series: seriesOf(products),
    otherThreshold: 0.1,
    selection: [{ series: 'Compressors', group: 'Sales' }],
  },
  'Names beside their slices': {
    ...pie,
    series: seriesOf(products),
    legend: { rendered: 'off' },
    styleDefaults: { sliceLabelType: 'textAndPercent', dataLabelPosition: 'outsideSlice' },
  },
  'Long names': {
    ...pie,
    series: seriesOf([
      ['Refrigeration plants for creameries, cold rooms and slaughterhouses in the west of Ireland', 30],
      ['Service contracts with branches abroad', 2],
      ['مصانع الألبان', 1],
      ['Spare parts', 1],
      ['Compressors', 40],
    ]),
    legend: { rendered: 'off' },
    styleDefaults: { sliceLabelType: 'text' },
  },
  '3D, with one slice moved out': {
    ...pie,
    series: seriesOf(products).map((series, index) => ({ ...series, pieSliceExplode: index === 1 ? 1 : 0 })),
    styleDefaults: { threeDEffect: 'on', seriesEffect: 'gradient', selectionEffect: 'explode' },
  },
  '3D ring': { ...pie, styleDefaults: { threeDEffect: 'on', pieInnerRadius: 0.5 } },
  Patterns: { ...pie, styleDefaults: { seriesEffect: 'pattern' } },
  'One value': { ...pie, series: seriesOf([['Hot', 9]]) },
  'One value in a ring': { ...ring, series: seriesOf([['Hot', 9]]) },
  '40 slices': { ...pie, series: many.slice(0, 40), legend: { rendered: 'off' } },
  '200 slices': { ...pie, series: many },
  'All zero': { ...pie, series: seriesOf(leads.map(([name]) => [name, 0])) },
  'Missing, negative and tiny': {
    ...pie,
    series: seriesOf([
      ['Missing', null],
      ['Negative', -4],
      ['Tiny', 0.001],
      ['Small', 1],
      ['Large', 1000],
    ]),
  },
};

export const piece: Piece = { title: 'Pies and rings', render: (host) => drawSamples(host, samples) };
