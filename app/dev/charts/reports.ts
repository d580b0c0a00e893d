/*
 * Shows one chart per entry of a sample table, each under its name, so that chart kinds and
 * configurations can be compared on one page. Row builders and shared parameter objects feed the
 * table, and render turns each entry into an element with its configuration as JSON text and a
 * copy of its rows. All charts report drill actions to a single output element at the end, where a
 * new one replaces the text of the last.
 */
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import '../../kestrix-composites/kx-vkm/bi-chart/index.ts';
import './charts.css';

type Row = Readonly<Record<string, unknown>>;

const parameter = (paramValue: string, type = 'string') => ({ paramValue, type });
const stages = { Qualification: 215_000, 'Site survey': 432_000, Proposal: 396_000, Negotiation: 242_000 };
const sources = ['Website', 'Trade fair', 'Partner', 'Service engineer', 'Call'];
const ranks = ['Hot', 'Warm', 'Cool'];
const months = ['Oct', 'Nov', 'Dec', 'Jan', 'Feb', 'Mar'];

/**
 * The role decides which key holds the stage name, so the same amounts serve bars (group) as well
 * as donut and funnel slices (series).
 */
const rowsByStage = (role: 'group' | 'series'): readonly Row[] =>
  Object.entries(stages).map(([stage, value]) => ({ [role]: stage, value }));
/**
 * Gives each group one row per rank. The value depends only on the positions, so it is the same on
 * every load, and it stays between 1 and 9: the second group with 'Cool' gets (7 + 10) % 9 + 1 =
 * 9.
 */
const rowsByRank = (groups: readonly string[]): readonly Row[] =>
  groups.flatMap((group, at) =>
    ranks.map((series, index) => ({ group, series, value: ((at * 7 + index * 5) % 9) + 1 })),
  );
/**
 * The remainders keep xAxis within 45 to 89, yAxis within 0 to 42 and zAxis within 20 to 99; the
 * third row has xAxis 45 + 74 % 45 = 74. Since 4 is a multiple of 2, a series stays in one group,
 * such as Dairy in Customer.
 */
const healthRows: readonly Row[] = Array.from({ length: 9 }, (_, at) => ({
  group: ['Customer', 'Prospect'][at % 2],
  series: ['Dairy', 'Meat', 'Drinks', 'Logistics'][at % 4],
  xAxis: 45 + ((at * 37) % 45),
  yAxis: (at * 17) % 43,
  zAxis: 20 + ((at * 31) % 80),
}));

const byStage = { group: parameter('Stage'), value: parameter('Amount', 'number') };
const bySource = { group: parameter('Source'), series: parameter('Rank'), value: parameter('Leads', 'number') };
const shares = { series: parameter('Rank'), value: parameter('count', 'number') };
const health = {
  group: parameter('Type'),
  series: parameter('Industry'),
  xAxis: parameter('Account health', 'number'),
  yAxis: parameter('Days without contact', 'number'),
};
const vertical = { orientation: { paramValue: 'vertical' } };
const long = 'Refrigeration plants for creameries, cold rooms and slaughterhouses in the west of Ireland';

/**
 * A config has to survive JSON.stringify in render, so it can hold plain data but no functions.
 */
const samples: readonly (readonly [name: string, code: string, config: object, rows: readonly Row[]])[] = [
  ['Open pipeline by stage', 'CRV_BAR', byStage, rowsByStage('group')],
  ['Leads by source', 'CRV_BAR', { ...bySource, stacked: { paramValue: 'on' } }, rowsByRank(sources)],
  ['Leads by month', 'CRV_AREA', { ...bySource, ...vertical }, rowsByRank(months)],
  ['Leads by month, bars and lines', 'CRV_COMBO', { ...bySource, ...vertical }, rowsByRank(months)],
  ['Open leads by rank', 'CRV_DONUT', shares, rowsByStage('series')],
  [
    'Leads, one source at a time',
    'CRV_PIE',
    { ...shares, reportFilter: {}, reportFilterLabel: 'Source' },
    [
      { series: 'Hot', value: 1, reportFilter: 'Website' },
      { series: 'Warm', value: 1, reportFilter: 'Website' },
      { series: 'Cool', value: 2, reportFilter: 'Partner' },
    ],
  ],
  [
    'Sales funnel',
    'CRV_FUNNEL',
    { series: parameter('Stage'), value: parameter('Amount', 'number') },
    rowsByStage('series'),
  ],
  [
    'Accounts without recent contact',
    'CRV_BUBBLE',
    { ...health, zAxis: parameter('Open pipeline', 'number') },
    healthRows,
  ],
  ['Accounts without recent contact, as points', 'CRV_SCATTER', health, healthRows],
  [
    'Long names',
    'CRV_BAR',
    byStage,
    [
      { group: long, value: 3 },
      { group: 'Short', value: 5 },
    ],
  ],
  ['Nothing', 'CRV_BAR', byStage, []],
];

export const piece: Piece = {
  title: 'Reports',
  render(host) {
    const log = make('output', {});
    for (const [name, ChartType, config, item] of samples) {
      // The drilldown entry follows the spread, so it wins over one of the same name in a sample.
      const ChartConfigData = JSON.stringify({ ...config, drilldown: { type: 'link' } });
      const chart = make('kx-vkm-bi-chart', {
        props: { ReportConfigName: name, ChartType, ChartConfigData },
        item: [...item],
      });
      // The check narrows the type, since a plain Event has no detail. The item's data sits in a
      // second detail inside the first.
      chart.addEventListener('drillAction', (event) => {
        if (event instanceof CustomEvent) log.textContent = `Opened ${JSON.stringify(event.detail.detail.itemData)}`;
      });
      host.append(make('h3', {}, name), make('div', { className: 'chart-card' }, chart));
    }
    host.append(log);
  },
};
