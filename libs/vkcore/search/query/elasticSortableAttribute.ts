/**
 * Carries from JSON whether records can be sorted by one attribute. The constructor copies the
 * members unchanged, so a missing isSortable stays undefined instead of becoming false, and a
 * missing attributeUuid stays undefined as well.
 */
export interface ElasticSortableAttributeJson {
  readonly attributeUuid?: string;
  readonly attributeName: string;
  readonly isSortable?: boolean;
}

/** Describes whether the search service can sort by an attribute. */
export class ElasticSortableAttribute {
  readonly attributeUuid: string | undefined;
  readonly attributeName: string;
  readonly isSortable: boolean | undefined;

  constructor(json: ElasticSortableAttributeJson) {
    this.attributeUuid = json.attributeUuid;
    this.attributeName = json.attributeName;
    this.isSortable = json.isSortable;
  }

  getAttributeUuid(): string | undefined {
    return this.attributeUuid;
  }

  getAttributeName(): string {
    return this.attributeName;
  }

  getIsSortable(): boolean | undefined {
    return this.isSortable;
  }
}
