/*
 * Defines the demo company's reports and the charts that draw them. `serverReports` says how the
 * report service groups and totals records, while `reportCharts` takes its data either from those
 * reports or from saved searches. Shared paths connect a chart to its report, and `reportConfigs`
 * derives the layouts' entries from the finished charts.
 */
import { lookupValues } from './lists.ts';

/**
 * Maps the codes of one lookup list to their meanings, for report columns that contain codes. A
 * list without values gives an empty object. If a code occurs twice, the later meaning wins.
 */
const meaningsOf = (list: string) =>
  Object.fromEntries(
    lookupValues()
      .filter(({ LookupType }) => LookupType === list)
      .map(({ LookupCode, Meaning }) => [LookupCode, Meaning]),
  );

/**
 * Chart 1003 finds its report by this path and its columns by position: "c0" is the stage, "c1"
 * the summed revenue.
 */
const pipelinePath = '/shared/Sales/Pipeline by stage';
/**
 * Charts 1004 and 1005 share this report, with the source in "c0", the rank in "c1" and the count
 * in "c2". Moving a column there means changing both charts.
 */
const leadsPath = '/shared/Marketing/Leads by source';

/** Reports that the demo company's report service calculates. */
export const serverReports = () => [
  {
    path: pipelinePath,
    resource: 'opportunities',
    table: 'Opportunity',
    requiredValues: { StatusCode: 'OPEN' },
    columns: [
      { attribute: 'SalesStage', heading: 'Stage', meanings: meaningsOf('SALES_STAGE') },
      { attribute: 'Revenue', heading: 'Amount', metric: 'sum' as const },
    ],
  },
  {
    path: leadsPath,
    resource: 'leads',
    table: 'Lead',
    columns: [
      { attribute: 'SourceCode', heading: 'Source', meanings: meaningsOf('LEAD_SOURCE') },
      { attribute: 'Rank', heading: 'Rank', meanings: meaningsOf('LEAD_RANK') },
      { attribute: 'LeadId', heading: 'Leads', metric: 'count' as const },
    ],
  },
];

/**
 * `id` must be the ID of a saved search, such as 'open-leads'. Here, roles name attributes like
 * 'SalesStage' instead of positions like "c0".
 */
const savedSearchSource = (id: string, name: string, resourceName: string, roles: object) => ({
  objectResource: resourceName,
  DatasourceType: 'CRV_SAVED_SEARCH',
  DatasourceIdentifier: id,
  ChartConfigData: JSON.stringify({ entity: { name, resourceName }, ...roles, drilldown: { type: 'link' } }),
});

/**
 * This kind of source makes `reportConfigs` add an account filter, so `accountColumns` needs an
 * entry for `objectResource`. For 'leads', the filter compares 'Lead.CustomerId' with the
 * account's `PartyId`. That prefix is the `table` of the report.
 */
const reportServiceSource = (path: string, objectResource: string, roles: object) => ({
  objectResource,
  DatasourceType: 'CRV_BI_ANALYSIS',
  DatasourceIdentifier: path,
  ChartConfigData: JSON.stringify(roles),
});

/** Charts that users can open. The report service names the columns of a report "c0", "c1" and so on. */
export const reportCharts = [
  {
    ReportConfigNumber: '1001',
    ReportConfigName: 'My open pipeline by stage',
    ChartType: 'CRV_BAR',
    ...savedSearchSource('open-opportunities', 'Opportunity', 'opportunities', {
      group: { columnId: 'SalesStage', paramValue: 'Stage' },
      value: { columnId: 'Revenue', paramValue: 'Amount', metricOperator: 'sum', type: 'number', currency: 'EUR' },
    }),
  },
  {
    ReportConfigNumber: '1002',
    ReportConfigName: 'My open leads by rank',
    ChartType: 'CRV_DONUT',
    ...savedSearchSource('open-leads', 'Lead', 'leads', {
      series: { columnId: 'Rank', paramValue: 'Rank' },
      value: { columnId: 'count', paramValue: 'count', type: 'number' },
    }),
  },
  {
    ReportConfigNumber: '1003',
    ReportConfigName: 'Sales funnel',
    ChartType: 'CRV_FUNNEL',
    ...reportServiceSource(pipelinePath, 'opportunities', {
      series: { columnId: 'c0', paramValue: 'Stage' },
      value: { columnId: 'c1', paramValue: 'Amount', type: 'number', currency: 'EUR' },
    }),
  },
  {
    ReportConfigNumber: '1004',
    ReportConfigName: 'Leads by source',
    ChartType: 'CRV_BAR',
    ...reportServiceSource(leadsPath, 'leads', {
      group: { columnId: 'c0', paramValue: 'Source' },
      series: { columnId: 'c1', paramValue: 'Rank' },
      value: { columnId: 'c2', paramValue: 'Leads', type: 'number' },
      stacked: { paramValue: 'on' },
    }),
  },
  {
    ReportConfigNumber: '1005',
    ReportConfigName: 'Lead ranks by source',
    ChartType: 'CRV_PIE',
    ...reportServiceSource(leadsPath, 'leads', {
      series: { columnId: 'c1', paramValue: 'Rank' },
      value: { columnId: 'c2', paramValue: 'Leads', type: 'number' },
      reportFilter: { columnId: 'c0', paramValue: 'Source' },
      reportFilterLabel: 'Source',
    }),
  },
];

/** Columns with the account of a record, by resource. On an account's page, reports only include that account. */
const accountColumns: Readonly<Record<string, string>> = {
  leads: 'Lead.CustomerId',
  opportunities: 'Opportunity.TargetPartyId',
};

/** The charts, in the format that layouts need. */
export const reportConfigs = reportCharts.map(
  ({ ReportConfigNumber: id, DatasourceType, DatasourceIdentifier, objectResource }) => ({
    id,
    DatasourceIdentifier,
    objectResource,
    ...(DatasourceType === 'CRV_BI_ANALYSIS' && {
      reportFilters: [{ biAttribute: accountColumns[objectResource], restAttribute: 'PartyId' }],
    }),
  }),
);
