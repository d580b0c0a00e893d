import { isEmpty, isValues, type Values } from '../templates/record.ts';
import { type ChartConfig, columnOf } from './chartConfig.ts';
import type { ReportColumn } from './reportColumns.ts';

/** Roles in the chart for which the report must have a column. */
const requiredRoles = ['xAxis', 'yAxis', 'zAxis', 'group', 'series', 'targetValue', 'value'];

interface Role {
  readonly name: string;
  readonly column: string | undefined;
  readonly isNumber: boolean;
}

function findRole(name: string, entry: unknown, columns: readonly ReportColumn[]): Role | undefined {
  const byHeading = (heading: unknown) => columns.findLast((column) => column.heading === heading)?.name;
  if (!isValues(entry)) return { name, column: byHeading(entry), isNumber: false };
  const id = columnOf(entry);
  const { paramValue, type } = entry;
  const column = id === undefined ? byHeading(paramValue) : columns.findLast((each) => each.id === id)?.name;
  if (column !== undefined) return { name, column, isNumber: type === 'number' };
  const isNamed = id !== undefined || !isEmpty(paramValue);
  if (isNamed && requiredRoles.includes(name)) {
    throw new Error(`Column mismatch error for ${name} with value: ${paramValue}`);
  }
  return undefined;
}

/**
 * Converts rows of the report service to chart items. Each item contains the row's values by their roles in the chart.
 * Throws if the report lacks a column that the chart needs.
 */
export function toChartItems(
  rows: readonly Values[],
  columns: readonly ReportColumn[],
  config: ChartConfig,
): readonly Values[] {
  const roles = Object.entries(config).flatMap(([name, entry]): readonly Role[] => {
    const role = entry ? findRole(name, entry, columns) : undefined;
    return role ? [role] : [];
  });
  return rows.map((row) =>
    Object.fromEntries(
      roles.map(({ name, column, isNumber }) => {
        const value = column === undefined ? undefined : row[column];
        return [name, isNumber ? Number(value) || 0 : value];
      }),
    ),
  );
}

/** Returns the chart items in the core's answer for a saved search. */
export function readCountedItems(answer: unknown): readonly Values[] {
  const data = isValues(answer) ? answer.data : undefined;
  const items = isValues(data) ? data.chartData : undefined;
  return Array.isArray(items) ? items : [];
}
