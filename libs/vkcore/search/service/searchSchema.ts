import { Constants } from '../../constants/index.ts';
import { setEntitiesFetchedFlag, setSearchServiceMissing } from '../../definition/searchAvailability.ts';
import { RestError } from '../../errors/restError.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { LanguageCodeMapper } from '../../util/languageCodeMapper.ts';
import { setCurrentTimeToFlag } from '../../util/refreshTimes.ts';
import { getUserLocale } from '../../util/userLocale.ts';
import { ElasticEntity, type ElasticEntityJson } from '../query/elasticEntity.ts';
import { ElasticMappedAttribute, type ElasticMappedAttributeJson } from '../query/elasticMappedAttribute.ts';
import { ElasticSavedSearch, type ElasticSavedSearchJson } from '../query/elasticSavedSearch.ts';
import { ElasticSortableAttribute, type ElasticSortableAttributeJson } from '../query/elasticSortableAttribute.ts';
import { Description } from './description.ts';
import { fetchItems } from './searchCalls.ts';
import { getUserAccessibleTypes } from './searchedResources.ts';

export type EntityMap = ReadonlyMap<string, ElasticEntity>;
export type FieldMap = ReadonlyMap<string, ElasticMappedAttribute>;
export type AttributeMap = ReadonlyMap<string, ElasticSortableAttribute>;
export type SavedSearchMap = ReadonlyMap<string, ElasticSavedSearch>;

/** The search service's descriptions of one real type. */
export interface ResourceSchema {
  readonly fields: Description<ElasticMappedAttributeJson, FieldMap>;
  readonly attributes: Description<ElasticSortableAttributeJson, AttributeMap>;
  readonly savedSearches: Description<ElasticSavedSearchJson, SavedSearchMap>;
}

/**
 * Lowest HTTP status that makes the service count as unavailable when its schema is requested. It's useless without the
 * schema, so a refused request counts as a failure.
 */
const unavailableStatus = 400;

/** HTTP status codes of companies that have no search service, or don't open it to the user. */
const missingServiceStatuses: readonly number[] = [403, 404, 405, 410, 501];

export const entitiesPath = 'entities?limit=500&accessible=true';

const excludeLinks = 'excludeProperties=links';

export const getSearchLanguage = (): string => LanguageCodeMapper.getMappedUserLocale(getUserLocale());

/** The search service's descriptions of its entities, as known to the device. */
export class SearchSchema {
  readonly entities = new Description({
    file: Constants.FILE_ELASTIC_ENTITIES,
    failure: 'createEntitiesMap Error while creating/accessing elastic entities file ',
    fetch: fetchEntities,
    build: toEntityMap,
  });
  readonly #resources = new Map<string, ResourceSchema>();

  static get current(): SearchSchema {
    return Runtime.current.getOfUser(SearchSchema);
  }

  /** Returns a part of each schema, by real type. Only includes parts that are in memory. */
  collect<Value>(partOf: (schema: ResourceSchema) => Value | undefined): ReadonlyMap<string, Value> {
    const parts = [...this.#resources].map(([resource, schema]) => [resource, partOf(schema)] as const);
    return new Map(parts.flatMap(([resource, part]) => (part === undefined ? [] : [[resource, part]])));
  }

  of(resource: string): ResourceSchema {
    const schema = this.#resources.get(resource) ?? this.#describe(resource);
    this.#resources.set(resource, schema);
    return schema;
  }

  /** Clears all descriptions from memory. They're read from the store again when needed. */
  forget(): void {
    this.entities.forget();
    this.#resources.clear();
  }

  /** Whether a request for a real type can be built without asking the server. */
  async isOnDevice(resource: string): Promise<boolean> {
    return Boolean((await this.entities.getStored())?.has(resource) && (await this.of(resource).fields.getStored()));
  }

  #describe(resource: string): ResourceSchema {
    const createFetch =
      <Item>(fetch: (entity: ElasticEntity) => Promise<Item[] | undefined>, withoutEntity?: Item[]) =>
      async () => {
        const entities = await this.entities.get();
        const entity = entities?.get(resource);
        if (entity) return fetch(entity);
        // Without the list of entities, nobody knows whether the type is indexed.
        return entities && withoutEntity;
      };
    return {
      fields: new Description({
        file: Constants.FILE_ELASTIC_ENTITY_FIELDS,
        resource,
        failure: 'createFieldsMapForResource Error ',
        fetch: createFetch(fetchFields),
        build: (items) => mapByKey(items, 'field', ElasticMappedAttribute),
      }),
      attributes: new Description({
        file: Constants.FILE_ELASTIC_ENTITY_ATTRIBUTES,
        resource,
        failure: 'createAttributesMapForResource Error ',
        fetch: createFetch(fetchAttributes),
        build: (items) => mapByKey(items, 'attributeName', ElasticSortableAttribute),
      }),
      savedSearches: new Description({
        file: Constants.FILE_ELASTIC_SAVED_SEARCHES,
        resource,
        failure: 'Failed to fetch the saved searches: ',
        // If the type is no longer indexed, the list must not offer its old searches.
        fetch: createFetch<ElasticSavedSearchJson>(
          ({ entityName }) => fetchItems(`savedSearches?entity=${encodeURIComponent(entityName)}&limit=500`),
          [],
        ),
        build: (items) => mapByKey(items, 'queryUuid', ElasticSavedSearch),
      }),
    };
  }
}

