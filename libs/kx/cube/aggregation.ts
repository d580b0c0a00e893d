export const CubeAggregation = {
  SUM: 'sum',
  AVERAGE: 'average',
  VARIANCE: 'variance',
  STDDEV: 'stddev',
  NONE: 'none',
  FIRST: 'first',
  MIN: 'min',
  MAX: 'max',
  COUNT: 'count',
  CUSTOM: 'custom',
} as const;

export type CubeAggregation = (typeof CubeAggregation)[keyof typeof CubeAggregation];

export type CustomAggregation = (current: unknown, incoming: unknown) => unknown;

/** Aggregated value of a cell, and the rows that it comes from. */
export interface CubeAggregateValue {
  readonly value: unknown;
  readonly rows: unknown[];
  /** For the average: the sum of the values. */
  readonly sum?: number;
  /** For the variance: the sum of the squared differences from the mean. `value` contains the mean. */
  readonly square?: number;
}

const isPresent = (value: unknown) => value !== undefined && value !== null;

type AddNumber = (current: CubeAggregateValue, incoming: number) => Omit<CubeAggregateValue, 'rows'>;

const addToMean: AddNumber = ({ value, square = 0, rows }, incoming) => {
  const previousMean = Number(value);
  const mean = previousMean + (incoming - previousMean) / (rows.length + 1);
  return { value: mean, square: square + (incoming - previousMean) * (incoming - mean) };
};

const numericAggregations: Readonly<
  Partial<Record<CubeAggregation, { readonly add: AddNumber; readonly start?: object }>>
> = {
  sum: { add: ({ value }, incoming) => ({ value: Number(value) + incoming }) },
  min: { add: ({ value }, incoming) => ({ value: Math.min(Number(value), incoming) }) },
  max: { add: ({ value }, incoming) => ({ value: Math.max(Number(value), incoming) }) },
  average: {
    add: ({ sum = 0, rows }, incoming) => ({ value: (sum + incoming) / (rows.length + 1), sum: sum + incoming }),
  },
  variance: { add: addToMean, start: { square: 0 } },
  stddev: { add: addToMean, start: { square: 0 } },
};

/** Aggregates numbers. If any value isn't a number, the result is NaN. */
function addNumber(
  aggregation: CubeAggregation,
  current: CubeAggregateValue | undefined,
  incoming: unknown,
): Omit<CubeAggregateValue, 'rows'> | undefined {
  const rule = numericAggregations[aggregation];
  if (!rule) return undefined;
  const isNumber = typeof incoming === 'number' && (!current || typeof current.value === 'number');
  if (!isNumber || Number.isNaN(current?.value)) return { value: Number.NaN };
  if (!current) return { value: incoming, ...rule.start, ...(aggregation === 'average' && { sum: incoming }) };
  return rule.add(current, incoming);
}

/** Adds the row to the list of its cell, which is changed in place. */
function appendRow(current: CubeAggregateValue | undefined, row: unknown): unknown[] {
  const rows = current?.rows ?? [];
  rows.push(row);
  return rows;
}

/** Adds a row to a cell. A row without a value is ignored, unless the aggregation is "custom" or "none". */
export function aggregate(
  aggregation: CubeAggregation,
  current: CubeAggregateValue | undefined,
  incoming: unknown,
  row: unknown,
  callback?: CustomAggregation,
  receiver?: unknown,
): CubeAggregateValue | undefined {
  if (aggregation === 'custom') {
    const presentValue = isPresent(incoming) ? incoming : undefined;
    return {
      value: callback && Reflect.apply(callback, receiver, [current?.value, presentValue]),
      rows: appendRow(current, row),
    };
  }
  if (aggregation === 'none') return { value: null, rows: appendRow(current, row) };
  if (!isPresent(incoming)) return current;
  if (aggregation === 'count') return { value: Number(current?.value ?? 0) + 1, rows: appendRow(current, row) };
  if (aggregation === 'first') return { value: current ? current.value : incoming, rows: appendRow(current, row) };
  const added = addNumber(aggregation, current, incoming);
  return added && { ...added, rows: appendRow(current, row) };
}

/** Returns the displayed value of a cell. The variance and the standard deviation are those of a sample. */
export function readValue(aggregation: CubeAggregation, cell: CubeAggregateValue | undefined): unknown {
  if (!cell || (aggregation !== 'variance' && aggregation !== 'stddev')) return cell?.value;
  if (Number.isNaN(cell.value)) return Number.NaN;
  const variance = cell.rows.length > 1 ? (cell.square ?? 0) / (cell.rows.length - 1) : 0;
  return aggregation === 'stddev' ? Math.sqrt(variance) : variance;
}
