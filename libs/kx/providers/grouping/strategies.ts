import { isPresent, isRecord } from '../values.ts';

/** Names of the sections that contain a row, starting at the top. Empty for a row at the top level. */
export type SectionPath = readonly string[];

export type GroupRow<Row> = (row: Row) => SectionPath;

/** Section for rows that have no value to group by. */
const otherRows: SectionPath = ['Section 1'];

export function groupByField(name: string): GroupRow<unknown> {
  return (row) => {
    const value = isRecord(row) ? row[name] : undefined;
    if (!isPresent(value)) return otherRows;
    return Array.isArray(value) ? value.map(String) : [String(value)];
  };
}

/**
 * Groups rows by the age of their `date`. On March 31, a month ago is in early March, because there is no February 31.
 */
export function groupByDate(now = new Date()): GroupRow<unknown> {
  const [dayAgo, weekAgo, monthAgo, yearAgo] = [new Date(now), new Date(now), new Date(now), new Date(now)];
  dayAgo.setDate(dayAgo.getDate() - 1);
  weekAgo.setDate(weekAgo.getDate() - 7);
  monthAgo.setMonth(monthAgo.getMonth() - 1);
  yearAgo.setFullYear(yearAgo.getFullYear() - 1);
  return (row) => {
    const value = isRecord(row) ? row.date : undefined;
    if (!value) return otherRows;
    const date = value instanceof Date ? value : new Date(typeof value === 'number' ? value : String(value));
    // Invalid dates fail all comparisons, and so appear in the first section, where users notice them.
    if (!(date < dayAgo)) return ['In the past day'];
    if (!(date < weekAgo)) return ['In the past week'];
    if (!(date < monthAgo)) return ['In the past month'];
    return date < yearAgo ? ['Earlier'] : ['In the past year'];
  };
}
