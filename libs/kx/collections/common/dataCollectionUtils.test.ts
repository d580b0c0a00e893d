/*
 * Checks how the keys of an add event are merged into a list of keys, and how an event without row
 * data is completed from its provider.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { DataCollectionUtils } from 'kxs/kxdatacollection-common';
import { Logger } from 'kxs/kxlogger';
import { expect, test, vi } from 'vitest';

const { getAddEventKeysResult, getEventDetail } = DataCollectionUtils;

// In the first case, B has to wait because A isn't in the list yet. A goes before q, and the next
// pass puts B before A. With two indexes of 2, A is appended at 2 and B then pushes it to 3.
test.each([
  ['before another added key', { keys: ['A', 'B'], addBeforeKeys: ['q', 'A'] }, false, ['p', 'B', 'A', 'q']],
  ['after an existing key', { keys: ['A'], afterKeys: ['p'] }, false, ['p', 'A', 'q']],
  ['nowhere if their neighbor is unknown', { keys: ['A'], addBeforeKeys: ['x'] }, true, ['p', 'q']],
  ['at the end', { keys: ['A'], addBeforeKeys: [null] }, true, ['p', 'q', 'A']],
  ['only once', { keys: ['p', 'A'], indexes: [0, 1] }, false, ['p', 'A', 'q']],
  ['in reverse order if they have the same index', { keys: ['A', 'B'], indexes: [2, 2] }, true, ['p', 'q', 'B', 'A']],
  ['nowhere if they must not be appended', { keys: ['A', 'B'], indexes: [2, 2] }, false, ['p', 'q']],
])('inserts added keys %s', (_, { keys, ...places }, mayAppend, expected) => {
  expect(getAddEventKeysResult(['p', 'q'], { keys: new Set(keys), ...places }, mayAppend)).toEqual(expected);
});

test('looks up the rows of events that contain only keys, and leaves out missing rows', async () => {
  const provider = new ArrayDataProvider([{ id: 1 }, { id: 2 }], { keyAttributes: 'id' });
  // Key 7 has no row, so its neighbor `null` must go too, or 2 would be paired with the wrong
  // place.
  const detail = await getEventDetail(provider, { keys: new Set([7, 2]), addBeforeKeys: [null, 1] });
  expect(detail).toEqual({ keys: new Set([2]), addBeforeKeys: [1], data: [{ id: 2 }], metadata: [{ key: 2 }] });
  const error = vi.spyOn(Logger, 'error').mockImplementation(() => {});
  const withoutLookup = { fetchByKeys: provider.fetchByKeys, getCapability: () => null };
  // The array is evaluated in order, so the errors are counted after the lookup has ended.
  expect([await getEventDetail(withoutLookup, { keys: new Set([1]) }), error.mock.calls.length]).toEqual([
    undefined,
    1,
  ]);
  error.mockRestore();
});
