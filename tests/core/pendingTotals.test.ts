/*
 * Checks that an account's totals of open deals include pending changes exactly once. The online
 * tests lose the answer to a save, so that the phone can't know whether the server's total already
 * contains it. The offline test edits the products of a deal and expects the revenue to follow.
 * Both compare the totals with those from before the edit, because the sample account may have
 * other deals.
 */
import { calculatePendingValues } from 'app/templates/calculatedValues.ts';
import { addPendingDeals, correctAccountTotals } from 'app/templates/values/pendingDeals.ts';
import { expect, test } from 'vitest';
import { type model, settlingTime, state, util } from 'vkcore';
import { change, create, findAccounts, manager, openAccount, remote, start } from './pendingWrites.ts';
import { restPath } from './serverRecords.ts';

const { DETAIL_VIEW } = util.Constants;
const deals = `${restPath}/opportunities`;

/**
 * Returns the number of open deals first, then the sum of their revenue, each with the pending
 * deals added.
 */
const readTotals = (account: model.Row): readonly unknown[] =>
  ['NumberOfOpenOpportunities', 'SumOfOpenOpportunitiesRevenue'].map((name) =>
    addPendingDeals(name, account.get(name), account.getPrimaryKeyValue()),
  );

// The last pair is the expected change of number and sum, starting from an open deal of 20. An
// amount of 30 adds no deal and 10 in revenue; losing or deleting the deal gives -1 and -20.
test.each<[string, string, (deal: model.Row, account: unknown) => Promise<unknown>, readonly number[]]>([
  ['a new deal', `POST ${deals}`, (_, TargetPartyId) => createDeal('Cold room', 50, TargetPartyId), [1, 50]],
  ['another amount', `PATCH ${deals}/*`, (deal) => change(deal, { Revenue: 30 }), [0, 10]],
  ['a lost deal', `PATCH ${deals}/*`, (deal) => change(deal, { StatusCode: 'LOST' }), [-1, -20]],
  ['a deleted deal', `DELETE ${deals}/*`, (deal) => manager().deleteRow(deal), [-1, -20]],
])("counts %s once in an account's totals after a lost answer", async (_, on, save, [number = 0, sum = 0]) => {
  // In the first round the server lacks the save, in the second it has it. The expected totals are
  // the same, so neither leaving the change out nor adding it twice passes.
  for (const drop of ['before the work', 'after the work'] as const) {
    const { server, runtime } = await start();
    correctAccountTotals(runtime);
    const account = await openAccount();
    const deal = await createDeal('Ice machine', 20, account.getPrimaryKeyValue());
    const before = readTotals(await openAccount());
    // Set only now, so that the deal above is still created with the settling time of zero from
    // the start.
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

test.each<[string, (deal: model.Row) => unknown, number]>([
  ['another price', (deal) => Object.assign(deal.getChildRow('ChildRevenue', 0) ?? {}, { UnitPrice: 30 }), 10],
  ['a deleted product', (deal) => deal.removeChildRow('ChildRevenue', 0), -20],
])("offline, an account's open pipeline follows %s of a deal", async (_, edit, difference) => {
  const { phone, runtime } = await start();
  calculatePendingValues(runtime);
  const account = await openAccount();
  // The deal is worth 20 + 5 = 25. Raising the first price to 30 adds 10, and removing that
  // product takes away 20.
  const items = [20, 5].map((UnitPrice) => ({ Quantity: 1, UnitPrice, RevnAmount: UnitPrice }));
  const { OptyId } = (await createDeal('Doors', 25, account.getPrimaryKeyValue(), { items })).currentValues;
  const [, before] = readTotals(await openAccount());
  const page = ['opportunities', DETAIL_VIEW, ['default'], { OptyId: String(OptyId) }, '', 0, 1, remote] as const;
  const [deal] = (await manager().fetchObjects(...page)).rows;
  // Read before the edit, so its stored total can't contain the change. The difference has to come
  // from the pending deal.
  const outdated = await openAccount();
  phone.network.goOffline();
  if (deal) edit(deal);
  if (deal) await manager().commitRow(deal);
  await expect.poll(() => readTotals(outdated)[1]).toBe(Number(before) + difference);
});

/**
 * The tests above may use this constant because their callbacks run after the whole module has
 * been evaluated.
 */
const createDeal = (Name: string, Revenue: number, TargetPartyId: unknown, ChildRevenue?: object) =>
  create('opportunities', {
    ...{ Name, Revenue, TargetPartyId, StatusCode: 'OPEN', CurrencyCode: 'EUR' },
    ...(ChildRevenue && { ChildRevenue }),
  });
