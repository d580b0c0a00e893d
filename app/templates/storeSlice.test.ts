import { expect, it } from 'vitest';
import { model } from 'vkcore';
import { handleStateUpdate } from './storeSlice.ts';

const data = new model.CollectionOfRows();
const nodes = [{ Position: 1 }];

it.each<[string, Parameters<typeof handleStateUpdate>[0], unknown]>([
  ['a fetch that has not begun', undefined, 'isLoading'],
  [
    'one that runs, with the rows and the error of an earlier one',
    { stage: 'asked', data, error: 'Down' },
    'isLoading',
  ],
  ['the device, with the server to come', { stage: 'device', data }, 'isRemoteLoading'],
  ['all answers', { stage: 'final', data }, data.rows],
  ['recommendations', { stage: 'final', data: { data: { Recommendation: { nodes } } } }, nodes],
  ['no recommendations', { stage: 'final', data: { data: { Recommendation: {} } } }, []],
])('tells what there is to show of %s', (_what, slice, shown) => {
  expect(handleStateUpdate(slice)).toEqual(shown);
});

it('throws what the fetch failed with', () => {
  expect(() => handleStateUpdate({ stage: 'failed', data, error: 'Out of order' })).toThrow('Out of order');
});
