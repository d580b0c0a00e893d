/*
 * Checks how report rows become chart items, how a chart's groups are put in order, how a report
 * is narrowed to one record, and what opens behind a chart item. Several fixtures are built once
 * and shared: `columns` serves both the conversion and the page addresses, and `recordFilter` is
 * tested first as an XML expression and then as part of an address. A change to one of them
 * therefore shifts the expected results of more than one test.
 */
import { expect, test, vi } from 'vitest';
import { actions, state } from 'vkcore';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { toChartItems } from './chartItems.ts';
import { followGroupOrder, loadGroupOrder, sortGroups } from './groupOrder.ts';
import { findRecordFilter, toFilterExpression } from './recordFilter.ts';
import { readColumns } from './reportColumns.ts';
import { type DrillActionDetail, findDrilledPage, findDrilledRecords } from './reportDrill.ts';

useOfflineApp();

/**
 * The keys `Column0` and `Column1` match those in `rows`, while chart settings refer to a column
 * by its id or heading. The formula of `Column0` comes back in the drill address below, without
 * its leading "Sales" part.
 */
const columns = readColumns({
  Column0: {
    'wyk-sql:columnID': 'c0',
    'wyk-sql:columnHeading': 'Stage',
    'wyk-sql:sqlFormula': '"Sales"."Deal"."Stage"',
  },
  Column1: {
    'wyk-sql:columnID': 'c1',
    'wyk-sql:columnHeading': 'Amount',
    'wyk-sql:sqlFormula': '"Sales"."Deal"."Sum"',
  },
});
const rows = [
  { Column0: 'Proposal', Column1: '12.5' },
  { Column0: 'Lost', Column1: '' },
  { Column0: 'Open', Column1: 'many' },
];

// The same three rows must come out whichever way the settings name a column. The last case also
// sets `stacked`, which leaves these items unchanged.
test.each([
  ['by their ids', { group: { columnId: 'c0' }, value: { columnId: 'c1', type: 'number' } }],
  ['by the ids that charts use', { group: { paramId: 'c0' }, value: { paramId: 'c1', type: 'number' } }],
  [
    'by their headings',
    { group: 'Stage', value: { paramValue: 'Amount', type: 'number' }, stacked: { paramValue: 'on' } },
  ],
])('converts report rows to chart items, and finds their columns %s', (_, config) => {
  // '12.5' becomes the number 12.5, while an empty cell and the text 'many' both become 0, so that
  // no NaN reaches the chart.
  expect(toChartItems(rows, columns, config)).toEqual([
    { group: 'Proposal', value: 12.5 },
    { group: 'Lost', value: 0 },
    { group: 'Open', value: 0 },
  ]);
});

test('throws if a column for the chart is missing', () => {
  // No column has the id c7. The expected message names the heading, Region, and not the id.
  const config = { group: { columnId: 'c7', paramValue: 'Region' } };
  expect(() => toChartItems(rows, columns, config)).toThrow('Column mismatch error for group with value: Region');
});

test('sorts the groups of a saved search like their list of values, and unknown ones last', async () => {
  const config = { entity: { resourceName: 'opportunities' }, group: { columnId: 'SalesStage' } };
  const deals = { ChartConfigData: JSON.stringify(config) };
  const groups = ['WON', 'PROPOSAL', 'LEAD', null].map((id) => ({ id }));
  // Until a list of values has arrived, the groups keep the order they came in.
  expect(sortGroups(groups, deals)).toEqual(groups);
  await loadGroupOrder(deals);
  // The callback has to be registered before the list is dispatched below, as it is the arrival of
  // the list that it should report.
  const onOrder = vi.fn();
  const stop = followGroupOrder(deals, onOrder);
  const list = ['LEAD', 'PROPOSAL', 'WON'].map((LookupCode) => ({ LookupCode, Meaning: LookupCode }));
  state.store.dispatch(
    actions.fetchLovSuccess('opportunities', 'SalesStage', list, '', '', { objectName: 'opportunities' }),
  );
  // Reversing puts null first, so its place at the end shows that it was really moved. The copy is
  // needed because `reverse` changes an array in place.
  expect(sortGroups([...groups].reverse(), deals).map(({ id }) => id)).toEqual(['LEAD', 'PROPOSAL', 'WON', null]);
  // The report may already be shown in another order.
  expect(onOrder).toHaveBeenCalledOnce();
  stop();
});

/**
 * Maps the record's field `Name` to the report's column `Deal.Account`. The name below contains &,
 * < and >, which need different escapes in XML and in an address.
 */
const report = { id: 7, reportFilters: [{ biAttribute: 'Deal.Account', restAttribute: 'Name' }] };
const recordFilter = findRecordFilter(report, { Name: 'Foley & <Sons>' });

