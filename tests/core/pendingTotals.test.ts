import { addPendingDeals, correctAccountTotals } from 'app/templates/values/pendingDeals.ts';
import { expect, test } from 'vitest';
import { type model, settlingTime, state } from 'vkcore';
import { change, create, findAccounts, manager, openAccount, remote, start } from './pendingWrites.ts';
import { restPath } from './serverRecords.ts';

const deals = `${restPath}/opportunities`;

const readTotals = (account: model.Row): readonly unknown[] =>
  ['NumberOfOpenOpportunities', 'SumOfOpenOpportunitiesRevenue'].map((name) =>
    addPendingDeals(name, account.get(name), account.getPrimaryKeyValue()),
  );

test.each<[string, string, (deal: model.Row, account: unknown) => Promise<unknown>, readonly number[]]>([
  ['a new deal', `POST ${deals}`, (_, TargetPartyId) => createDeal('Cold room', 50, TargetPartyId), [1, 50]],
  ['another amount', `PATCH ${deals}/*`, (deal) => change(deal, { Revenue: 30 }), [0, 10]],
  ['a lost deal', `PATCH ${deals}/*`, (deal) => change(deal, { StatusCode: 'LOST' }), [-1, -20]],
  ['a deleted deal', `DELETE ${deals}/*`, (deal) => manager().deleteRow(deal), [-1, -20]],
])("counts %s once in an account's totals after a lost answer", async (_, on, save, [number = 0, sum = 0]) => {
  for (const drop of ['before the work', 'after the work'] as const) {
    const { server, runtime } = await start();
    correctAccountTotals(runtime);
    const account = await openAccount();
    const deal = await createDeal('Ice machine', 20, account.getPrimaryKeyValue());
    const before = readTotals(await openAccount());
    runtime.provide(settlingTime, 60_000);
    server.fail({ on, drop });
    await save(deal, account.getPrimaryKeyValue());
    await expect.poll(() => state.store.getState().ptq.transactions?.data).toHaveLength(1);
    const expected = [Number(before[0]) + number, Number(before[1]) + sum];
    // If the server can't tell whether it has the deal, the total from before the save stays.
    const recover = server.fail({ on: `GET ${deals}*`, status: 500, times: Infinity });
    expect(readTotals(await openAccount())).toEqual(expected);
    recover();
    expect(readTotals(await openAccount())).toEqual(expected);
    const [listed] = await findAccounts('Ballymore Creamery', remote);
    expect(listed && readTotals(listed)).toEqual(expected);
  }
});

const createDeal = (Name: string, Revenue: number, TargetPartyId: unknown) =>
  create('opportunities', { Name, Revenue, TargetPartyId, StatusCode: 'OPEN', CurrencyCode: 'EUR' });
