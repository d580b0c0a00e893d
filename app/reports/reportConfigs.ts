import type { model } from 'vkcore';
import { HandOver } from '../navigation/handOver.ts';
import { isEmpty, isValues } from '../templates/record.ts';
import type { ItemTemplate } from '../templates/templateItem.ts';
import { BI_REPORT_LIST_ITEMS } from '../vocabulary/cacheKeys.ts';
import { findChartType } from './chartConfig.ts';

/** Report that the company has configured for a user, or for a record's page. */
export interface ConfiguredReport {
  /** Number of the report, as a number or a string. */
  readonly id: unknown;
  readonly DatasourceIdentifier?: unknown;
  /** The type of the records that the report is about. */
  readonly objectResource?: string;
  readonly reportFilters?: unknown;
}

const isReport = (config: unknown): config is ConfiguredReport => isValues(config) && !isEmpty(config.id);

export const readConfiguredReports = (configs: unknown): readonly ConfiguredReport[] =>
  Array.isArray(configs) ? configs.filter(isReport) : [];

/** Returns the rows of the configured reports, in the layout's order. Ids can be numbers or strings on either side. */
export const selectReports = (
  rows: readonly model.Row[],
  configs: readonly ConfiguredReport[],
  keyName: string,
): readonly model.Row[] => configs.flatMap(({ id }) => rows.filter((row) => String(row.get(keyName)) === String(id)));

/**
 * Like `selectReports`, but without reports that the app can't draw, or whose data source has changed since they were
 * configured.
 */
export const selectDrawnReports = (
  rows: readonly model.Row[],
  configs: readonly ConfiguredReport[],
  keyName: string,
): readonly model.Row[] =>
  configs.flatMap((config) => {
    const drawn = rows.filter(
      (row) =>
        row.get('DatasourceIdentifier') === config.DatasourceIdentifier &&
        findChartType(row.get('ChartType')) !== undefined,
    );
    return selectReports(drawn, [config], keyName);
  });

export const findConfiguredReport = (
  configs: readonly ConfiguredReport[],
  row: model.Row | undefined,
): ConfiguredReport | undefined =>
  row && configs.find(({ id }) => String(id) === String(row.get('ReportConfigNumber')));

/** Reports for the screen that shows one of them, and lets the user page through the others. */
export const openedReports = new HandOver<readonly [readonly model.Row[], readonly ConfiguredReport[]]>(
  BI_REPORT_LIST_ITEMS,
);

/** Returns the template of a report's card, which shows the type of its chart and its name. */
export function getReportTemplate(): ItemTemplate {
  const field = { rawDisplayType: 'text', hidden: false, showLabel: false, type: 'string' };
  return {
    itemKey: { name: 'ReportConfigId' },
    primaryItem: {
      ...field,
      name: 'ChartType',
      isLov: true,
      hidesUnknownCodes: true,
      lookupAttribute: 'LookupCode',
      meaningAttribute: 'Meaning',
    },
    secondaryItem: { ...field, name: 'ReportConfigName', isLov: false },
  };
}