test('restricts a report to the record from which it was opened, and escapes its name', () => {
  // The result may be undefined, so the guard satisfies the type checker. If no filter were found,
  // the comparison with the text would still fail.
  expect(recordFilter && toFilterExpression(recordFilter)).toBe(
    '![CDATA[ <wykx:expr xsi:type="wykx:logical" op="and" xmlns:wyk="com.tarnell.analytics.web/report/v1.1"' +
      ' xmlns:wykx="com.tarnell.analytics.web/expression/v1.1" xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance"' +
      ' xmlns:xsd="http://www.w3.org/2001/XMLSchema"><wykx:expr xsi:type="wykx:comparison" op="equal">' +
      '<wykx:expr xsi:type="wykx:sqlExpression">"Deal"."Account"</wykx:expr>' +
      '<wykx:expr xsi:type="xsd:string">Foley &amp; &lt;Sons&gt;</wykx:expr></wykx:expr></wykx:expr> ]]',
  );
  expect(findRecordFilter(report, undefined)).toBeUndefined();
});

/**
 * The group 'R&D' contains an ampersand, which would split the query string if it weren't encoded
 * as %26.
 */
const serviceDrill: DrillActionDetail = {
  detail: { group: 'R&D', series: undefined, itemData: { group: 'R&D' } },
  dataVisualizationConfig: { ChartType: 'CRV_BAR', DatasourceType: 'CRV_BI_ANALYSIS' },
  chartConfigData: { group: { columnId: 'c0' }, drilldown: { path: '/shared/Deals of a stage' } },
};
/**
 * Ends with `P0=`, because the number of conditions differs by case: 1 for the stage alone, 2 when
 * the record's filter is added. Each condition then takes three parameters: operator, column and
 * quoted value.
 */
const page = 'https://crm.test/analytics/wyk.dll?Go&path=%2Fshared%2FDeals%20of%20a%20stage&Action=Navigate&P0=';
const stage = '&P1=eq&P2=%22Deal%22.%22Stage%22&P3=%22R%26D%22';

// A bare host, one with http and one with a trailing slash all lead to the same https page.
// Without a host there is no address.
test.each([
  ['crm.test', undefined, `${page}1${stage}`],
  ['http://crm.test', undefined, `${page}1${stage}`],
  [
    'https://crm.test/',
    recordFilter,
    `${page}2${stage}&P4=eq&P5=%22Deal%22.%22Account%22&P6=%22Foley%20%26%20%3CSons%3E%22`,
  ],
  [undefined, undefined, undefined],
])("returns the address of an item's page in the report service at %s", (host, filter, address) => {
  expect(findDrilledPage(serviceDrill, { host, columns, recordFilter: filter })).toBe(address);
});

const qCriteria = [{ attribute: 'Stage', op: '$eq', value: 'P' }];
/**
 * Without `itemData`, the drill stands for an item that carries no criteria.
 */
const createSearchDrill = (ChartType: string, itemData?: object): DrillActionDetail => ({
  detail: { itemData },
  dataVisualizationConfig: { ChartType, DatasourceType: 'CRV_SAVED_SEARCH', DatasourceIdentifier: 'open' },
  chartConfigData: { entity: { resourceName: 'leads' }, series: { paramValue: 'Rank' }, drilldown: { type: 'link' } },
});

test('returns the records behind an item in the chart of a saved search, if there are any', () => {
  const elastic = { queryId: 'open', queryCriteria: qCriteria, processQparams: false };
  // No object name is passed, so 'leads' comes from the chart's settings. The field 'Rank' is the
  // heading of the series, and 'Hot' is the item's series.
  expect(findDrilledRecords(createSearchDrill('CRV_PIE', { series: 'Hot', qCriteria }), undefined)).toEqual({
    objectName: 'leads',
    reportObject: { elastic, field: 'Rank', value: 'Hot' },
  });
  // Here the item's own `attributeLabel` supplies the field and its group the value, and the
  // object name that is passed wins over 'leads'.
  const bar = createSearchDrill('CRV_BAR', { group: 'Proposal', attributeLabel: 'Stage', qCriteria });
  expect(findDrilledRecords(bar, 'opportunities')).toEqual({
    objectName: 'opportunities',
    reportObject: { elastic, field: 'Stage', value: 'Proposal' },
  });
  // A bubble chart yields nothing even with criteria, and a bar without item data has nothing to
  // look up.
  for (const drill of [createSearchDrill('CRV_BUBBLE', { qCriteria }), createSearchDrill('CRV_BAR')])
    expect(findDrilledRecords(drill, 'leads')).toBeUndefined();
});
