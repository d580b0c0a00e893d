/*
 * Checks how job titles are completed by `Trie`, recognized by `JobTitleMatcher`, and added or
 * deleted through `TitleKeywordsUpdateHandler`. The last two work with a fixed list of two
 * packaged titles, set through a hook for each test.
 */
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { startSample } from '../offline/database.testing.ts';
import { KeywordsProvider } from '../offline/keywordsProvider.ts';
import { Runtime } from '../runtime/runtime.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { JobTitleMatcher } from './jobTitleMatcher.ts';
import { TitleKeywordsUpdateHandler } from './titleKeywords.ts';
import { Trie } from './trie.ts';

beforeEach(async () => {
  await startSample(new SimulatedPhone());
  WebStoreFactory.getSessionStore().set('offline_readEnabled', true);
  // Must follow `startSample`, since `Runtime.current` throws while no runtime is started.
  Runtime.current.provide(KeywordsProvider.packaged, async () => ({ JobTitle: ['Sales manager', 'Buyer'] }));
});

afterEach(() => {
  vi.restoreAllMocks();
  Runtime.current.end();
});

// With 2 ignored letters, "Sa" completes to nothing. "Sales Dean" still finds "Sales Director",
// through their common beginning "Sales D".
it.each([
  ['sales', ['Sales']],
  ['SALES', ['Sales']],
  ['Sales ', ['Sales Manager', 'Sales Director']],
  ['Sales Dean', ['Sales Director']],
  ['Sa', []],
  ['Buyer', []],
])('a trie completes "%s" to %j', (prefix, words) => {
  const trie = new Trie();
  for (const word of ['Sales', 'Sales Manager', '', 'Sales Director', 'Sales']) trie.insertWord(word);
  expect(trie.getMatchingWords(prefix, 2)).toEqual(words);
});

// The limit is 0.75. "Sales Manaqer" shares 9 of 11 letter pairs and rates 0.82, while "Sales
// Assistant" rates about 0.42.
it.each([
  ['SALES MANAGER', 'Sales manager'],
  ['Sales Manaqer', 'Sales manager'],
  ['Sales Manager EMEA', 'Sales manager'],
  ['Sales Assistant', ''],
  ['Quay Road', ''],
])('recognizes "%s" on a card as "%s"', async (text, title) => {
  expect(await JobTitleMatcher.getInstance().findExactMatch('JobTitle', text)).toBe(title);
});

it('adds and deletes job titles, but never deletes those of the app', async () => {
  const titles = await TitleKeywordsUpdateHandler.getInstance();
  await titles.updateTitleStore('  vp of  sales ');
  await titles.updateTitleStore('Buyer');
  // The added "Buyer" hides the packaged one, which reappears once the added one is deleted.
  expect(await titles.getKeywords()).toEqual(['Buyer', 'Vp Of Sales', 'Sales manager']);
  await titles.deleteTitleStore('VP of Sales');
  await titles.deleteTitleStore('Buyer');
  expect(await titles.getKeywords()).toEqual(['Sales manager', 'Buyer']);
});
