import { isEmpty, isValues, type Values } from '../templates/record.ts';

/** Chart types by their codes. The app doesn't show reports with other codes. */
const chartTypes = {
  CRV_AREA: 'area',
  CRV_BAR: 'bar',
  CRV_BUBBLE: 'bubble',
  CRV_COMBO: 'combo',
  CRV_DONUT: 'donut',
  CRV_FUNNEL: 'funnel',
  CRV_PIE: 'pie',
  CRV_SCATTER: 'scatter',
} as const;

export type ReportChartType = (typeof chartTypes)[keyof typeof chartTypes];

const byCode: Readonly<Record<string, ReportChartType | undefined>> = chartTypes;

export const findChartType = (code: unknown): ReportChartType | undefined => byCode[String(code)];

/** Column with a certain role in a chart, or the value of a setting. */
export interface ChartParameter {
  /** The column's heading, or the setting's value. */
  readonly paramValue?: unknown;
  /** Id of a column in the report service, or an attribute of the records. Companies set either this or `paramId`. */
  readonly columnId?: unknown;
  readonly paramId?: unknown;
  /** "number" or "string". */
  readonly type?: unknown;
  /** Currency code of the values. Only the company knows it, since its report may have converted them. */
  readonly currency?: unknown;
}

export type ChartConfig = Values;

/** Parses the report's `ChartConfigData`. Undefined if it's missing or invalid. */
export function parseChartConfig(text: unknown): ChartConfig | undefined {
  if (typeof text !== 'string') return undefined;
  try {
    const config: unknown = JSON.parse(text);
    return isValues(config) && !Array.isArray(config) ? config : undefined;
  } catch {
    return undefined;
  }
}

export function parameterOf(config: ChartConfig, role: string): ChartParameter | undefined {
  const parameter = config[role];
  return isValues(parameter) ? parameter : undefined;
}

export function columnOf({ columnId, paramId }: ChartParameter): string | undefined {
  const id = isEmpty(columnId) ? paramId : columnId;
  return isEmpty(id) ? undefined : String(id);
}

/** Returns the type of the records that the report of a saved search counts. */
export function resourceOf(config: ChartConfig | undefined): string | undefined {
  const entity = config?.entity;
  return isValues(entity) && typeof entity.resourceName === 'string' ? entity.resourceName : undefined;
}
