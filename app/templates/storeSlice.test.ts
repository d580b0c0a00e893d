/*
 * Checks what a screen gets from a fetch: a loading state, rows or a thrown error. The stage
 * decides first, so a running fetch hides earlier rows and errors.
 */
import { expect, it } from 'vitest';
import { model } from 'vkcore';
import { handleStateUpdate } from './storeSlice.ts';

const data = new model.CollectionOfRows();
const nodes = [{ Position: 1 }];

// No case passes a kind, so the nested Recommendation alone makes the function return its nodes,
// or an empty list if there are none.
it.each<[string, Parameters<typeof handleStateUpdate>[0], unknown]>([
  ['a fetch that has not started', undefined, 'isLoading'],
  ['a running fetch with earlier rows and an earlier error', { stage: 'asked', data, error: 'Down' }, 'isLoading'],
  ['a fetch that waits for the server after the device', { stage: 'device', data }, 'isRemoteLoading'],
  ['a finished fetch', { stage: 'final', data }, data.rows],
  ['recommendations', { stage: 'final', data: { data: { Recommendation: { nodes } } } }, nodes],
  ['no recommendations', { stage: 'final', data: { data: { Recommendation: {} } } }, []],
])('returns the rows or the loading state of %s', (_what, slice, shown) => {
  expect(handleStateUpdate(slice)).toEqual(shown);
});

it('throws the error of a failed fetch', () => {
  expect(() => handleStateUpdate({ stage: 'failed', data, error: 'Out of order' })).toThrow('Out of order');
});
