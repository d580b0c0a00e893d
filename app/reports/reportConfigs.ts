import type { model } from 'vkcore';
import { HandOver } from '../navigation/handOver.ts';
import { isEmpty, isValues } from '../templates/record.ts';
import type { ItemTemplate } from '../templates/templateItem.ts';
import { BI_REPORT_LIST_ITEMS } from '../vocabulary/cacheKeys.ts';
import { findChartType } from './chartConfig.ts';

/** A report that the company has for a user, or for the page of a record. */
export interface ConfiguredReport {
  /** The report's number, as a number or as a text. */
  readonly id: unknown;
  readonly DatasourceIdentifier?: unknown;
  /** The type of the records that the report is about. */
  readonly objectResource?: string;
  readonly reportFilters?: unknown;
}

const isReport = (config: unknown): config is ConfiguredReport => isValues(config) && !isEmpty(config.id);

export const readConfiguredReports = (configs: unknown): readonly ConfiguredReport[] =>
  Array.isArray(configs) ? configs.filter(isReport) : [];

/** The rows of the configured reports, in the order of the layout. Numbers and texts may stand for each other. */
export const selectReports = (
  rows: readonly model.Row[],
  configs: readonly ConfiguredReport[],
  keyName: string,
): readonly model.Row[] => configs.flatMap(({ id }) => rows.filter((row) => String(row.get(keyName)) === String(id)));

/** Likewise, without those that the app can't draw, or that have got other figures than the configuration knows. */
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

/** For the screen that shows one of several reports and pages through the others. */
export const openedReports = new HandOver<readonly [readonly model.Row[], readonly ConfiguredReport[]]>(
  BI_REPORT_LIST_ITEMS,
);

/** A report's card has the type of its chart and its name. */
export function getReportTemplate(): ItemTemplate {
  const field = { rawDisplayType: 'text', hidden: false, showLabel: false, type: 'string' };
  return {
    itemKey: { name: 'ReportConfigId' },
    primaryItem: {
      ...field,
      name: 'ChartType',
      isLov: true,
      lookupAttribute: 'LookupCode',
      meaningAttribute: 'Meaning',
    },
    secondaryItem: { ...field, name: 'ReportConfigName', isLov: false },
  };
}
