/*
 * Checks GraphQL queries, their errors and the description of types through requests to a server
 * with the sample seed. Each test starts its own server, so records that one adds can't affect
 * another.
 */
import { expect, onTestFinished, test } from 'vitest';
import { sampleSeed } from '../../sampleSeed.ts';
import { recordsPath, startForTest } from '../../server.testing.ts';

async function start() {
  const { call } = await startForTest(onTestFinished, { seed: sampleSeed });
  return { call, request: async (query: string) => (await call('POST', '/graphqlApi', { query })).body };
}

test('answers with the current records', async () => {
  const { call, request } = await start();
  // The third record is outside the requested range, and only the second is a favorite, so the
  // test would notice if either were ignored.
  for (const Revenue of [1, 2, 3]) {
    const values = { Name: `Zed ${Revenue} ends`, Revenue, Attachment: [{ Title: 'Plan', FileContents: 'AAAA' }] };
    const { body } = await call('POST', `${recordsPath}/opportunities`, values);
    if (Revenue === 2) await call('PUT', `/mobileRestApi/favorites/opportunities/${body.OptyId}`);
  }
  // BETWEEN includes both ends, so revenues 1 and 2 are found, and the sort puts 2 first.
  const requested = 'Name:{oper:ENDSWITH,value:" ends"},Revenue:{oper:BETWEEN,value:1,value2:2},sort:{Revenue:desc}';
  // The contents were sent with the attachment, but a query must return null for them.
  const Attachment = { nodes: [{ Title: 'Plan', FileContents: null }] };
  expect(
    await request(
      `{deals:Opportunity(${requested}){nodes{Revenue UserFavorite Attachment{nodes{Title FileContents}}}}}`,
    ),
  ).toEqual({
    data: { deals: { nodes: [2, 1].map((Revenue) => ({ Revenue, UserFavorite: Revenue === 2, Attachment })) } },
  });
});

// Each query is paired with a part of the expected message. "constructor" is a member that
// JavaScript objects inherit, so it must not pass as a field.
test.for([
  ['{Opportunity{nodes{Name}', 'Syntax Error'],
  ['mutation{Opportunity{nodes{Name}}}', 'one query'],
  ['{Nothing{nodes{Name}}}', 'no entity'],
  ['{Opportunity(Name:"none"){nodes{constructor}}}', 'Cannot query field "constructor"'],
  ['{Opportunity(Size:1){nodes{Name}}}', 'no field "Size"'],
  ['{Opportunity(Name:{oper:LIKE,value:"a"}){nodes{Name}}}', 'no operator'],
  ['{Opportunity(limit:-1){nodes{Name}}}', 'not a valid count'],
  ['query($n:Int){Opportunity(limit:$n){nodes{Name}}}', 'no value'],
] as const)('reports the error in %s', async ([query, reason]) => {
  const { request } = await start();
  expect(await request(query)).toEqual({ data: null, errors: [{ message: expect.stringContaining(reason) }] });
});

test("describes which choices depend on others, and doesn't send an unchanged description again", async () => {
  const { call } = await start();
  const { version, definitions } = (await call('GET', '/graphqlApi/describe?type=opportunities')).body;
  const { StatusCode, ReasonWonLostCode: reasons } = definitions.opportunities.properties;
  // The mapping has one list for each status, in the order of the statuses' `enum`. The numbers in
  // the list for LOST are positions among the reasons, and each of those reasons must have LOST as
  // its parent.
  const lost = StatusCode.enum.findIndex(({ LookupCode }: { LookupCode: string }) => LookupCode === 'LOST');
  const parents = reasons['x-choiceListMapping'][lost].map((index: number) => reasons.enum[index].ParentCode);
  expect([Object.keys(definitions), [...new Set(parents)]]).toEqual([['opportunities'], ['LOST']]);
  expect((await call('GET', `/graphqlApi/describe/${version}?type=opportunities`)).status).toBe(304);
  // The same version doesn't fit a larger selection, so the description is sent in full.
  expect((await call('GET', `/graphqlApi/describe/${version}?type=opportunities,leads`)).status).toBe(200);
});