function mapByKey<Item, Value>(items: readonly Item[], key: keyof Item, Type: new (item: Item) => Value) {
  return new Map(items.filter((item) => item[key]).map((item) => [String(item[key]), new Type(item)]));
}

async function fetchEntities(): Promise<ElasticEntityJson[] | undefined> {
  const items = await fetchItems<ElasticEntityJson>(entitiesPath, unavailableStatus).catch((error: unknown) => {
    const status = error instanceof RestError ? error.restResponse?.status : undefined;
    if (status && missingServiceStatuses.includes(status)) setSearchServiceMissing();
    throw error;
  });
  setEntitiesFetchedFlag();
  if (items) setCurrentTimeToFlag(Constants.LAST_REFRESHED_ELASTIC_ENTITIES);
  return items;
}

/**
 * Without a list of its fields, an entity's results can't be read. The app then searches with the type's own queries,
 * as it does for types that aren't indexed.
 */
function isSearchable(entity: ElasticEntity): boolean {
  if (entity.isEnabled === false) return false;
  const hasFields = pathOf(entity, 'fields') !== undefined;
  if (!hasFields) {
    const reason = `"${entity.entityName}" has no link named "fields"`;
    VKCoreLogger.getLogger().error(`Ignored an entity from /searchApi/entities: ${reason}`);
  }
  return hasFields;
}

async function toEntityMap(items: readonly ElasticEntityJson[]): Promise<EntityMap> {
  const accessible = await getUserAccessibleTypes();
  const entities = items.map((item) => new ElasticEntity(item)).filter(isSearchable);
  return new Map(
    entities.flatMap((entity) =>
      entity.resource && accessible.includes(entity.resource) ? [[entity.resource, entity]] : [],
    ),
  );
}

/**
 * Returns the path of a link relative to the service, ready for more parameters. Drops the host, so that no other
 * server is called.
 */
function pathOf({ entityLinks }: ElasticEntity, name: string): string | undefined {
  const path = /entities.*/.exec(entityLinks?.find((link) => link.name === name)?.href ?? '')?.[0];
  return path && `${path}${path.includes('?') ? '&' : '?'}`;
}

/** Also fetches the list of searchable fields, because only that one contains their default buckets. */
async function fetchFields(entity: ElasticEntity): Promise<ElasticMappedAttributeJson[] | undefined> {
  const path = pathOf(entity, 'fields');
  if (!path) return undefined;
  const fetch = (filter: string) =>
    fetchItems<ElasticMappedAttributeJson>(
      `${path}limit=-1&applications=${Constants.APPLICATION_UUID}${filter}&language=${getSearchLanguage()}&${excludeLinks}`,
      unavailableStatus,
    );
  const [fields, searchable = []] = await Promise.all([fetch(''), fetch('&searchable=true')]);
  if (!fields?.length) return undefined;
  const buckets = new Map(searchable.map(({ field, defaultBuckets }) => [field, defaultBuckets]));
  return fields.map((item) => {
    const defaultBuckets = buckets.get(item.field);
    return defaultBuckets ? { ...item, defaultBuckets } : item;
  });
}

async function fetchAttributes(entity: ElasticEntity): Promise<ElasticSortableAttributeJson[] | undefined> {
  const path = pathOf(entity, 'attributes');
  if (!path) return undefined;
  const items = await fetchItems<ElasticSortableAttributeJson>(`${path}limit=1000&${excludeLinks}`, unavailableStatus);
  return items?.length ? items : undefined;
}
