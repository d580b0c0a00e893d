/*
 * Holds one saved search as it arrives in JSON and builds the path that fetches its results. The
 * constructor copies the JSON member by member without checks or defaults, so an absent optional
 * member stays undefined in the field and in its getter. Arrays and nested objects are shared with
 * the JSON, not cloned, and only their readonly types discourage changes. The path uses just the
 * UUID, the entity name and the caller's limit; the stored criteria, sort order and fields take no
 * part in it.
 */
import type { Criterion, SortEntry } from './criteria.ts';
import type { SearchLink } from './elasticEntity.ts';

export interface ElasticSavedSearchJson {
  readonly _entity: string;
  readonly name: string;
  readonly description?: string;
  readonly queryUuid: string;
  readonly access?: string;
  readonly user?: string;
  readonly keywords?: string;
  readonly q?: Criterion;
  readonly sort?: readonly SortEntry[];
  readonly fields?: readonly string[];
  readonly links?: readonly SearchLink[];
  readonly isDefault?: boolean;
  readonly isUpdatable?: boolean;
  readonly aggregations?: Readonly<Record<string, unknown>>;
}

/** A search that the company or a user has saved. */
export class ElasticSavedSearch {
  readonly entityName: string;
  readonly name: string;
  readonly description: string | undefined;
  readonly queryUuid: string;
  readonly access: string | undefined;
  readonly user: string | undefined;
  readonly keywords: string | undefined;
  readonly qParams: Criterion | undefined;
  readonly sort: readonly SortEntry[] | undefined;
  readonly fields: readonly string[] | undefined;
  readonly savedSearchLinks: readonly SearchLink[] | undefined;
  /**
   * Undefined means that the JSON has no such member, which is not the same as false.
   */
  readonly isDefault: boolean | undefined;
  readonly isUpdatable: boolean | undefined;
  readonly aggregations: Readonly<Record<string, unknown>> | undefined;

  constructor(json: ElasticSavedSearchJson) {
    this.entityName = json._entity;
    this.name = json.name;
    this.description = json.description;
    this.queryUuid = json.queryUuid;
    this.access = json.access;
    this.user = json.user;
    this.keywords = json.keywords;
    // The JSON calls this member q, so a search for "qParams" in a response finds nothing. The
    // same goes for links, which becomes savedSearchLinks.
    this.qParams = json.q;
    this.sort = json.sort;
    this.fields = json.fields;
    this.savedSearchLinks = json.links;
    this.isDefault = json.isDefault;
    this.isUpdatable = json.isUpdatable;
    this.aggregations = json.aggregations;
  }

  getEntityName(): string {
    return this.entityName;
  }

  getName(): string {
    return this.name;
  }

  getDescription(): string | undefined {
    return this.description;
  }

  getQueryUuid(): string {
    return this.queryUuid;
  }

  getAccess(): string | undefined {
    return this.access;
  }

  getUser(): string | undefined {
    return this.user;
  }

  getKeywords(): string | undefined {
    return this.keywords;
  }

  getQParams(): Criterion | undefined {
    return this.qParams;
  }

  getSort(): readonly SortEntry[] | undefined {
    return this.sort;
  }

  getFields(): readonly string[] | undefined {
    return this.fields;
  }

  getSavedSearchLinks(): readonly SearchLink[] | undefined {
    return this.savedSearchLinks;
  }

  getIsDefault(): boolean | undefined {
    return this.isDefault;
  }

  getIsUpdatable(): boolean | undefined {
    return this.isUpdatable;
  }

  getAggregations(): Readonly<Record<string, unknown>> | undefined {
    return this.aggregations;
  }

  /** Returns the path of the results, relative to the service's URL. */
  getSavedSearchRequest(limit: number): string {
    // Both stored values are encoded, so a slash or an ampersand in them can't split the path or
    // add a parameter. UUID "a/b", entity "Deal" and limit 25 give
    // "a%2Fb/results?limit=25&entity=Deal".
    return `${encodeURIComponent(this.queryUuid)}/results?limit=${limit}&entity=${encodeURIComponent(this.entityName)}`;
  }
}
