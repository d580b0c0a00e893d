import type { CollectionOfRows } from '../../model/collectionOfRows.ts';

/** What a card of the home page counts. */
export interface CountedAttributes {
  /** The attribute by whose values the records are counted. */
  readonly bucket?: string | undefined;
  /** Attributes, each with the one value that is counted. */
  readonly category?: Readonly<Record<string, unknown>> | undefined;
}

/** Counts over a page of records, for a card of the home page. */
export class ElasticAggregationBuckets<Setting extends CountedAttributes = CountedAttributes> {
  readonly totalCount: number;
  /** In the order of first appearance. Records without a value are counted too, under that. */
  readonly buckets: ReadonlyMap<unknown, number>;
  readonly categoryCount: ReadonlyMap<unknown, number>;
  savedSearchRun = false;

  constructor(
    readonly rows: CollectionOfRows | undefined,
    readonly cardSetting: Setting,
  ) {
    const records = rows?.getRows() ?? [];
    const { bucket = '', category = {} } = cardSetting;
    const expected = Object.entries(category);
    this.totalCount = records.length;
    this.buckets = count(records.map((row) => row.get(bucket)));
    this.categoryCount = count(
      records.flatMap((row) => expected.filter(([name, value]) => row.get(name) === value).map(([, value]) => value)),
    );
  }

  getTotalCount(): number {
    return this.totalCount;
  }

  getBuckets(): ReadonlyMap<unknown, number> {
    return this.buckets;
  }

  getCategoryCount(): ReadonlyMap<unknown, number> {
    return this.categoryCount;
  }

  setSavedSearchRun(wasRun: boolean): void {
    this.savedSearchRun = wasRun;
  }

  wasSavedSearchRun(): boolean {
    return this.savedSearchRun;
  }
}

function count(values: readonly unknown[]): ReadonlyMap<unknown, number> {
  const counts = new Map<unknown, number>();
  for (const value of values) counts.set(value, (counts.get(value) ?? 0) + 1);
  return counts;
}
