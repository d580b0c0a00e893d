/** A range of values by which reports group records by default. */
export interface DefaultBucket {
  readonly key: string;
  /**
   * Both bounds are optional, so code that reads a range has to expect either one to be missing.
   * They can be numbers or text.
   */
  readonly from?: number | string;
  readonly to?: number | string;
}

/**
 * Only `field` is required, so it's the one name that code can rely on.
 */
export interface ElasticMappedAttributeJson {
  readonly attributeUuid?: string;
  readonly field: string;
  readonly attributeType?: string;
  readonly pqeRestAttributeName?: string;
  readonly displayLabel?: string;
  readonly defaultBuckets?: readonly DefaultBucket[];
}

/** A search field of an entity. */
export class ElasticMappedAttribute {
  readonly attributeUuid: string | undefined;
  /** Name in criteria, sort orders and aggregations. */
  readonly field: string;
  readonly attributeType: string | undefined;
  /** Attribute name in the business objects. */
  readonly pqeRestAttributeName: string | undefined;
  readonly displayLabel: string | undefined;
  readonly defaultBuckets: readonly DefaultBucket[] | undefined;

  /**
   * Copies the members without defaults. A missing display label, for example, isn't replaced by
   * the field's name.
   */
  constructor(json: ElasticMappedAttributeJson) {
    this.attributeUuid = json.attributeUuid;
    this.field = json.field;
    this.attributeType = json.attributeType;
    this.pqeRestAttributeName = json.pqeRestAttributeName;
    this.displayLabel = json.displayLabel;
    this.defaultBuckets = json.defaultBuckets;
  }

  getAttributeUuid(): string | undefined {
    return this.attributeUuid;
  }

  getField(): string {
    return this.field;
  }

  getAttributeType(): string | undefined {
    return this.attributeType;
  }

  /**
   * Not interchangeable with getField, which returns the search field's name. Undefined if the
   * description names no such attribute.
   */
  getPqeRestAttributeName(): string | undefined {
    return this.pqeRestAttributeName;
  }

  getDisplayLabel(): string | undefined {
    return this.displayLabel;
  }

  /**
   * Returns the array from the JSON itself, not a copy. Undefined, rather than empty, if the
   * description has none.
   */
  getDefaultBuckets(): readonly DefaultBucket[] | undefined {
    return this.defaultBuckets;
  }
}
