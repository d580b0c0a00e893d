import { isPresent, isRecord } from '../values.ts';

/** The names of the sections that a row belongs to, the one at the top first. Without any it stands at the top itself. */
export type SectionPath = readonly string[];

export type GroupRow<Row> = (row: Row) => SectionPath;

/** For rows without what the others are grouped by. */
const otherRows: SectionPath = ['Section 1'];

export function groupByField(name: string): GroupRow<unknown> {
  return (row) => {
    const value = isRecord(row) ? row[name] : undefined;
    if (!isPresent(value)) return otherRows;
    return Array.isArray(value) ? value.map(String) : [String(value)];
  };
}

/** By the age of the field `date`. A day that a month lacks runs over into the next one. */
export function groupByDate(now = new Date()): GroupRow<unknown> {
  const [day, week, month, year] = [new Date(now), new Date(now), new Date(now), new Date(now)];
  day.setDate(day.getDate() - 1);
  week.setDate(week.getDate() - 7);
  month.setMonth(month.getMonth() - 1);
  year.setFullYear(year.getFullYear() - 1);
  return (row) => {
    const value = isRecord(row) ? row.date : undefined;
    if (!value) return otherRows;
    const date = value instanceof Date ? value : new Date(typeof value === 'number' ? value : String(value));
    // What cannot be read is before no date, and so stands where it is seen.
    if (!(date < day)) return ['In the past day'];
    if (!(date < week)) return ['In the past week'];
    if (!(date < month)) return ['In the past month'];
    return date < year ? ['Earlier'] : ['In the past year'];
  };
}
