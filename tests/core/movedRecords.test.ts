/*
 * Checks that saved searches answered on the device follow changes made offline. Each search first
 * runs online, which gives the device the records and their order. The changes are then committed
 * without a network, and local searches must return the remaining records plus those that now
 * match. The same steps run with GraphQL switched off and on.
 */
import { createSeed } from 'crm-server';
import { expect, test } from 'vitest';
import { type model, services, util } from 'vkcore';
import { connect, signIn } from './support.ts';

const { DATA_FETCH_SOURCE_LOCAL, DETAIL_VIEW } = util.Constants;

async function search(resourceName: string, savedSearchQueryId: string, isLocalRequest = false) {
  const wanted = { resourceName, savedSearchQueryId, isLocalRequest };
  const request = Object.assign(new services.DataBrokerRequest(), wanted);
  return (await services.DataBroker.getInstance().fetchObjects(request)).getRows();
}

const keysOf = (rows: readonly model.Row[]) => rows.map((row) => String(row.getPrimaryKeyValue()));

/**
 * Loads the record again from the device by its primary key and commits that row, not the one from
 * the search result. It throws if the record was not stored.
 */
async function change(listed: model.Row, name: string, value: string): Promise<void> {
  const manager = new services.DataManager();
  const key = { [listed.getDefinition().primaryKey]: listed.getPrimaryKeyValue() };
  const request = [
    listed._getResourceName(),
    DETAIL_VIEW,
    ['default'],
    key,
    '',
    0,
    1,
    DATA_FETCH_SOURCE_LOCAL,
  ] as const;
  const [row] = (await manager.fetchObjects(...request)).getRows();
  if (!row) throw new Error('The device does not have the record');
  row.put(name, value);
  await manager.commitRow(row);
}

test.for(['the search service', 'GraphQL'])(
  'what is changed offline leaves the saved searches of %s that would not find it now, and comes into others',
  async (road) => {
    const seed = createSeed({ accounts: 10 });
    const offline = { readEnabled: true, writeEnabled: true, primingEnabled: false };
    const { phone } = await connect({ ...seed, app: { ...seed.app, settings: { ...seed.app?.settings, offline } } });
    await signIn({ enableGQL: road === 'GraphQL', graphQLApiKey: 'key of the test' });
    await services.ElasticEntityHandler.getInstance().createEntitiesMap();
    // The named records will be changed, and the rest keep their order for the comparisons below.
    const [lostDeal, wonDeal, ...open] = await search('opportunities', 'open-opportunities');
    const [reopened, ...won] = await search('opportunities', 'won-opportunities');
    const [overdue, ...others] = await search('tasks', 'overdue-tasks');
    if (!lostDeal || !wonDeal || !reopened || !overdue) throw new Error('There are too few records');

    phone.network.goOffline();
    await change(lostDeal, 'StatusCode', 'LOST');
    await change(wonDeal, 'StatusCode', 'WON');
    await change(reopened, 'StatusCode', 'OPEN');
    await change(overdue, 'DueDate', '2999-12-31');
    // Whether the reopened deal is one of the user's own, only the server can tell.
    expect(keysOf(await search('opportunities', 'open-opportunities', true))).toEqual(keysOf(open));
    // The deal that was just won comes first, and the reopened one is gone.
    expect(keysOf(await search('opportunities', 'won-opportunities', true))).toEqual(keysOf([wonDeal, ...won]));
    expect(keysOf(await search('tasks', 'overdue-tasks', true))).toEqual(keysOf(others));

    // Unlike the reopened deal, this one was in the server's answer for open opportunities, so it
    // returns to its place at the front.
    await change(lostDeal, 'StatusCode', 'OPEN');
    expect(keysOf(await search('opportunities', 'open-opportunities', true))).toEqual(keysOf([lostDeal, ...open]));
  },
);
