/*
 * Fills one `kx-chart` per sample from interchangeable data sets and shows them all on one page. A
 * sample names no rows, only the kind of data it needs; `show` looks up that kind in the chosen
 * data set, so charts of the same kind draw equal rows. The buttons call `show` again, which
 * replaces the data of the existing charts and creates no new ones. Drill events from the charts
 * write into one shared output element.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { button } from '../button.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { dataSets, type Row } from './samples/dataSets.ts';
import 'kxs/kxchart';
import './charts.css';

type Chart = HTMLElementTagNameMap['kx-chart'];
type Kind = 'grouped' | 'slices' | 'spread' | 'ranges';

const samples: readonly (readonly [title: string, kind: Kind, properties: Partial<Chart>])[] = [
  ['Bars', 'grouped', { type: 'bar' }],
  ['Horizontal bars, stacked', 'grouped', { type: 'bar', orientation: 'horizontal', stack: 'on' }],
  ['Lines', 'grouped', { type: 'line', styleDefaults: { markerDisplayed: 'on' } }],
  ['Areas, stacked', 'grouped', { type: 'area', stack: 'on' }],
  ['Lines with areas', 'grouped', { type: 'lineWithArea' }],
  ['Bars and a line', 'grouped', { type: 'combo' }],
  ['Pie', 'slices', { type: 'pie' }],
  ['Ring', 'slices', { type: 'pie', sorting: 'descending', styleDefaults: { pieInnerRadius: 0.6 } }],
  ['Funnel', 'slices', { type: 'funnel' }],
  ['Pyramid', 'slices', { type: 'pyramid' }],
  [
    'Bubbles',
    'spread',
    { type: 'bubble', xAxis: { title: 'Account health' }, yAxis: { title: 'Days without contact' } },
  ],
  ['Scatter', 'spread', { type: 'scatter' }],
  ['Box plot', 'ranges', { type: 'boxPlot' }],
  ['Stock', 'ranges', { type: 'stock' }],
  ['Polar', 'grouped', { type: 'area', coordinateSystem: 'polar' }],
];

/**
 * The position is spread in last, so it wins over an `id` in the row itself and the keys are
 * unique: 0, 1, 2 and so on. Rows are copied, which leaves the shared data sets unchanged.
 */
const createProvider = (rows: readonly Row[]) =>
  new ArrayDataProvider(
    rows.map((row, id) => ({ ...row, id })),
    { keyAttributes: 'id' },
  );

/**
 * The four types get the same numbers so that they can be compared: 75 is the lowest and 166 the
 * last.
 */
const sparks = () =>
  (['line', 'area', 'lineWithArea', 'bar'] as const).map((type) =>
    make('kx-spark-chart', {
      type,
      title: 'Won since October',
      items: [92, 118, 75, 140, 128, 166],
      lowColor: 'var(--fail)',
      lastColor: 'var(--done)',
    }),
  );

export const piece: Piece = {
  title: 'Charts of every type',
  render(host) {
    const log = make('output', {});
    const charts = samples.map(([title, kind, properties]) => {
      // A sample's properties come last, so a sample can replace one of these defaults.
      const chart = make('kx-chart', {
        hoverBehavior: 'dim',
        hideAndShowBehavior: 'withRescale',
        drilling: 'on',
        ...properties,
      });
      chart.ariaLabel = title;
      // The listener's parameter is a plain `Event`; the check narrows it, because only a
      // `CustomEvent` has `detail`.
      chart.addEventListener('kxItemDrill', (event) => {
        if (event instanceof CustomEvent) log.textContent = `Opened ${event.detail.series}, ${event.detail.group}`;
      });
      return { title, kind, chart };
    });
    const show = (index: number) => {
      // An index without a data set leads to an empty list, so the charts get a provider without
      // rows and not `undefined`.
      for (const { chart, kind } of charts) chart.data = createProvider(dataSets[index]?.[kind] ?? []);
    };
    // Runs before the append, so the charts already have data when they enter the document.
    show(0);
    host.append(
      make(
        'div',
        { className: 'chart-choice' },
        ...dataSets.map(({ title }, index) => button(title, () => show(index))),
      ),
      make('p', { className: 'chart-spark-samples' }, ...sparks()),
      ...charts.flatMap(({ title, chart }) => [make('h3', {}, title), make('div', { className: 'chart-card' }, chart)]),
      log,
    );
  },
};
