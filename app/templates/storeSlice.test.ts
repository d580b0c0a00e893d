import { expect, it } from 'vitest';
import { model } from 'vkcore';
import { handleStateUpdate } from './storeSlice.ts';

const data = new model.CollectionOfRows();
const nodes = [{ Position: 1 }];

it.each([
  ['a fetch that has not begun', undefined, 'isLoading'],
  ['one phase, running', { isLoading: true }, 'isLoading'],
  ['one phase, done', { isLoading: false, data }, data.rows],
  ['both phases, running', { isLoading: true, isRemoteLoading: true, data }, 'isLoading'],
  ['the device, with the server to come', { isLoading: false, isRemoteLoading: true, data }, 'isRemoteLoading'],
  ['the server, whatever the device does', { isLoading: true, isRemoteLoading: false, data }, data.rows],
  ['recommendations', { isRemoteLoading: false, data: { data: { Recommendation: { nodes } } } }, nodes],
  ['no recommendations', { isRemoteLoading: false, data: { data: { Recommendation: {} } } }, []],
])('tells what there is to show of %s', (_what, slice, shown) => {
  expect(handleStateUpdate(slice)).toEqual(shown);
});

it('throws what the fetch failed with', () => {
  expect(() => handleStateUpdate({ isLoading: false, data, error: 'Out of order' })).toThrow('Out of order');
});
