import type { JsonObject } from '../../route.ts';

export type FieldKind = 'String' | 'Number' | 'Currency' | 'Percentage' | 'Boolean' | 'Date' | 'DateTime';

type Bucket = { readonly key: string; readonly from?: number | string; readonly to?: number | string };

export interface FieldSeed {
  readonly name: string;
  /** Where records contain the value. "Address.City" refers to a child collection. */
  readonly attribute: string;
  readonly kind: FieldKind;
  readonly label: string;
  /** Ranges by which reports can group records. */
  readonly buckets?: readonly Bucket[] | undefined;
  /** Texts that users see for the field's codes. */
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
  /** Fields in which keywords are searched. The first one is the record's name. */
  readonly keywordFields: readonly string[];
  readonly sortableFields: readonly string[];
  /** Attribute that contains the owner of a record. */
  readonly owner?: string | undefined;
  readonly savedSearches: readonly SavedSearchSeed[];
}
