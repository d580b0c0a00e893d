/*
 * Follows one address search from typing to choosing and closing, with a replaced `http.request`
 * that gives the same answer each time, so that the requests can be counted.
 */
import { SimulatedPhone } from 'platform/simulated';
import { expect, it, vi } from 'vitest';
import { startOffline } from '../../common/offlineApp.testing.ts';
import { AddressSearch } from './addressSearch.ts';

it('searches for an address while the user types, but not again for a trailing space', async () => {
  const runtime = await startOffline(new SimulatedPhone());
  const { http } = runtime.platform;
  const data = { addresses: [{ fullAddress: 'Quay Street, Cork' }] };
  const onRequest = vi
    .spyOn(http, 'request')
    .mockImplementation(async () => ({ status: 200, statusText: 'OK', headers: {}, data }));
  try {
    // The position counts as unknown, so "Current Location" isn't put before the results.
    const search = new AddressSearch(() => false);
    search.open();
    for (const text of ['Quay', 'Quay ', 'Quay S ']) await search.search(text);
    // 'Quay ' equals 'Quay' once trimmed and sends nothing.
    expect(onRequest.mock.calls.map(([{ url }]) => url.split('=').at(-1))).toEqual(['Quay', 'Quay%20S']);
    expect(search.addressSearchResults.peek()).toEqual(data.addresses);
    // The field keeps the text exactly as typed.
    expect(search.addressSearchValue.peek()).toBe('Quay S ');

    // Enter chooses the first address, even if its request is still in flight.
    void search.search('Quay Str');
    expect(await search.findFirst()).toEqual(data.addresses[0]);
    search.choose('Quay Street, Cork');
    // Choosing closed the search, and a closed search ignores answers.
    search.open();
    await search.search('');
    expect(await search.findFirst()).toBeUndefined();
    search.close();
    // Closing puts the chosen name back in place of the emptied text.
    expect(search.addressSearchValue.peek()).toBe('Quay Street, Cork');
  } finally {
    onRequest.mockRestore();
    runtime.end();
  }
});
