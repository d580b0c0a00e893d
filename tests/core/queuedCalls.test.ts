/*
 * Checks what happens to calls of a record's method, here `convertLeadToOpty`, that wait in the
 * queue of pending writes. A test starts a phone and a server, gets a lead by creating or fetching
 * it, and sets up a lost answer, a refusal or a time without network. It then invokes the method
 * and polls `send` together with `readQueue` until the queue has the expected entries. The
 * server's request log, and in some tests its records, show how often and in which order the
 * writes arrived. Rules given to `Runtime.current.provide` must be in place before the call is
 * sent.
 */
import { expect, test } from 'vitest';
import { actions, model, offline, Runtime, state, util } from 'vkcore';
import { change, create, manager, remote, start } from './pendingWrites.ts';
import { database, readEntries, readQueue, repeatPosts, send } from './queue.ts';
import { restPath } from './serverRecords.ts';
import { signInHeaders } from './support.ts';

const { LIST_VIEW } = util.Constants;

test.for([{ isOffline: false }, { isOffline: true }])(
  'a method call and a star reach a record whose screen still has the local key (offline: $isOffline)',
  async ({ isOffline }) => {
    const { phone, server } = await start();
    // The server does the work but its answer gets lost, so the phone has to find out by itself
    // that the lead exists.
    server.fail({ on: `POST ${restPath}/leads`, drop: 'after the work' });
    const lead = await create('leads', { Name: 'From the road' });
    const leadId = lead.getPrimaryKeyValue();
    expect(util.Utility.isLocalPrimaryKey(leadId)).toBe(true);
    // Sending goes on until new commits no longer need the queue. `leadId` was read before that,
    // so the parameters below still carry the local key after the lead has reached the server.
    await expect.poll(() => send().then(() => manager().usePTQForCommit())).toBe(false);
    if (isOffline) phone.network.goOffline();
    await manager().invokeCustomMethod(lead, 'convertLeadToOpty', [{ leadId }]);
    await state.store.dispatch(actions.toggleFavorite('screen', { objectName: 'leads' }, lead));
    phone.network.goOnline();
    await expect.poll(() => send().then(readQueue)).toEqual([]);
    // `toMatchObject` also compares the length of arrays, so a second call would fail here just as
    // a wrong status would.
    expect(server.requests.to(`POST ${restPath}/leads/action/*`)).toMatchObject([
      { status: 200, body: { parameters: [{ leadId: expect.any(Number) }] } },
    ]);
  },
);

// The second value has the form of `readQueue`: 'm failed 1' is a method call that failed after
// one attempt. If the work was done, the entry has to disappear although no answer arrived.
test.each([
  ['after the work', []],
  ['before the work', ['m failed 1']],
] as const)('a call that was dropped %s leaves %j in the queue, and is never sent twice', async (drop, queue) => {
  const { server } = await start();
  // The lead's status is the evidence of what happened: the method is no longer offered once the
  // lead is CONVERTED, which tells a lost answer from a lost request.
  Runtime.current.provide(actions.isMethodOffered, async (row) => row.get('StatusCode') !== 'CONVERTED');
  const [lead] = (await manager().fetchObjects('leads', LIST_VIEW, ['default'], {}, '', 0, 1, remote)).getRows();
  if (!lead) throw new Error('The server has no leads');
  server.fail({ on: `POST ${restPath}/leads/action/*`, drop });
  await manager().invokeCustomMethod(lead, 'convertLeadToOpty', [{ leadId: lead.getPrimaryKeyValue() }]);
  // Without this check, an empty queue below could also mean that the call had never been queued.
  expect(await readQueue()).toHaveLength(1);
  await expect.poll(() => send().then(readQueue)).toEqual(queue);
  expect(server.requests.to(`POST ${restPath}/leads/action/*`)).toHaveLength(1);
});

test.each(['was lost', 'was repeated by the browser'])(
  'a lead is converted once if the request %s and its status tells the result',
  async (accident) => {
    const { server, runtime } = await start();
    // Unlike the rule in the previous test, this one recognises a finished call, and here a second
    // request is expected instead of forbidden.
    Runtime.current.provide(actions.isMethodDone, (_method, { StatusCode }) => StatusCode === 'CONVERTED');
    const lead = await create('leads', { Name: 'From the road' });
    const conversion = `POST ${restPath}/leads/action/*`;
    if (accident === 'was lost') {
      server.fail({ on: conversion, drop: 'before the work' });
    } else {
      // Both requests are made within one call of `http.request`, and the caller sees just the
      // second answer, marked `mayBeRepeated`.
      repeatPosts(runtime);
    }
    await manager().invokeCustomMethod(lead, 'convertLeadToOpty', [{ leadId: lead.getPrimaryKeyValue() }]);
    await expect.poll(() => send().then(readQueue)).toEqual([]);
    // Either the lost request and its successor, or the pair from `repeatPosts`. A third would
    // mean that the queue had sent the call again.
    expect(server.requests.to(conversion)).toHaveLength(2);
    const address = `${server.url}${restPath}/opportunities?q=Name='From the road'`;
    // The number of requests can't show a double conversion, so this counts the opportunities with
    // the lead's name.
    expect((await (await fetch(address, { headers: signInHeaders })).json()).items).toHaveLength(1);
  },
);

