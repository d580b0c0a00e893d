import { say } from '../../../i18n/reports.ts';
import {
  type ChartConfig,
  type ChartParameter,
  columnOf,
  findChartType,
  parameterOf,
  parseChartConfig,
  type ReportChartType,
} from '../../../reports/chartConfig.ts';
import { readColumns } from '../../../reports/reportColumns.ts';
import { isEmpty, isValues, type Values } from '../../../templates/record.ts';

/** Look of a chart, from the user's settings or else the company's. */
export interface VisualEffects {
  readonly orientation: 'horizontal' | 'vertical';
  readonly stacked: 'on' | 'off';
  /** Radius of the hole, as a share of the donut's radius. */
  readonly innerRadius: number;
}

/** Settings of a report's chart that don't depend on its rows. */
export interface ChartSetup {
  readonly type: ReportChartType | undefined;
  /** Includes the headings of the columns. */
  readonly config: ChartConfig;
  readonly effects: VisualEffects;
  /** Whether bar, line and area charts have a legend. */
  readonly showLegend: 'on' | 'off';
}

const donutHole = 0.55;

/** Chart types with settings for their orientation, stacking or hole. */
const typesWithEffects: readonly unknown[] = ['area', 'bar', 'combo', 'donut', 'funnel'];

function nameColumns(config: ChartConfig, columns: unknown): ChartConfig {
  const headings = new Map(readColumns(columns).map(({ id, heading }) => [id, heading]));
  const named = Object.entries(config).map(([role, entry]): [string, unknown] => {
    const id = isValues(entry) && columnOf(entry);
    if (!id) return [role, entry];
    // An attribute of the records (`columnId`) already has a name. A column of the report service (`paramId`) is only
    // named in the service's answer.
    const name = isEmpty(entry.paramId) ? entry.paramValue : undefined;
    return [role, { ...entry, paramValue: headings.get(id) ?? name }];
  });
  return Object.fromEntries(named);
}

const unnamedParameter: ChartParameter = { paramValue: '', type: 'string' };

/** Adds the roles that every chart of this type has. */
const withDefaultRoles = (config: ChartConfig, type: ReportChartType | undefined): ChartConfig => ({
  ...((type === 'bubble' || type === 'scatter') && { zAxis: unnamedParameter }),
  series: unnamedParameter,
  ...config,
});

/** Returns the user's stored settings, which replace all of the company's. */
function readPreference({ BiReportUserPref: preference }: Values): ChartConfig | undefined {
  const [first]: readonly unknown[] = isValues(preference) && Array.isArray(preference.items) ? preference.items : [];
  return isValues(first) ? parseChartConfig(first.VisualEffects) : undefined;
}

function findEffects(storedSettings: ChartConfig, type: ReportChartType | undefined): VisualEffects {
  const settings = typesWithEffects.includes(type) ? storedSettings : {};
  const settingOf = (name: string) => parameterOf(settings, name)?.paramValue;
  const orientation = settingOf('orientation');
  const innerRadius = Number(settingOf('innerRadius') || donutHole);
  return {
    // Names in a horizontal funnel are unreadable.
    orientation: orientation === 'vertical' || (type === 'funnel' && !orientation) ? 'vertical' : 'horizontal',
    stacked: settingOf('stacked') === 'on' ? 'on' : 'off',
    innerRadius: innerRadius > 0 && innerRadius < 1 ? innerRadius : donutHole,
  };
}

/** Returns undefined if the report has no chart settings. */
export function setUpChart(report: Values, columns: unknown): ChartSetup | undefined {
  const stored = parseChartConfig(report.ChartConfigData);
  if (!stored) return undefined;
  const type = findChartType(report.ChartType);
  const config = withDefaultRoles(nameColumns(stored, columns), type);
  const isOfSavedSearch = report.DatasourceType === 'CRV_SAVED_SEARCH';
  const hasSeries = !isEmpty(parameterOf(config, 'series')?.paramValue);
  return {
    type,
    config,
    effects: findEffects(readPreference(report) ?? stored, type),
    showLegend: hasSeries && !isOfSavedSearch ? 'on' : 'off',
  };
}

/** Returns the distinct values of a role, in the order of their first appearance. */
export const valuesOf = (rows: readonly Values[], role: string): readonly unknown[] => [
  ...new Set(rows.map((row) => row[role])),
];

/** Returns the sum of all slices of a pie. Zero and negative values don't count. */
export const sumSlices = (rows: readonly Values[]): number =>
  rows.reduce((sum, { value }) => sum + Math.max(0, Number(value) || 0), 0);

/** Returns what a chart shows for a row's group or series. */
export type RowLabel = (row: Values) => unknown;

/** Labels rows without a value as "None", unless no row has a value. */
export function labelRows(rows: readonly Values[], role: 'group' | 'series'): RowLabel {
  const isUsed = rows.some((row) => !isEmpty(row[role]));
  return (row) => (isUsed && isEmpty(row[role]) ? say('biReports.NONE') : row[role]);
}

/** Groups the rows of a pie by series, in the order in which the series first appear. */
export const groupSlices = (rows: readonly Values[], seriesOf: RowLabel): readonly (readonly Values[])[] =>
  [...new Set(rows.map(seriesOf))].map((series) => rows.filter((row) => seriesOf(row) === series));

/** Combines the slices of a series, which can have several rows while the report isn't filtered. */
export const mergeSlices = (slices: readonly Values[]): readonly Values[] =>
  slices.length > 1 ? [{ ...slices[0], value: sumSlices(slices), reportFilter: undefined }] : slices;
