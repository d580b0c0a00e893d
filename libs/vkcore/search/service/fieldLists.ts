import { Constants } from '../../constants/index.ts';
import { getLoadedDefinition } from '../../definition/loadedDefinition.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { orElse } from '../../log/attempts.ts';
import { getAliasNames } from '../../model/typeLibrary.ts';
import { ElasticEntityHandler } from './elasticEntityHandler.ts';
import { FieldMapping } from './fieldMapping.ts';
import { toRealTypes } from './searchedResources.ts';

/**
 * Returns the search fields that a resource's lists show. For a type with aliases, these include the fields of all
 * aliases, because each record is shown as its alias. Null means all fields.
 */
export function getFieldList(resource: string): Promise<readonly string[] | null> {
  return orElse('getFieldsPayloadForResource ERROR: ', null, async () => {
    const [mapping, provider] = await Promise.all([FieldMapping.of(resource), MetadataProvider.getInstance()]);
    const library = getLoadedDefinition()?.typeLib;
    const names = [...(library ? getAliasNames(resource, library) : []), resource];
    const shapes = names.flatMap((name) => provider.findShape(name, Constants.LIST_VIEW) ?? []);
    const [first] = shapes;
    if (!mapping || !first) return null;
    const { primaryKey, alternateKey = '' } = first.typeDefinition;
    const fields = new Set([
      // Without its keys, a search result couldn't be opened or saved.
      ...[primaryKey, alternateKey].flatMap((name) => mapping.toField(name) ?? []),
      'LastUpdateDate',
      Constants.USER_FAVORITE_FIELD,
      ...shapes.flatMap((shape) => shape.getFieldList()).flatMap((name) => mapping.ownFields.get(name) ?? []),
      ...shapes.flatMap(({ typeDefinition }) => typeDefinition.typeDef?.elasticAttributes ?? []).map(({ id }) => id),
    ]);
    const existingFields = [...fields].filter((field) => mapping.fields.has(field));
    return existingFields.length > 1 ? existingFields : null;
  });
}

/** Returns the lists by entity name. Empty until the entities are known. */
export async function getFieldLists(resources: readonly string[]): Promise<ReadonlyMap<string, readonly string[]>> {
  const lists = toRealTypes(resources).map(async (resource) => {
    const entity = ElasticEntityHandler.elasticEntitiesMap.get(resource);
    const fields = entity && (await getFieldList(resource));
    return fields ? [[entity.entityName, fields] as const] : [];
  });
  return new Map((await Promise.all(lists)).flat());
}
