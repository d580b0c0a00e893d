import type { JsonObject } from '../../route.ts';

export type FieldKind = 'String' | 'Number' | 'Currency' | 'Percentage' | 'Boolean' | 'Date' | 'DateTime';

type Bucket = { readonly key: string; readonly from?: number | string; readonly to?: number | string };

export interface FieldSeed {
  readonly name: string;
  /** Where records have its value. "Address.City" leads into a child collection. */
  readonly attribute: string;
  readonly kind: FieldKind;
  readonly label: string;
  /** The ranges that reports group by. */
  readonly buckets?: readonly Bucket[] | undefined;
  /** What people read for its codes. */
  readonly meanings?: Readonly<Record<string, string>> | undefined;
}

export interface SavedSearchSeed {
  readonly queryUuid: string;
  readonly name: string;
  readonly isDefault: boolean;
  readonly q: JsonObject;
  readonly sort: readonly JsonObject[];
}

/** A resource that the search service indexes. */
export interface EntitySeed {
  readonly name: string;
  readonly label: string;
  readonly resource: string;
  readonly fields: readonly FieldSeed[];
  /** The fields that keywords are looked for in, the one that names a record first. */
  readonly keywordFields: readonly string[];
  readonly sortableFields: readonly string[];
  /** The attribute that tells whose a record is. */
  readonly owner?: string | undefined;
  readonly savedSearches: readonly SavedSearchSeed[];
}
