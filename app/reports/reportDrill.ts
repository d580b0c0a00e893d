import type { ReportObject } from '../shell/navigationParameters.ts';
import { isEmpty, isValues, type Values } from '../templates/record.ts';
import { type ChartConfig, columnOf, parameterOf, resourceOf } from './chartConfig.ts';
import type { RecordFilter } from './recordFilter.ts';
import type { ReportColumn } from './reportColumns.ts';

/** Details of the chart item that the user wants to look into. */
export interface DrillActionDetail {
  readonly detail: { readonly group?: unknown; readonly series?: unknown; readonly itemData?: unknown };
  /** Values of the report's row. */
  readonly dataVisualizationConfig: Values;
  readonly chartConfigData: ChartConfig;
}

const isLinked = ({ dataVisualizationConfig, chartConfigData: { drilldown } }: DrillActionDetail) =>
  dataVisualizationConfig.DatasourceType === 'CRV_SAVED_SEARCH' && isValues(drilldown) && drilldown.type === 'link';

/**
 * By chart type, the role in the chart that identifies the records behind an item. Items of other chart types can't be
 * opened.
 */
const drilledRoles: Readonly<Record<string, 'group' | 'series' | undefined>> = {
  CRV_AREA: 'group',
  CRV_BAR: 'group',
  CRV_COMBO: 'group',
  CRV_DONUT: 'series',
  CRV_FUNNEL: 'series',
  CRV_PIE: 'series',
};

export interface RecordDrill {
  readonly objectName: string;
  readonly reportObject: ReportObject;
}

/** Returns the records behind an item that a saved search has counted. Undefined if the report or the item has none. */
export function findDrilledRecords(drill: DrillActionDetail, resource: string | undefined): RecordDrill | undefined {
  const { dataVisualizationConfig: report, chartConfigData: config } = drill;
  const { itemData } = drill.detail;
  const role = drilledRoles[String(report.ChartType)];
  const objectName = resource ?? resourceOf(config);
  if (!isLinked(drill) || !isValues(itemData) || !role || !objectName) return undefined;
  const { qCriteria } = itemData;
  const elastic = {
    queryId: String(report.DatasourceIdentifier),
    ...(Array.isArray(qCriteria) && { queryCriteria: qCriteria }),
    processQparams: false,
  };
  const field = itemData.attributeLabel ?? parameterOf(config, role)?.paramValue;
  return { objectName, reportObject: { elastic, field, value: itemData[role] } };
}

interface DrillFilter {
  readonly filterColumn: string;
  readonly filterValue: unknown;
}

function findFilters(
  { detail, chartConfigData: config }: DrillActionDetail,
  columns: readonly ReportColumn[],
  record: RecordFilter | undefined,
): readonly DrillFilter[] {
  const itemData = isValues(detail.itemData) ? detail.itemData : {};
  const columnFor = (role: string) => {
    const parameter = parameterOf(config, role);
    const column = parameter && columns.findLast(({ id }) => id === columnOf(parameter));
    return column?.formula.slice(column.formula.indexOf('.') + 1);
  };
  const filterBy = (role: string, isWanted: boolean): readonly DrillFilter[] => {
    const filterColumn = columnFor(role);
    return isWanted && filterColumn ? [{ filterColumn, filterValue: itemData[role] }] : [];
  };
  const isFilled = (role: 'group' | 'series') => !isEmpty(detail[role]) && !isEmpty(itemData[role]);
  // If no filter value is selected, the item includes the rows of all values.
  const isFiltered = !isEmpty(itemData.reportFilter) && (!isEmpty(detail.group) || !isEmpty(detail.series));
  return [
    ...filterBy('group', isFilled('group')),
    ...filterBy('series', isFilled('series')),
    ...filterBy('reportFilter', isFiltered),
    ...(record ? [{ filterColumn: record.column, filterValue: record.value }] : []),
  ];
}

/** Returns the origin of a host, which users enter with or without a scheme. Undefined if it's invalid. */
function toOrigin(host: string): string | undefined {
  try {
    return new URL(`https://${host.trim().replace(/^https?:\/\//i, '')}`).origin;
  } catch {
    return undefined;
  }
}

function toAddress(origin: string, path: string, filters: readonly DrillFilter[]): string {
  const page = `${origin}/analytics/wyk.dll?Go&path=${encodeURIComponent(path)}`;
  if (filters.length === 0) return page;
  const parameters = filters.map(({ filterColumn, filterValue }, at) => {
    const first = 3 * at + 1;
    const [column, value] = [filterColumn, String(filterValue ?? '')].map(encodeURIComponent);
    return `&P${first}=eq&P${first + 1}=${column}&P${first + 2}=%22${value}%22`;
  });
  return `${page}&Action=Navigate&P0=${filters.length}${parameters.join('')}`;
}

/** Data needed to find an item's page in the report service. */
export interface ReportContext {
  readonly host: string | undefined;
  readonly columns: readonly ReportColumn[];
  readonly recordFilter: RecordFilter | undefined;
}

/** Returns the address of an item's page in the report service. Undefined if the report has no such page. */
export function findDrilledPage(drill: DrillActionDetail, context: ReportContext): string | undefined {
  const { detail, chartConfigData } = drill;
  const { drilldown } = chartConfigData;
  const path = !isLinked(drill) && isValues(drilldown) ? drilldown.path : undefined;
  const { host, columns, recordFilter } = context;
  const origin = host && toOrigin(host);
  if (typeof path !== 'string' || !path || !origin) return undefined;
  if (isEmpty(detail.group) && isEmpty(detail.series)) return undefined;
  return toAddress(origin, path, findFilters(drill, columns, recordFilter));
}
