import { isEmpty, isValues, type Values } from '../templates/record.ts';
import { type ChartConfig, columnOf } from './chartConfig.ts';
import type { ReportColumn } from './reportColumns.ts';

/** Roles whose column must exist. Without it, the chart would be wrong. */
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
 * Converts rows of the report service to chart items. The configuration gives roles to the columns, and an item
 * contains its values by role. Throws if a column is missing that the chart needs.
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

/** Returns the items that the search service has counted, from the core's response. */
export function readCountedItems(answer: unknown): readonly Values[] {
  const data = isValues(answer) ? answer.data : undefined;
  const items = isValues(data) ? data.chartData : undefined;
  return Array.isArray(items) ? items : [];
}
