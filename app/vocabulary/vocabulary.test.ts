/*
 * Fails when two constants of one table share a value, and tries each text pattern on one text
 * that fits and one that doesn't.
 */
import { expect, it } from 'vitest';
import * as cacheKeys from './cacheKeys.ts';
import { VKErrors } from './errors.ts';
import { Constants } from './index.ts';
import * as managedKeys from './managedKeys.ts';
import * as navigationActions from './navigationActions.ts';
import * as preferences from './preferences.ts';
import * as recordActions from './recordActions.ts';
import * as routerStates from './routerStates.ts';
import * as storeKeys from './storeKeys.ts';
import * as userActions from './userActions.ts';

/**
 * Added to the cache keys below, so a cache key equal to either fails.
 */
const { NAVIGATION_ITEM_ROW, NAVIGATION_ACTION_APP_PAUSE_ACTION } = navigationActions;

// Each table is checked alone: a value may recur in another table.
it.each<[string, object]>([
  ['error codes', VKErrors],
  ['keys of the application cache', { ...cacheKeys, NAVIGATION_ITEM_ROW, NAVIGATION_ACTION_APP_PAUSE_ACTION }],
  ['keys of managed values', managedKeys],
  ['keys of preferences', preferences],
  ['keys of stores', storeKeys],
  ['navigation actions', navigationActions],
  ['record actions', recordActions],
  ['router states', routerStates],
  ['user actions', userActions],
])('has no duplicate values in %s', (_, table) => {
  const values = Object.values(table);
  // The set drops repeats: a, b, a becomes a, b, and the lengths differ.
  expect(values).toEqual([...new Set(values)]);
});

// The wrong texts lack a scheme, lack a dot, contain a space, and split the ten digits.
it.each([
  ['LINK_REGEX', 'https://crm.example/a?b=c#d', 'crm.example/a'],
  ['URL_REGEX', 'crm.test:8080/a', 'crm'],
  ['EMAIL_REGEX', 'Ann.Lee@Crm.Example', 'ann lee@crm.example'],
  ['NUMBER_REGEX', '+49 5551234567', '555-123-4567'],
] as const)('%s matches %s, but not %s', (name, right, wrong) => {
  expect([right, wrong].map((text) => Constants[name].test(text))).toEqual([true, false]);
});