test('a method call reaches the server even if the device no longer has its record', async () => {
  const { phone, server } = await start();
  const [lead] = (await manager().fetchObjects('leads', LIST_VIEW, ['default'], {}, '', 0, 1, remote)).getRows();
  if (!lead) throw new Error('The server has no leads');
  // The row in `lead` stays in memory and still supplies the key, while the database loses its
  // leads before the call is queued.
  await (await database()).clearTypes(['leads']);
  phone.network.goOffline();
  await manager().invokeCustomMethod(lead, 'convertLeadToOpty', [{ leadId: lead.getPrimaryKeyValue() }]);
  phone.network.goOnline();
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  expect(server.requests.to(`POST ${restPath}/leads/action/*`)).toMatchObject([{ status: 200 }]);
});

test("a lead isn't converted if a colleague has retired it in the meantime, until the user tries again", async () => {
  const { phone, server } = await start('conflictResolution');
  // A changed status stops the call unless the new value is QUALIFIED. The user's own change of
  // `other` passes this rule, the colleague's RETIRED doesn't.
  Runtime.current.provide(model.findAssumptions, () => [
    { name: 'StatusCode', isHarmless: (status) => status === 'QUALIFIED' },
  ]);
  const leads = (await manager().fetchObjects('leads', LIST_VIEW, ['default'], {}, '', 0, 50, remote)).getRows();
  const [lead, other] = leads.filter((each) => each.get('StatusCode') === 'UNQUALIFIED');
  if (!lead || !other) throw new Error('The server has no new leads');
  phone.network.goOffline();
  await change(other, { StatusCode: 'QUALIFIED' });
  for (const each of [lead, other])
    await manager().invokeCustomMethod(each, 'convertLeadToOpty', [{ leadId: each.getPrimaryKeyValue() }]);
  // This request goes straight to the server, not through the phone, so it works while the phone
  // is offline. It has to precede `goOnline`, or the call could be sent before the lead is
  // retired.
  await fetch(`${server.url}${restPath}/leads/${lead.getPrimaryKeyValue()}`, {
    method: 'PATCH',
    headers: { ...signInHeaders, 'Content-Type': 'application/json' },
    body: JSON.stringify({ StatusCode: 'RETIRED' }),
  });
  phone.network.goOnline();
  // Zero attempts: the call was held back before it was sent. The single POST counted below
  // therefore belongs to `other`.
  await expect.poll(() => send().then(readQueue)).toEqual(['m conflict 0']);
  const [call] = await readEntries();
  expect(call?.exception).toBe('Another user has changed Status.');
  expect(server.requests.to(`POST ${restPath}/leads/action/*`)).toHaveLength(1);
  await offline.PendingTransactionProcessor.getInstance().retryPTQEntry(Number(call?.seqNo));
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  expect(server.requests.to(`POST ${restPath}/leads/action/*`)).toHaveLength(2);
});

test('retrying a refused method call first sends the changes that may have corrected the reason', async () => {
  const { phone, server } = await start();
  const [lead] = (await manager().fetchObjects('leads', LIST_VIEW, ['default'], {}, '', 0, 1, remote)).getRows();
  if (!lead) throw new Error('The server has no leads');
  phone.network.goOffline();
  await manager().invokeCustomMethod(lead, 'convertLeadToOpty', [{ leadId: lead.getPrimaryKeyValue() }]);
  // The change is queued behind the call, so sending in plain queue order would repeat the call
  // before the correction.
  await change(lead, { BudgetAmount: 7250 });
  server.fail({ on: `POST ${restPath}/leads/action/*`, status: 400 });
  phone.network.goOnline();
  await expect.poll(() => send().then(readQueue)).toEqual(['m failed 0', 'u pending 0']);
  const [call] = await readEntries();
  await offline.PendingTransactionProcessor.getInstance().retryPTQEntry(Number(call?.seqNo));
  // Removes the refused POST from the log, so that the list below has just the writes that follow
  // the retry.
  server.requests.clear();
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  const writes = server.requests.all.filter(({ method }) => method !== 'GET');
  expect(writes.map(({ method, status }) => [method, status])).toEqual([
    ['PATCH', 200],
    ['POST', 200],
  ]);
});

test('an opportunity contains the changes that users have made to its lead after converting it offline', async () => {
  const { phone, server } = await start();
  Runtime.current.provide(actions.copiesRecord, (method) => method === 'convertLeadToOpty');
  const [lead] = (await manager().fetchObjects('leads', LIST_VIEW, ['default'], {}, '', 0, 1, remote)).getRows();
  if (!lead) throw new Error('The server has no leads');
  const leadId = lead.getPrimaryKeyValue();
  phone.network.goOffline();
  await manager().invokeCustomMethod(lead, 'convertLeadToOpty', [{ leadId }]);
  // The new name is queued after the conversion. If the call went first, the opportunity would be
  // made from a lead that still has its old name.
  await change(lead, { Name: 'Ice for Brennan' });
  phone.network.goOnline();
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  const read = async (path: string) =>
    (await fetch(`${server.url}${restPath}/${path}`, { headers: signInHeaders })).json();
  const { OpportunityId } = await read(`leads/${leadId}`);
  expect(await read(`opportunities/${OpportunityId}`)).toMatchObject({ Name: 'Ice for Brennan' });
});
