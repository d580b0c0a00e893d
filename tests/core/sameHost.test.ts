/*
 * Checks that data stays with the server and the user it belongs to. Two servers share one host
 * name and differ in port; a change made offline on the first must survive a sign-in to the second
 * without being sent there. The last test swaps users on one server with session cookies and reads
 * back the name in the settings.
 */
import { startServer } from 'crm-server';
import { expect, onTestFinished, test } from 'vitest';
import { offline, security, services, util } from 'vkcore';
import { asKim, seedWithKim } from './secondUser.ts';
import { connect, signIn } from './support.ts';

const { DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW } = util.Constants;

test.for([
  { port: '443', other: '8443', lastServer: undefined },
  // Simulates data from before the port was part of the server's name.
  { port: '8443', other: '443', lastServer: 'https://crm.test:8443/' },
])(
  'a change that is pending for the server on port $port is never sent to port $other of the same host',
  async ({ port, other, lastServer }) => {
    const { phone, server: first } = await connect();
    const second = await startServer();
    onTestFinished(() => second.close());
    // Whichever port comes first in the case belongs to the first server, so the expected counts
    // keep the same order in both cases.
    const servers = { [port]: first, [other]: second };
    phone.http.connectServer('https://crm.test', servers['443']?.url ?? '');
    phone.http.connectServer('https://crm.test:8443', servers['8443']?.url ?? '');
    const signInAt = (hostPort: string) => signIn({ host: `https://crm.test:${hostPort}` });
    const send = () => offline.PendingTransactionProcessor.getInstance().process();
    const countChanges = () => [first, second].map(({ requests }) => requests.to('PATCH /crmRestApi/*').length);

    // Has to run before the first sign-in, so that the sign-in finds the address of the earlier
    // server.
    security.keepStoredIdentities(lastServer);
    await signInAt(port);
    const caches = services.AppCacheManager.getInstance();
    // The owner's name ends with the host and has no port, so it is the same for both servers and
    // can't keep their changes apart.
    expect(caches.getCacheOwner()).toMatch(/@crm\.test$/);
    const page = ['accounts', DETAIL_VIEW, ['default'], { PartyId: 300100000000001 }, undefined, 0, 1, remote] as const;
    const [row] = (await new services.DataManager().fetchObjects(...page)).getRows();
    // The change is committed without a network, so it is queued instead of sent.
    phone.network.goOffline();
    row?.put('NextStep', 'Call');
    if (row) await new services.DataManager().commitRow(row);
    phone.network.goOnline();

    await signInAt(other);
    await send();
    expect(countChanges()).toEqual([0, 0]);
    await signInAt(port);
    // Each poll sends again until the change has arrived. The final [1, 0] shows that it went to
    // its own server, and once.
    await expect.poll(() => send().then(countChanges)).toEqual([1, 0]);
  },
);

test("a server with session cookies doesn't mistake the next user for the previous one", async () => {
  await connect(seedWithKim, ['sessions']);
  const readName = () => services.UserSettingsProvider.getInstance().getOwnUserSettings()?.UserName;
  await signIn();
  expect(readName()).toBe('niamh.doyle');
  // Ends the first user's session before the next sign-in.
  await util.Utility.syncAndFlushAll();
  await signIn(asKim);
  expect(readName()).toBe('kim.lee');
});
