/*
 * Ranks child records by how often they occur among the children of records that resemble a given
 * row. The similar records are read first, because both the counts and the store's scores are
 * derived from them. Counted keys are the only candidates, and the list shape of the child type
 * determines the values returned.
 */
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import type { Row } from '../../model/row.ts';
import { toRows } from '../../offline/overlay/cachedRows.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import { DocumentStoreRegistry } from '../../stores/documentStoreRegistry.ts';
import { isChildCollection, type RecordValues } from '../../util/values.ts';
import { toListRows } from './localPage.ts';

/**
 * Recommends stored records that are children of similar records. The user's favorites come first, then the most common
 * ones.
 */
export async function recommendChildren(
  manager: PersistenceManager,
  row: Row,
  childAttribute: string,
  childType: string,
): Promise<RecordValues[]> {
  const provider = await MetadataProvider.getInstance();
  const keyName = provider.findType(childType)?.primaryKey ?? '';
  const similar = await readSimilar(manager, row);
  const counts = new Map<string, number>();
  for (const record of similar) {
    // Many records are only known from lists, without their children.
    const children = record.get(childAttribute);
    for (const item of isChildCollection(children) ? children.items : []) {
      const key = item[keyName];
      // Keys are counted as strings, so 7 and "7" add to the same count. Items without a key are
      // skipped.
      if (key) counts.set(String(key), (counts.get(String(key)) ?? 0) + 1);
    }
  }
  const keys = [...counts.keys()];
  const [records, favorites, store] = await Promise.all([
    manager.getSearchedObjects(keys.map((primaryKey) => ({ objectType: childType, primaryKey }))),
    manager.getFavorites([childType]),
    DocumentStoreRegistry.getRecommendationStore(),
  ]);
  // Without a store or a result from it, the counts alone decide the order among equals in
  // favorite status.
  const scores = (await store?.getTotalScore(similar, childType, keys)) ?? {};
  const favoriteKeys = new Set(favorites.map(({ primaryKey }) => primaryKey));
  const ranked = (await toListRows(manager, records)).map((child) => {
    const key = String(child.getPrimaryKeyValue());
    // A child found 3 times with a score of 0.5 gets 3.5.
    const value = (counts.get(key) ?? 0) + (scores[key] ?? 0);
    return { values: child.currentValues, isFavorite: favoriteKeys.has(key), value };
  });
  // A favorite with value 1 precedes a non-favorite with value 9, since the values only matter
  // when the first difference is 0.
  ranked.sort((a, b) => Number(b.isFavorite) - Number(a.isFavorite) || b.value - a.value);
  return ranked.map(({ values }) => values);
}

/** Returns other records of the same type that have at least one related record in common with the row. */
async function readSimilar(manager: PersistenceManager, row: Row): Promise<readonly Row[]> {
  const shape = row.getDefinition();
  const type = shape.typeDefinition;
  const referenceFields = [...type.getRelationships().values()].map(({ sourceKey }) => sourceKey);
  // The empty map sets no conditions, so the selection happens in memory below.
  const records = await manager.getObjectsWithQuery({ objectType: type.resourceName }, new Map());
  const similar = records.filter(
    (record) =>
      record.primaryKey !== String(row.getPrimaryKeyValue()) &&
      referenceFields.some((name) => record.payload?.[name] === row.get(name)),
  );
  return toRows(manager, similar, () => shape);
}
