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

/** How the user, or else the company, wants a chart to look. */
export interface VisualEffects {
  readonly orientation: 'horizontal' | 'vertical';
  readonly stacked: 'on' | 'off';
  /** A share of the donut's radius. */
  readonly innerRadius: number;
}

/** A report's chart as it is to be drawn, whatever its rows are. */
export interface ChartSetup {
  readonly type: ReportChartType | undefined;
  /** With the headings of its columns. */
  readonly config: ChartConfig;
  readonly effects: VisualEffects;
  /** Whether bars, lines and areas have a legend. */
  readonly showLegend: 'on' | 'off';
}

const donutHole = 0.55;

/** Charts whose items the user can have lie or stand, one beside or on the other, or around a hole. */
const withEffects: readonly unknown[] = ['area', 'bar', 'combo', 'donut', 'funnel'];

function nameColumns(config: ChartConfig, columns: unknown): ChartConfig {
  const headings = new Map(readColumns(columns).map(({ id, heading }) => [id, heading]));
  const named = Object.entries(config).map(([role, entry]): [string, unknown] => {
    const id = isValues(entry) && columnOf(entry);
    if (!id) return [role, entry];
    // An attribute of the records has a name already, a column of the report service gets it from the answer.
    const name = isEmpty(entry.paramId) ? entry.paramValue : undefined;
    return [role, { ...entry, paramValue: headings.get(id) ?? name }];
  });
  return Object.fromEntries(named);
}

const nameless: ChartParameter = { paramValue: '', type: 'string' };

/** The roles that every chart, or every one of its type, has. */
const withUsualRoles = (config: ChartConfig, type: ReportChartType | undefined): ChartConfig => ({
  ...((type === 'bubble' || type === 'scatter') && { zAxis: nameless }),
  series: nameless,
  ...config,
});

/** What the user has stored takes the place of all that the company wants. */
function readPreference({ BiReportUserPref: preference }: Values): ChartConfig | undefined {
  const [first]: readonly unknown[] = isValues(preference) && Array.isArray(preference.items) ? preference.items : [];
  return isValues(first) ? parseChartConfig(first.VisualEffects) : undefined;
}

function findEffects(wanted: ChartConfig, type: ReportChartType | undefined): VisualEffects {
  const settings = withEffects.includes(type) ? wanted : {};
  const settingOf = (name: string) => parameterOf(settings, name)?.paramValue;
  const orientation = settingOf('orientation');
  const innerRadius = Number(settingOf('innerRadius') || donutHole);
  return {
    // The names in a funnel that lies can't be read.
    orientation: orientation === 'vertical' || (type === 'funnel' && !orientation) ? 'vertical' : 'horizontal',
    stacked: settingOf('stacked') === 'on' ? 'on' : 'off',
    innerRadius: innerRadius > 0 && innerRadius < 1 ? innerRadius : donutHole,
  };
}

/** Undefined for a report that does not say how it is drawn. */
export function setUpChart(report: Values, columns: unknown): ChartSetup | undefined {
  const stored = parseChartConfig(report.ChartConfigData);
  if (!stored) return undefined;
  const type = findChartType(report.ChartType);
  const config = withUsualRoles(nameColumns(stored, columns), type);
  const isOfSavedSearch = report.DatasourceType === 'CRV_SAVED_SEARCH';
  const hasSeries = !isEmpty(parameterOf(config, 'series')?.paramValue);
  return {
    type,
    config,
    effects: findEffects(readPreference(report) ?? stored, type),
    showLegend: hasSeries && !isOfSavedSearch ? 'on' : 'off',
  };
}

/** Different values of a role, in the order in which they first come. */
export const valuesOf = (rows: readonly Values[], role: string): readonly unknown[] => [
  ...new Set(rows.map((row) => row[role])),
];

/** What all slices of a pie make together. One that is worth nothing, or less, takes no part. */
export const sumSlices = (rows: readonly Values[]): number =>
  rows.reduce((sum, { value }) => sum + Math.max(0, Number(value) || 0), 0);

/** Slices come in the same order, whichever rows the user chooses. */
export const groupSlices = (rows: readonly Values[]): readonly Values[] =>
  valuesOf(rows, 'series').flatMap((series) => rows.filter((row) => row.series === series));
