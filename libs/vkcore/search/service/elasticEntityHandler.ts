/*
 * Answers lookups between resources, entity names, fields and attributes from the schema that
 * SearchSchema.current holds; the handler keeps no state of its own. The static getters read only
 * what is already in memory, while the async methods await a load through the same schema objects.
 * Entity lookups go through the helpers at the end, which turn an absent map into an empty one and
 * may request the list again when a resource is missing. Some methods log a failure and return a
 * fallback value, whereas others let it reach the caller. Saved searches, date buckets and
 * resource lists are delegated to their own modules.
 */
import { getRealTypeActiveResources, getRealTypeOfResource } from '../../definition/resourceNames.ts';
import { getEntitiesFetchedFlag } from '../../definition/searchAvailability.ts';
import { orElse } from '../../log/attempts.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { type ElasticEntity, type ElasticEntityJson, mapEntityToObject } from '../query/elasticEntity.ts';
import type { ElasticMappedAttribute } from '../query/elasticMappedAttribute.ts';
import type { ElasticSavedSearch } from '../query/elasticSavedSearch.ts';
import type { DateBucket } from '../query/searchMetadata.ts';
import { fetchDateBuckets, getDateBuckets } from './dateBuckets.ts';
import { ElasticSavedSearchProvider } from './elasticSavedSearchProvider.ts';
import { refreshSchema } from './schemaRefresh.ts';
import { canCallService } from './searchCalls.ts';
import { getGlobalSearchTypes, getUserAccessibleTypes } from './searchedResources.ts';
import { type AttributeMap, type EntityMap, type FieldMap, SearchSchema } from './searchSchema.ts';

type Names = readonly string[];

/** Provides the search service's entities, with their fields and attributes. Resources are real types. */
export class ElasticEntityHandler {
  static getInstance(): ElasticEntityHandler {
    return Runtime.current.get(ElasticEntityHandler);
  }

  /**
   * Starts no load. An empty map can mean either that nothing is in memory or that there are no
   * entities; getElasticEntitiesMap keeps the two cases apart.
   */
  static get elasticEntitiesMap(): EntityMap {
    return SearchSchema.current.entities.inMemory ?? new Map();
  }

  static get elasticEntitiesFieldMap(): ReadonlyMap<string, FieldMap> {
    return SearchSchema.current.collect(({ fields }) => fields.inMemory);
  }

  static get elasticEntitiesAttributeMap(): ReadonlyMap<string, AttributeMap> {
    return SearchSchema.current.collect(({ attributes }) => attributes.inMemory);
  }

  async createEntitiesMap(): Promise<void> {
    await getEntities();
  }

  refreshEntitiesMap(force = false): Promise<void> {
    return refreshSchema({ force });
  }

  /** Returns undefined until the map is built. */
  getElasticEntitiesMap(): EntityMap | undefined {
    return SearchSchema.current.entities.inMemory;
  }

  /** Also returns undefined if the entities can't be fetched. */
  async getElasticEntity(resource: string): Promise<ElasticEntity | undefined> {
    const { entities } = SearchSchema.current;
    const read = () => (canCallService() ? entities.get() : entities.getStored());
    // The map is keyed by real type, so an alias has to be converted before the lookup.
    return (await orElse('getElasticEntity ERROR: ', undefined, read))?.get(getRealTypeOfResource(resource));
  }

  /**
   * The resource is looked up as given, without converting an alias. A resource missing from the
   * map can cause the entity list to be requested again before null is returned.
   */
  getEntityNameFromResource(resource: string): Promise<string | null> {
    return orElse('getEntityNameFromResource ERROR: ', null, async () => {
      return (await getEntitiesWith([resource])).get(resource)?.entityName ?? null;
    });
  }

  /**
   * If several resources share the entity name, the last one in map order wins. A failed load
   * rejects here instead of giving null.
   */
  async getResourceFromEntityName(entityName: string): Promise<string | null> {
    return (await this.getResourcesForEntityNames([entityName])).at(-1) ?? null;
  }

  /**
   * Resources without an entity are skipped, so positions in the result don't match those in the
   * input: three resources, one of them without an entity, give two names. A failure gives an
   * empty list, which searchManyTypes treats like a search without entity restrictions.
   */
  getEntityNamesForResources(resources: Names): Promise<Names> {
    return orElse('getEntityNamesForResources ERROR: ', [], async () => getEntityNames(resources, await getEntities()));
  }

  /**
   * Results follow the order of the map, not that of the given names, and unknown names are
   * ignored.
   */
  async getResourcesForEntityNames(entityNames: Names): Promise<Names> {
    const entities = [...(await getEntities())];
    return entities.filter(([, { entityName }]) => entityNames.includes(entityName)).map(([resource]) => resource);
  }

  /** Returns the names of all entities that the global search includes. */
  async getAllEntityNames(): Promise<Names> {
    const resources = await getGlobalSearchTypes();
    // Resources can share an entity, so the set keeps each name once.
    return [...new Set(getEntityNames(resources, await getEntitiesWith(resources)))];
  }

