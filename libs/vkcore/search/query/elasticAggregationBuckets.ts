import type { CollectionOfRows } from '../../model/collectionOfRows.ts';

/** The attributes that a card on the home page counts. */
export interface CountedAttributes {
  /** Records are counted by the values of this attribute. */
  readonly bucket?: string | undefined;
  /** The only value to count for each of these attributes. */
  readonly category?: Readonly<Record<string, unknown>> | undefined;
}

/** Counts the records of a page by their values, for a card on the home page. */
export class ElasticAggregationBuckets<Setting extends CountedAttributes = CountedAttributes> {
  readonly totalCount: number;
  /** In order of first appearance. Records without a value have an entry of their own. */
  readonly buckets: ReadonlyMap<unknown, number>;
  readonly categoryCount: ReadonlyMap<unknown, number>;
  savedSearchRun = false;

  constructor(
    readonly rows: CollectionOfRows | undefined,
    readonly cardSetting: Setting,
  ) {
    const records = rows?.rows ?? [];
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
