/*
 * Checks that both recent lists in the local store put the newest entry first, hold no text twice
 * and drop the oldest at their limit. Opened results are compared as raw JSON, so property order
 * counts.
 */
import { expect, it } from 'vitest';
import { webstore } from 'vkcore';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { sampleRecord } from '../common/sampleRecord.testing.ts';
import { Constants } from '../vocabulary/index.ts';
import { addToSearchedList, getRecentSearchText, updateRecentSearchText } from './searchUtils.ts';

useOfflineApp();

const items = () => webstore.WebStoreFactory.getLocalStore().get(Constants.RECENT_SEARCHED_ITEMS);

it('stores up to 20 opened search results without duplicates, in the format that the core reads', async () => {
  const openAccount = async (key: number) => addToSearchedList(await sampleRecord('accounts', { PartyId: key }), true);
  await openAccount(7);
  addToSearchedList({ getActionId: () => 'createTask' }, false);
  // Moves the account to the front again instead of adding a third entry.
  await openAccount(7);
  const account = '{"isData":true,"primaryKey":7,"objectType":"accounts"}';
  expect(items()).toEqual([account, '{"isData":false,"action":"createTask"}']);
  for (let key = 100; key < 120; key += 1) await openAccount(key);
  expect(items()).toHaveLength(20);
  expect(items()).not.toContain(account);
});

it('remembers the last five searches', () => {
  expect(getRecentSearchText()).toEqual([]);
  // The second b moves to the front, B counts as another text, and a is then the sixth, so it
  // drops out.
  for (const text of ['a', 'b', 'c', 'd', 'e', 'b', 'B']) updateRecentSearchText(text);
  expect(getRecentSearchText()).toEqual(['B', 'b', 'e', 'd', 'c']);
});
