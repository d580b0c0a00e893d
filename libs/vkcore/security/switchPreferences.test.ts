/*
 * Checks with two users that `switchPreferences` sets both preferences aside for their owner and
 * brings them back later.
 */
import { expect, it } from 'vitest';
import { Constants } from '../constants/index.ts';
import { useCore } from '../definition/server.testing.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { switchPreferences } from './switchPreferences.ts';

useCore();

it('restores the preferences of users who sign in again after another user', async () => {
  const store = WebStoreFactory.getLocalStore();
  const keys = [Constants.USER_PREFERENCES_KEY, Constants.BOT_TIPS_KEY];
  const readPreferences = () => keys.map((key) => store.get(key));
  // Must come before the writes, because the first call for an owner overwrites both keys.
  await switchPreferences('kim');
  for (const key of keys) store.set(key, 'of Kim');
  await switchPreferences('kim');
  expect(readPreferences()).toEqual(['of Kim', 'of Kim']);
  await switchPreferences('ann');
  // Nothing was set aside for Ann, so Kim's values must not show through.
  expect(readPreferences()).toEqual(['', '']);
  await switchPreferences('kim');
  expect(readPreferences()).toEqual(['of Kim', 'of Kim']);
});
