/*
 * Checks the lists of recent and favorite records against a simulated phone's database, which is
 * filled once and then shared by the tests. The sample records differ in age, number of uses,
 * mark, type and deletion, so that a wrong filter or sort order changes a list of keys. The order
 * of the tests matters: the later ones remove the mark of "visit" and give "never" a recent use,
 * which would change the lists that the earlier ones expect.
 */
import { SimulatedPhone } from 'platform/simulated';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { setLoadedDefinition } from '../../definition/loadedDefinition.ts';
import type { TypeLibraryJson } from '../../model/definitionJson.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { runSql, startSample } from '../database.testing.ts';
import { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import type { PersistenceManager } from '../persistenceManager.ts';

const attributes = [{ name: 'Name', type: 'string' }] as const;

/**
 * Both types have a search attribute, so text searches cover both, although the features set up
 * below include only deals.
 */
const library: TypeLibraryJson = {
  resources: { deals: { attributes }, visits: { attributes } },
  types: ['deals', 'visits'].map((resourceName) => ({
    type: {
      id: resourceName,
      resourceName,
      keys: { primaryKey: 'Id' },
      elasticAttributes: [{ id: 'Name' }],
      shapes: [],
    },
  })),
};

const day = 24 * 60 * 60 * 1000;
let manager: PersistenceManager;

/**
 * Adds a record. `days`: time since its last use, or null for never. `count`: number of uses. `mark`: "y" for a
 * favorite.
 */
async function add(objectType: string, key: string, days: number | null, count: number, mark = 'n'): Promise<void> {
  const payload = { Name: `Name of ${key}` };
  const record = Object.assign(new ObjectDescrip(), { objectType, primaryKey: key, payload });
  const id = await manager.addObject(record, false, undefined);
  // Zero stands for never used: `getRecents` without a maximum age looks for times greater than 0,
  // so it leaves such records out.
  const time = days === null ? 0 : Date.now() - days * day;
  // Overwrites the use data directly, so that the age and count are exact whatever `addObject`
  // stored.
  await runSql(`UPDATE object_access SET last_accessed = ${time}, count = ${count} WHERE obj_id = ${id}`);
  await runSql(`UPDATE object SET is_favourite = '${mark}' WHERE obj_id = ${id}`);
}

beforeAll(async () => {
  manager = await startSample(new SimulatedPhone(), library);
  // Visits have no feature. This is why "visit" is missing from the recent records despite being
  // the last one used.
  const features = [{ id: 'deals', name: 'deals', featureRestResource: 'deals' }];
  setLoadedDefinition({ applicationId: 'sample', applicationVersion: '1', typeLib: library, features });
  await add('deals', 'often', 2, 50);
  await add('deals', 'seldom', 1, 1);
  await add('deals', 'long ago', 40, 50);
  await add('deals', 'never', null, 0);
  await add('deals', 'marked', null, 0, 'y');
  await add('deals', 'deleted', 0, 50, 'y');
  await add('visits', 'visit', 0, 50, 'y');
  await runSql("UPDATE object SET is_deleted = 'y' WHERE pri_key = 'deleted'");
});

afterAll(() => {
  Runtime.current.end();
});

const keys = (records: readonly ObjectDescrip[]) => records.map(({ primaryKey }) => primaryKey).join();

it('lists recently used records, if the app shows their type', async () => {
  expect(keys(await manager.getRecents())).toBe('seldom,often,long ago');
  // The limit of 1.5 days falls between "seldom", used 1 day ago, and "often", used 2 days ago.
  expect(keys(await manager.getRecents(1.5 * day))).toBe('seldom');
  expect(keys(await manager.getRecents(undefined, 'deals', 'OFTEN'))).toBe('often');
  expect(keys(await manager.getRecents(undefined, 'visits'))).toBe('');
});

it('lists marked favorites, and records that were often used recently', async () => {
  const favorites = await manager.getFavorites(['deals']);
  // "seldom" has too few uses and "long ago" was last used 40 days ago, so neither counts as often
  // used. "marked" needs no uses, and "deleted" is left out despite its mark.
  expect(keys(favorites)).toBe('marked,often');
  expect(favorites[1]).toMatchObject({ count: 50, payload: { Name: 'Name of often' }, isFavourite: 'n' });
  expect(favorites[0]?.score).toBeGreaterThan(favorites[1]?.score ?? 0);
  expect(keys(await manager.getFavorites(['deals', 'visits'], 'visit'))).toBe('visit');
  expect(keys(await manager.getFavorites(['unknown'], 'visit'))).toBe('');

  // Without types, the search indices determine the types, so visits are included even without a
  // feature.
  expect(keys(await manager.getUserMarkedFavorites())).toBe('marked,visit');
  expect(keys(await manager.getUserMarkedFavorites(['deals'], 'often'))).toBe('');
  expect(keys(await manager.getUserMarkedFavorites([]))).toBe('');
});

it('marks a record as a favorite, and removes the mark', async () => {
  const marks = [];
  for (const _ of [1, 2]) {
    await manager.toggleFavorite('visits', 'visit');
    marks.push(...(await runSql("SELECT is_favourite FROM object WHERE pri_key = 'visit'")));
  }
  // The mark starts as "y", so the first call removes it and the second restores it.
  expect(marks).toEqual([{ is_favourite: 'n' }, { is_favourite: 'y' }]);
  await manager.setUserFavoriteValue('visits', 'visit', false);
  expect(keys(await manager.getUserMarkedFavorites(['visits']))).toBe('');
});

it('updates the last use with later uses on other devices', async () => {
  const createUse = (ObjectId: string, days: number) => ({
    EntityName: 'deals',
    ObjectId,
    AccessDate: Date.now() - days * day,
  });
  const incomplete = { EntityName: 'deals', AccessDate: Date.now() };
  await manager.updateAccessDatesForRecentItems([
    createUse('never', 0),
    createUse('never', 9),
    createUse('seldom', 30),
    incomplete,
  ]);
  await manager.updateAccessDatesForRecentItems();
  expect(keys(await manager.getObjectsUsingPrimaryKeys('deals', ['seldom', 'often', 'never']))).toBe(
    'never,seldom,often',
  );
  expect(keys(await manager.getObjectsUsingObjectTypeAndPrimaryKeys([createUse('never', 0), incomplete]))).toBe(
    'never',
  );
});
