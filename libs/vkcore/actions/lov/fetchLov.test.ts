/*
 * Checks on a simulated phone that asking for a dependent list requests the first list of its
 * chain, and that a chain that is too long requests nothing. Offline reading is turned off, so the
 * lists come from the simulated HTTP answers. Both cases share one store, so the one that must
 * leave it empty runs first.
 */
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, expect, test, vi } from 'vitest';
import type { TypeLibraryJson } from '../../model/definitionJson.ts';
import { startSample } from '../../offline/database.testing.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { store } from '../../state/store.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { fetchLov } from './fetchLov.ts';

/** Each field depends on the previous one. */
const chain = ['Continent', 'Country', 'Region', 'County', 'Town', 'Street'];

const library: TypeLibraryJson = {
  resources: {
    places: {
      attributes: chain.map((name, index) => {
        // For index 0 this is `undefined`, so "Continent" gets no parent and ends the search.
        const parent = chain[index - 1];
        const lov = { childRef: name, attributeMap: [{ source: 'Code', target: name }] };
        return { name, type: 'string', lov, ...(parent && { properties: { CascadingParentChoiceList: parent } }) };
      }),
      item: { links: chain.map((name) => ({ rel: 'lov', name, href: `https://crm.test/${name}` })) },
    },
  },
  types: [{ type: { id: 'Place', resourceName: 'places', keys: { primaryKey: 'Id' }, shapes: [] } }],
};

afterEach(() => {
  Runtime.current.end();
});

test('fetches the first list of a chain of up to five dependent lists', async () => {
  const phone = new SimulatedPhone();
  await startSample(phone, library);
  WebStoreFactory.getSessionStore().set('offline_readEnabled', false);
  const requests: string[] = [];
  phone.http.answer(({ url }) => {
    requests.push(url);
    return { data: '{"items":[{"Code":"EU"}],"hasMore":false}' };
  });
  // Street is the sixth list of its chain, which is one too many.
  await store.dispatch(fetchLov({ objectName: 'places' }, 'Street'));
  // `fetchLov` resolves before the search for the first list is done, so unwanted requests get
  // some time to appear.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect([requests, store.getState().lov]).toEqual([[], {}]);
  // "Town" reaches "Continent" in the fifth and last lookup.
  await store.dispatch(fetchLov({ objectName: 'places' }, 'Town'));
  await vi.waitUntil(() => store.getState().lov.places?.Continent?.data);
  expect(requests).toEqual(['https://crm.test/Continent?limit=500&onlyData=true']);
});