  async getAllResourceNames(): Promise<Names> {
    return [...(await getEntities()).keys()];
  }

  /**
   * Awaits the load and discards the result; use getElasticMappedFieldsForResource to get the
   * fields. A failure rejects.
   */
  async createFieldsMapForResource(resource: string): Promise<void> {
    await SearchSchema.current.of(resource).fields.get();
  }

  async createAttributesMapForResource(resource: string): Promise<void> {
    await SearchSchema.current.of(resource).attributes.get();
  }

  getElasticMappedFieldsForResource(resource: string): Promise<FieldMap | null> {
    return orNull('getElasticMappedFieldsForResource', SearchSchema.current.of(resource).fields.get());
  }

  /** Never asks the server. */
  getElasticMappedFieldsForResourceLocal(resource: string): Promise<FieldMap | null> {
    return orNull('getElasticMappedFieldsForResourceLocal', SearchSchema.current.of(resource).fields.getStored());
  }

  getElasticAttributesForResource(resource: string): Promise<AttributeMap | null> {
    return orNull('getElasticAttributesForResource', SearchSchema.current.of(resource).attributes.get());
  }

  /**
   * Accepts an alias, because the name is converted to its real type first. A failed load and an
   * unknown field both give undefined.
   */
  async getElasticFieldDefinition(
    resource: string | undefined,
    field: string,
  ): Promise<ElasticMappedAttribute | undefined> {
    if (!resource) return undefined;
    return (await this.getElasticMappedFieldsForResource(getRealTypeOfResource(resource)))?.get(field);
  }

  getSavedSearch(resource: string, id: string): Promise<ElasticSavedSearch | null> {
    return ElasticSavedSearchProvider.getInstance().getSavedSearch(resource, id);
  }

  getDateBucketsForPeriod(period: string): Promise<readonly DateBucket[] | null> {
    return getDateBuckets(period);
  }

  fetchDateBucketsForPeriod(period: string): Promise<readonly DateBucket[] | null> {
    return fetchDateBuckets(period);
  }

  getAllActiveResources(): Promise<Names> {
    return getRealTypeActiveResources();
  }

  getAllUserAccessibleFeatures(): Promise<Names> {
    return getUserAccessibleTypes();
  }

  getAllGlobalSearchFeatures(): Promise<Names> {
    return getGlobalSearchTypes();
  }

  /** Removes the entities of inactive resources from the given array. */
  async pruneEntities(items: ElasticEntityJson[]): Promise<ElasticEntityJson[]> {
    const active = await this.getAllActiveResources();
    // The filter finishes before splice changes anything, and splice then refills the same array,
    // so other holders of it see the shorter list: [a, b, c] with b inactive becomes [a, c].
    items.splice(0, items.length, ...items.filter((item) => active.includes(mapEntityToObject(item) ?? '')));
    return items;
  }

  deleteCachedEntities(): Promise<void> {
    return SearchSchema.current.entities.drop();
  }

  /**
   * The drops run side by side. If one fails, the returned promise rejects, but the others aren't
   * cancelled.
   */
  async deleteCachedEntityFields(resources: Names): Promise<void> {
    await Promise.all(resources.map((resource) => SearchSchema.current.of(resource).fields.drop()));
  }

  async deleteCachedEntityAttributes(resources: Names): Promise<void> {
    await Promise.all(resources.map((resource) => SearchSchema.current.of(resource).attributes.drop()));
  }
}

/**
 * Receives a promise that is already running, so only its rejection is turned into null, not an
 * error thrown while the argument is being evaluated.
 */
const orNull = async <T>(operation: string, reading: Promise<T | undefined>): Promise<T | null> =>
  (await orElse(`${operation} ERROR: `, undefined, () => reading)) ?? null;

/**
 * Doesn't catch failures; each caller decides whether to wrap the call in orElse.
 */
const getEntities = async (): Promise<EntityMap> => (await SearchSchema.current.entities.get()) ?? new Map();

/** A stored list that lacks one of the resources may be outdated, so it's requested again once per session. */
async function getEntitiesWith(resources: Names): Promise<EntityMap> {
  const cachedEntities = await getEntities();
  // The cached map is kept if nothing is missing, if the fetched flag is set, or if the service
  // can't be called. An empty resource list counts as nothing missing, so it never triggers a
  // renewal.
  if (resources.every((resource) => cachedEntities.has(resource)) || getEntitiesFetchedFlag() || !canCallService())
    return cachedEntities;
  // A renewal that yields nothing falls back to the older map, but one that rejects passes its
  // error on.
  return (await SearchSchema.current.entities.renew()) ?? cachedEntities;
}

const getEntityNames = (resources: Names, entities: EntityMap) =>
  resources.flatMap((resource) => entities.get(resource)?.entityName ?? []);
