import { Hook } from '../../runtime/hook.ts';

export interface DateBucket {
  readonly from: string;
  readonly to: string;
}

/** The search service's names for the attributes of a resource. */
export interface FieldNames {
  /** The resource's search fields, by name. */
  readonly fields: { has(field: string): boolean };
  /** Returns the search field for an attribute. Overrides take precedence over the service's own mapping. */
  fieldOf(attribute: string): string | undefined;
}

/** Information about the search service that queries need. Every resource is a real type, never an alias. */
export interface SearchMetadata {
  getEntityName(resource: string): Promise<string | null | undefined>;
  /** Returns the search fields to request with each record. */
  getFields(resource: string): Promise<readonly string[] | null | undefined>;
  getFieldNames(resource: string): Promise<FieldNames | null | undefined>;
  /** Returns the search fields in which to look for keywords. */
  getKeywordFields(resource: string, attributes: readonly string[]): Promise<readonly string[] | null | undefined>;
  getDateBuckets(period: string): Promise<readonly DateBucket[] | null | undefined>;
}

const returnNothing = async () => undefined;

/** Set by the search service's client, which can't be imported here because it depends on the queries. */
export const searchMetadata = new Hook<SearchMetadata>({
  getEntityName: returnNothing,
  getFields: returnNothing,
  getFieldNames: returnNothing,
  getKeywordFields: returnNothing,
  getDateBuckets: returnNothing,
});
