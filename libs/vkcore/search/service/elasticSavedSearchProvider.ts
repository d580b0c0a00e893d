import { getLoadedDefinition } from '../../definition/loadedDefinition.ts';
import { getRealTypeOfResource } from '../../definition/resourceNames.ts';
import { compareEntityToResourceCriteria, getAliasForResource } from '../../model/typeLibrary.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { type FieldCriterion, getConditions, isGroup } from '../query/criteria.ts';
import type { ElasticSavedSearch, ElasticSavedSearchJson } from '../query/elasticSavedSearch.ts';
import { FieldMapping } from './fieldMapping.ts';
import { toRealTypes } from './searchedResources.ts';
import { type SavedSearchMap, SearchSchema } from './searchSchema.ts';

/** Where saved searches come from: only the device, the device or else the server, or always the server. */
export type Freshness = 'getStored' | 'get' | 'renew';

const searchesOf = (resource: string) => SearchSchema.current.of(getRealTypeOfResource(resource)).savedSearches;

/** Provides the definitions of saved searches. */
export class ElasticSavedSearchProvider {
  static getInstance(): ElasticSavedSearchProvider {
    return Runtime.current.get(ElasticSavedSearchProvider);
  }

  /** Returns saved searches by ID. For an alias, returns those of its real type that search for its kind of records. */
  async getSavedSearches(resource: string, freshness: Freshness = 'get'): Promise<SavedSearchMap> {
    const all = [...((await searchesOf(resource)[freshness]()) ?? [])];
    const library = getLoadedDefinition()?.typeLib;
    const alias = library && getAliasForResource(resource, library);
    if (!alias) return new Map(all);
    const names = await FieldMapping.of(resource, freshness === 'getStored' ? 'getStored' : 'get');
    // The criteria of a saved search contain the service's attribute names, those of an alias the application's.
    const selectsAlias = ({ attribute, value }: FieldCriterion) =>
      compareEntityToResourceCriteria({ attribute: names?.attributeOf(attribute) ?? attribute, value }, alias);
    const isOfResource = ({ qParams }: ElasticSavedSearch) =>
      getConditions(qParams).some((each) => !isGroup(each) && selectsAlias(each));
    return new Map(all.filter(([, search]) => isOfResource(search)));
  }

  async getSavedSearch(resource: string, id: string, freshness: Freshness = 'get'): Promise<ElasticSavedSearch | null> {
    return (await searchesOf(resource)[freshness]())?.get(id) ?? null;
  }

  /** Stores all searches of a real type as if the server had sent them. */
  storeSavedSearches(resource: string, searches: readonly ElasticSavedSearchJson[]): Promise<void> {
    return searchesOf(resource).store(searches);
  }

  async deleteCachedSavedSearches(resources: readonly string[]): Promise<void> {
    await Promise.all(toRealTypes(resources).map((resource) => searchesOf(resource).drop()));
  }
}
