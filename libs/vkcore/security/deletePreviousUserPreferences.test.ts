import { expect, it } from 'vitest';
import { Constants } from '../constants/index.ts';
import { useCore } from '../definition/server.testing.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { deletePreviousUserPreferences } from './deletePreviousUserPreferences.ts';

useCore();

it("keeps a user's preferences until another user signs in", async () => {
  const store = WebStoreFactory.getLocalStore();
  const keys = [Constants.USER_PREFERENCES_KEY, Constants.BOT_TIPS_KEY];
  const readPreferences = () => keys.map((key) => store.get(key));
  await deletePreviousUserPreferences('kim');
  for (const key of keys) store.set(key, 'of Kim');
  await deletePreviousUserPreferences('kim');
  expect(readPreferences()).toEqual(['of Kim', 'of Kim']);
  await deletePreviousUserPreferences('ann');
  expect(readPreferences()).toEqual(['', '']);
});
