/*
 * Lets someone try zooming, selecting, drilling and dragging in charts, and see how a chart reacts
 * to new data. `newChart` creates them all and connects their events to one output element, where
 * each message replaces the last. The deals chart is the source of drags and the chart of accounts
 * their target; they are tied together by the same data type. The button moves the deals on to
 * their next round.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { button } from '../button.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import 'kxs/kxchart';
import './charts.css';

/**
 * The drag source, the two drop targets and `getData` have to use the same type, or a drop finds
 * no data.
 */
const TYPE = 'text/deals';

type Chart = HTMLElementTagNameMap['kx-chart'];

/**
 * Keys are positions, so they stay the same from one round of deals to the next: the row with key
 * 3 belongs to "East" in round 0 and to "South" in round 1.
 */
const createProvider = (rows: readonly object[]) =>
  new ArrayDataProvider(
    rows.map((row, id) => ({ ...row, id })),
    { keyAttributes: 'id' },
  );

const days = Array.from({ length: 365 }, (_, index) => index);
/**
 * A computed wave, equal on each load. The values stay between 4 and 24: 12, plus or minus 8 from
 * the sine, plus 0 to 4 from the remainder. Day 1 has 12.
 */
const visits = days.map((day) => ({
  seriesId: 'Visits',
  groupId: [`Day ${day + 1}`],
  value: Math.round(12 + 8 * Math.sin(day / 20) + ((day * 7919) % 5)),
}));
/**
 * The remainders scatter the points without randomness: `x` runs from 40 to 89 and `y` from 0 to
 * 44, and no two of the 80 points coincide. Index 1 is a "Meat" account at 77, 8.
 */
const accounts = days.slice(0, 80).map((index) => ({
  seriesId: ['Dairy', 'Meat'][index % 2],
  groupId: [`Account ${index + 1}`],
  x: 40 + ((index * 37) % 50),
  y: (index * 53) % 45,
}));
const stages = ['Qualification', 'Proposal', 'Negotiation'];

/** Returns different deals in each round. The second team also changes, between "East" and "South". */
function dealsOf(round: number): readonly object[] {
  // Values lie between 4 and 16. In round 0, "North" has 4, 11 and 5, and "East" has 7, 14 and 8;
  // in round 1, "North" has 9, 16 and 10.
  return ['North', round % 2 === 0 ? 'East' : 'South'].flatMap((seriesId, team) =>
    stages.map((stage, index) => ({
      seriesId,
      groupId: [stage],
      value: 4 + ((round * 5 + team * 3 + index * 7) % 13),
    })),
  );
}

export const piece: Piece = {
  title: 'Gestures and data changes in charts',
  render(host) {
    const log = make('output', {});
    const newChart = (ariaLabel: string, properties: Partial<Chart>) => {
      const chart = make('kx-chart', { hoverBehavior: 'dim', hideAndShowBehavior: 'withRescale', ...properties });
      chart.ariaLabel = ariaLabel;
      // The three events carry different details, so only the names of their fields are logged,
      // which works for each of them.
      for (const type of ['kxViewportChange', 'kxItemDrill', 'selectionChanged']) {
        chart.addEventListener(type, (event) => {
          log.textContent = `${type} ${event instanceof CustomEvent ? Object.keys(event.detail).join(', ') : ''}`;
        });
      }
      return chart;
    };
    // Cancelling the event keeps the browser from handling the drop itself, for example by opening
    // what was dropped.
    const drop = (event: DragEvent) => {
      log.textContent = `Dropped ${event.dataTransfer?.getData(TYPE)}`;
      event.preventDefault();
    };
    let round = 0;
    // Has a name of its own, outside the table of charts, because `change` replaces its data
    // later.
    const deals = newChart('Deals', {
      type: 'bar',
      drilling: 'on',
      selectionMode: 'multiple',
      animationOnDataChange: 'auto',
      data: createProvider(dealsOf(round)),
      dnd: { drag: { items: { dataTypes: [TYPE] } } },
    });
    const charts: Readonly<Record<string, Chart>> = {
      'Part of a year': newChart('Visits', {
        type: 'line',
        zoomAndScroll: 'live',
        xAxis: { viewportMin: 100, viewportMax: 160 },
        data: createProvider(visits),
      }),
      'Part of a year, with an overview of the whole year': newChart('Visits of a year', {
        type: 'area',
        zoomAndScroll: 'live',
        xAxis: { viewportMin: 100, viewportMax: 160 },
        overview: { rendered: 'on' },
        data: createProvider(visits),
      }),
      'Points that can be zoomed and selected': newChart('Accounts', {
        type: 'scatter',
        zoomAndScroll: 'live',
        selectionMode: 'multiple',
        data: createProvider(accounts),
        dnd: { drop: { plotArea: { dataTypes: [TYPE], drop }, yAxis: { dataTypes: [TYPE], drop } } },
      }),
      'Deals that can be opened, or dragged onto the points above': deals,
    };
    const change = () => {
      // Counts up first, as round 0 is already on display. The chart gets a new provider; the rows
      // of the old one aren't touched.
      round++;
      deals.data = createProvider(dealsOf(round));
    };
    host.append(
      ...Object.entries(charts).flatMap(([title, chart]) => [
        make('h3', {}, title),
        make('div', { className: 'chart-card' }, chart),
      ]),
      make('div', { className: 'chart-choice' }, button('Other deals', change)),
      log,
    );
  },
};
