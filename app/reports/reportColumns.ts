import { isValues } from '../templates/record.ts';

/** Column as described by the report service. */
export interface ReportColumn {
  /** Name of the property that contains the column's values in each row. */
  readonly name: string;
  readonly id: string;
  readonly heading: string;
  /** The column in the service's own syntax: the table and the column, separated by a dot. */
  readonly formula: string;
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

/** Reads the columns from the `metadata` of a response. */
export const readColumns = (metadata: unknown): readonly ReportColumn[] =>
  Object.entries(isValues(metadata) ? metadata : {}).flatMap(([key, column]) => {
    if (!isValues(column)) return [];
    return {
      name: textOf(column.name) || key,
      id: textOf(column['wyk-sql:columnID']),
      heading: textOf(column['wyk-sql:columnHeading']),
      formula: textOf(column['wyk-sql:sqlFormula']),
    };
  });
