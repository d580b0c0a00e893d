/*
 * Checks when `DependentLists` requests a list again, by moving the store's entry through loading,
 * failure and success while counting the dispatched requests.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { actions, state } from 'vkcore';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { sampleRecord } from '../common/sampleRecord.testing.ts';
import { buildField } from '../layout/fieldTemplate.ts';
import { DependentLists } from './dependentLists.ts';

useOfflineApp();
afterEach(() => void vi.restoreAllMocks());

it('fetches a list once for all records with the same value, and again only if that failed', async () => {
  const objectName = 'opportunities';
  const deals = await Promise.all(
    [1, 2].map((OptyId) => sampleRecord(objectName, { OptyId, StatusCode: 'WON', ReasonWonLostCode: 'TRUST' })),
  );
  const type = deals[0]?.getDefinition().typeDefinition;
  const reason = type && buildField('Mobile.List', { name: 'ReasonWonLostCode' }, type);
  if (!reason) throw new Error('Deals have no reason');
  const { store } = state;
  // Bound before the spy replaces `dispatch`, so that `send` still changes the real store without
  // being counted.
  const send = store.dispatch.bind(store);
  const request = vi.spyOn(store, 'dispatch').mockResolvedValue(undefined);
  const lists = new DependentLists();
  const countRequests = () => {
    // Both deals have the status WON, so the second finds the key of the first and adds no
    // request.
    for (const row of deals) lists.fetch({ objectName, row }, [reason], row.currentValues);
    return request.mock.calls.length;
  };
  const list = [objectName, reason.name] as const;
  expect(countRequests()).toBe(1);
  send(actions.fetchLovLoading(...list, true, { objectName }, 'WON'));
  expect(countRequests()).toBe(1);
  // The entry now differs from the remembered one, isn't loading and has no data, so one more
  // request follows.
  send(actions.fetchLovError(...list, 'No answer', { objectName }, 'WON'));
  expect(countRequests()).toBe(2);
  // An empty list is an answer too: the total stays at 2, and one list counts as loaded.
  send(actions.fetchLovSuccess(...list, [], '', '', { objectName }, 'WON'));
  expect([countRequests(), lists.countLoaded(state.store.getState().lov[objectName])]).toEqual([2, 1]);
});
