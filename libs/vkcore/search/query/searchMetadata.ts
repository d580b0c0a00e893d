import { Hook } from '../../runtime/hook.ts';

export interface DateBucket {
  readonly from: string;
  readonly to: string;
}

/** How the search service names the attributes of one resource. */
export interface FieldNames {
  /** Its search fields by name. */
  readonly fields: { has(field: string): boolean };
  /** The field that an attribute of the app maps to: its override, else what the fields themselves say. */
  fieldOf(attribute: string): string | undefined;
}

/** What a query must know of the search service. Every resource here is a real type, never an alias. */
export interface SearchMetadata {
  getEntityName(resource: string): Promise<string | null | undefined>;
  /** The search fields that records are to come with. */
  getFields(resource: string): Promise<readonly string[] | null | undefined>;
  getFieldNames(resource: string): Promise<FieldNames | null | undefined>;
  /** The search fields of attributes to look for keywords in. */
  getKeywordFields(resource: string, attributes: readonly string[]): Promise<readonly string[] | null | undefined>;
  getDateBuckets(period: string): Promise<readonly DateBucket[] | null | undefined>;
}

const unknown = async () => undefined;

/** Filled by the search service's client, which itself builds on the queries. */
export const searchMetadata = new Hook<SearchMetadata>({
  getEntityName: unknown,
  getFields: unknown,
  getFieldNames: unknown,
  getKeywordFields: unknown,
  getDateBuckets: unknown,
});
