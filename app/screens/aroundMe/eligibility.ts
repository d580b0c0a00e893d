import { log, services, util } from 'vkcore';
import { type EntityDetails, getTypeDefinition } from '../../userAccess/entityDetails.ts';
import { getNavigationFeatures } from '../../userAccess/navigatorItems.ts';
import { Constants } from '../../vocabulary/index.ts';
import { type NearbyType, objectToGeoAttrMap } from './locatedRecords.ts';

/** The service's list of what it knows. Undefined where that can't be had, and then nobody knows better than the menu. */
async function findSearchedTypes(): Promise<{ has(type: string): boolean } | undefined> {
  try {
    const handler = services.ElasticEntityHandler.getInstance();
    if (!handler.getElasticEntitiesMap()) await handler.createEntitiesMap();
    return handler.getElasticEntitiesMap();
  } catch (error) {
    log.VKCoreLogger.getLogger().error('aroundMe: the types of the search service could not be read: ', error);
    return undefined;
  }
}

/** The types that the user has in their menu, as far as the search service knows them. */
export async function findAvailableResources(): Promise<readonly (readonly [NearbyType, EntityDetails])[]> {
  const [features, searched] = await Promise.all([getNavigationFeatures(), findSearchedTypes()]);
  return Constants.AROUND_ME_RESOURCES.flatMap((type) => {
    const feature = features[type];
    const isSearched = searched?.has(util.Utility.getRealTypeOfResource(type)) ?? true;
    return feature && isSearched ? [[type, feature] as const] : [];
  });
}

async function isDeclared(type: NearbyType): Promise<boolean> {
  const { attributes, typeDef } = await getTypeDefinition(type);
  const name = objectToGeoAttrMap[type];
  const searched = typeDef?.elasticAttributes ?? [];
  return attributes.has(name) || searched.some((each) => [each.id, each.pqeRestAttributeName].includes(name));
}

/** Only an answer that lacks the field tells that. Without an answer, the search itself will say what is wrong. */
async function isSearchable(type: NearbyType): Promise<boolean> {
  const fields = await services.ElasticDataProvider.getInstance().getElasticMappedFieldsForResource(type);
  return fields?.has(objectToGeoAttrMap[type]) ?? true;
}

/** Whether the records of all these types can be found by where they are. */
export async function havePlaces(types: readonly NearbyType[]): Promise<boolean> {
  const checks = await Promise.all(types.flatMap((type) => [isDeclared(type), isSearchable(type)]));
  return checks.every(Boolean);
}
