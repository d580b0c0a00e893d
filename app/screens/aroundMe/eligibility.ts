import { log, services, util } from 'vkcore';
import { type EntityDetails, getTypeDefinition } from '../../userAccess/entityDetails.ts';
import { getNavigationFeatures } from '../../userAccess/navigatorItems.ts';
import { Constants } from '../../vocabulary/index.ts';
import { type NearbyType, objectToGeoAttrMap } from './locatedRecords.ts';

/**
 * Returns the types that the search service supports. Undefined if they can't be loaded. All types of the menu are
 * offered then.
 */
async function findSearchedTypes(): Promise<{ has(type: string): boolean } | undefined> {
  try {
    const handler = services.ElasticEntityHandler.getInstance();
    if (!handler.getElasticEntitiesMap()) await handler.createEntitiesMap();
    return handler.getElasticEntitiesMap();
  } catch (error) {
    log.VKCoreLogger.getLogger().error('aroundMe: Failed to read the types of the search service: ', error);
    return undefined;
  }
}

/** Returns the types that are in the user's menu and supported by the search service. */
export async function findAvailableResources(): Promise<readonly (readonly [NearbyType, EntityDetails])[]> {
  const [features, searchedTypes] = await Promise.all([getNavigationFeatures(), findSearchedTypes()]);
  return Constants.AROUND_ME_RESOURCES.flatMap((type) => {
    const feature = features[type];
    const isSearched = searchedTypes?.has(util.Utility.getRealTypeOfResource(type)) ?? true;
    return feature && isSearched ? [[type, feature] as const] : [];
  });
}

async function hasPositionAttribute(type: NearbyType): Promise<boolean> {
  const { attributes, typeDef } = await getTypeDefinition(type);
  const name = objectToGeoAttrMap[type];
  const elasticAttributes = typeDef?.elasticAttributes ?? [];
  return attributes.has(name) || elasticAttributes.some((each) => [each.id, each.pqeRestAttributeName].includes(name));
}

/**
 * Returns whether the search service can search for the type's position. True if the service doesn't answer, because
 * the search itself then reports the error.
 */
async function isSearchable(type: NearbyType): Promise<boolean> {
  const fields = await services.ElasticDataProvider.getInstance().getElasticMappedFieldsForResource(type);
  return fields?.has(objectToGeoAttrMap[type]) ?? true;
}

/** Returns whether the records of all these types can be found by position. */
export async function haveGeolocation(types: readonly NearbyType[]): Promise<boolean> {
  const checks = await Promise.all(types.flatMap((type) => [hasPositionAttribute(type), isSearchable(type)]));
  return checks.every(Boolean);
}
