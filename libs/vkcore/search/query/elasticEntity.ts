/**
 * Wraps the search service's description of an object type and works out which resource belongs to
 * it. The ElasticEntity constructor copies the JSON's members unchanged and derives a single
 * value, the resource, through mapEntityToObject. That function needs only the JSON, so it can
 * also be used without creating an ElasticEntity.
 */
export interface SearchLink {
  readonly rel?: string;
  readonly name?: string;
  readonly href: string;
}

/**
 * Only `entityName` is required. Other members can be missing and then stay undefined in
 * ElasticEntity.
 */
export interface ElasticEntityJson {
  readonly entityName: string;
  readonly localizedName?: string;
  readonly entityUuid?: string;
  readonly isDocument?: boolean;
  readonly isEnabled?: boolean;
  readonly links?: readonly SearchLink[];
  readonly pqeRestResourceName?: string;
  readonly pqeRestPrimaryKeyAttributeName?: string;
}

/** An object type as described by the search service. */
export class ElasticEntity {
  readonly entityName: string;
  readonly localizedName: string | undefined;
  readonly entityUuid: string | undefined;
  readonly isDocument: boolean | undefined;
  readonly isEnabled: boolean | undefined;
  readonly entityLinks: readonly SearchLink[] | undefined;
  readonly pqeRestResourceName: string | undefined;
  readonly pqeRestPrimaryKeyAttributeName: string | undefined;
  /** Resource name of the entity. Undefined if it isn't a business object. */
  readonly resource: string | undefined;

  constructor(json: ElasticEntityJson) {
    this.entityName = json.entityName;
    this.localizedName = json.localizedName;
    this.entityUuid = json.entityUuid;
    this.isDocument = json.isDocument;
    this.isEnabled = json.isEnabled;
    // Renamed from `links`, and the same array as in the JSON, not a copy.
    this.entityLinks = json.links;
    this.pqeRestResourceName = json.pqeRestResourceName;
    this.pqeRestPrimaryKeyAttributeName = json.pqeRestPrimaryKeyAttributeName;
    // Derived once here, so getResource is a plain read.
    this.resource = mapEntityToObject(json);
  }

  getEntityName(): string {
    return this.entityName;
  }

  getLocalizedName(): string | undefined {
    return this.localizedName;
  }

  getEntityUuid(): string | undefined {
    return this.entityUuid;
  }

  getIsDocument(): boolean | undefined {
    return this.isDocument;
  }

  getIsEnabled(): boolean | undefined {
    return this.isEnabled;
  }

  getEntityLinks(): readonly SearchLink[] | undefined {
    return this.entityLinks;
  }

  /**
   * Returns the name exactly as described. For { entityName: 'Lead' } this is undefined, while
   * getResource returns "leads".
   */
  getPqeRestResourceName(): string | undefined {
    return this.pqeRestResourceName;
  }

  getPqeRestPrimaryKeyAttributeName(): string | undefined {
    return this.pqeRestPrimaryKeyAttributeName;
  }

  getResource(): string | undefined {
    return this.resource;
  }
}

/** Resources of entities whose description doesn't contain one. */
const standardResources: ReadonlyMap<string, string> = new Map([
  ['Opportunity', 'opportunities'],
  ['CRMServiceRequest', 'serviceRequests'],
  ['Account', 'accounts'],
  ['Contact', 'contacts'],
  ['Lead', 'leads'],
]);

/**
 * The description's own name has priority. Because of ||, an empty name also falls back to the
 * standard resources. Entity names must match exactly, including case: "Lead" gives "leads", but
 * "lead" gives undefined.
 */
export function mapEntityToObject({ pqeRestResourceName, entityName }: ElasticEntityJson): string | undefined {
  return pqeRestResourceName || standardResources.get(entityName);
}
