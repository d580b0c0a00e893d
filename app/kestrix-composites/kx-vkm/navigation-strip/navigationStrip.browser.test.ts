/*
 * Runs the menu in a browser page with a simulated phone. One test presses entries and compares
 * the emitted events with the opened links. The other changes the tracker, the network and the
 * store, and polls the page until it has followed.
 */
import { beforeEach, expect, it } from 'vitest';
import { actions, state } from 'vkcore';
import { createNavigationTracker, getNavigationTracker } from '../../../navigation/navigationTracker.ts';
import { collectEvents, press, useElementPage } from '../packPage.testing.ts';
import { publishQueue } from '../sync-banner/queue.testing.ts';
import './index.ts';

const elementPage = useElementPage();

beforeEach(() => void createNavigationTracker());

const accounts = { name: 'accounts', label: 'Accounts', icon: 'building' };
const suggestions = { name: 'salesSuggestions', label: 'Suggestions', icon: 'lightbulb' };
const link = (label: string, address: string) =>
  ({ name: label, label, link: address, isWebLinkFeature: true }) as const;

/**
 * Returns a function, so that each poll queries the page again.
 */
const idsOf = (selector: string) => () => [...document.querySelectorAll(selector)].map(({ id }) => id);

it('reports the chosen entry, and opens web links itself', async () => {
  const items = [accounts, link('Wiki', 'https://wiki.test/'), link('Script', 'javascript://%0Aalert(1)')];
  const chosen = collectEvents(await elementPage.show('kx-vkm-navigation-strip', { items }), 'itemSelection');
  publishQueue(3);
  // The script link must leave no trace: it raises no event, and its address isn't opened. The
  // last name is the entry for the queue of three.
  for (const name of ['Script', 'Wiki', 'Accounts', '3 pending changes']) await press(name);
  expect(chosen.map(([, item]) => item)).toEqual([accounts, { name: 'pendingSync' }]);
  expect(elementPage.phone().links.opened).toEqual(['https://wiki.test/']);
});

it('updates with the current screen, the network, and the progress of loading offline data', async () => {
  const strip = await elementPage.show('kx-vkm-navigation-strip', { items: [suggestions, accounts] });
  getNavigationTracker().value = 'accounts';
  await expect.poll(idsOf('.navigation-item-selected')).toEqual(['Accounts']);
  elementPage.phone().network.goOffline();
  await expect.poll(idsOf('.navigation-item')).toEqual(['Accounts']);
  elementPage.phone().network.goOnline();
  await expect.poll(idsOf('.navigation-item')).toEqual(['Suggestions', 'Accounts']);

  const progress = () => /\d+%/.exec(strip.textContent)?.[0];
  expect(progress()).toBeUndefined();
  state.store.dispatch(actions.traversalEntityLoading('accounts'));
  await expect.poll(progress).toBe('0%');
  // 1/9 of the data is 11.1 percent, shown as 11%.
  state.store.dispatch(actions.traversalEntityLoading('accounts', 1 / 9));
  await expect.poll(progress).toBe('11%');
  for (const type of ['accounts', 'leads']) state.store.dispatch(actions.traversalEntitySuccess(type, true, 1 / 3));
  // An entry that failed adds nothing, so the sum stays at 1/3 + 1/3, which rounds to 67%.
  state.store.dispatch(actions.traversalEntityError('tasks', 'Refused'));
  await expect.poll(progress).toBe('67%');
  state.store.dispatch(actions.traversalEntitySuccess('tasks', true, 1 / 3));
  // With the third share the sum reaches 100 percent, and the menu no longer shows a number.
  await expect.poll(progress).toBeUndefined();
});
