import { isValues } from '../templates/record.ts';

/** What the report service tells of a column. */
export interface ReportColumn {
  /** Under which the rows have its values. */
  readonly name: string;
  readonly id: string;
  readonly heading: string;
  /** The column in the service's own language: table and column with a point between them. */
  readonly formula: string;
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

/** The columns of an answer, from its `metadata`. */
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
