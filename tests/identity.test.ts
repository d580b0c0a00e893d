/*
 * Signs in against the CRM server on a simulated phone, in each of four ways: user name and
 * password, the company's page, an authorization code, and a local PIN or fingerprint. Each test
 * opens a flow, logs in, and uses the headers of the flow for a request where the server is
 * involved. The phone outlives its platform, so calling `start` again within a test acts as a
 * restart of the app that keeps what the phone has stored. Challenges are answered from prepared
 * lists, and running out of answers cancels the login.
 */
import { type CrmServer, sampleSeed, startServer } from 'crm-server';
import type { BasicChallengeCallback, IdentityFlows, PinChallengeCallback, Platform } from 'platform';
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

const host = 'https://crm.test';
const appName = 'app';
const account = { username: sampleSeed.users[0]?.name ?? '', password: sampleSeed.users[0]?.password ?? '' };

let server: CrmServer;
let phone: SimulatedPhone;
let platform: Platform;
let identity: IdentityFlows;

/**
 * Replaces the platform and its identity flows together. Flows opened before belong to the old
 * platform, so tests open a new one after a restart.
 */
async function start(): Promise<void> {
  platform = await phone.start();
  ({ identity } = platform);
}

beforeEach(async () => {
  server = await startServer();
  phone = new SimulatedPhone();
  // Requests to the made-up host go to the local server, so the host must be connected before a
  // test sends anything.
  phone.http.connectServer(host, server.url);
  await start();
});

afterEach(async () => {
  phone.kill();
  await server.close();
});

/** Returns the server's status for a request with these headers. */
async function request(headers: Readonly<Record<string, string>>): Promise<number> {
  return (await platform.http.request({ url: `${host}/mobileRestApi/userSettings`, headers })).status;
}

/** Submits the answers in turn, and cancels when none are left. */
function answerWith<Answer>(...answers: readonly Answer[]) {
  // The copy is shared by the calls of one challenge, so a second attempt gets the second answer.
  // With no answers at all, the first challenge is cancelled, which the tests see as error 10029.
  const remaining = [...answers];
  return vi.fn((_challenge: unknown, handler: { submit(answer: Answer): void; cancel(): void }) => {
    const answer = remaining.shift();
    if (answer === undefined) handler.cancel();
    else handler.submit(answer);
  });
}

const startBasic = (challenge: BasicChallengeCallback, loginUrl = `${host}/crmUI/restvklwauth`, autoLogin = true) =>
  identity.init({
    type: 'basic',
    appName,
    loginUrl,
    challenge,
    autoLogin,
    maxLoginAttempts: 3,
    isOfflineAuthAllowed: true,
  });

test('user name and password are requested until they are right, and then remembered for this server only', async () => {
  const wrong = { username_key: account.username, password_key: 'wrong' };
  const right = { username_key: account.username, password_key: account.password };
  const answerWrongly = answerWith(wrong, wrong, wrong);
  // Three attempts are allowed, so the third wrong password ends the login with an error of its
  // own instead of a fourth challenge.
  await expect((await startBasic(answerWrongly)).login()).rejects.toMatchObject({ errorCode: '10418' });
  // The second challenge carries the user name from the first attempt and the reason for its
  // failure, so a form can be filled in again.
  expect(answerWrongly.mock.calls[1]?.[0]).toMatchObject({
    username_key: account.username,
    error: { errorCode: '10003' },
  });

  const flow = await startBasic(answerWith(wrong, right));
  await flow.login();
  expect(await request(await flow.getHeaders({ channel: 'mobile' }))).toBe(200);

  await start();
  // This challenge would cancel the login if it were asked. Both logins must succeed with the
  // remembered password, the second without a network, which `isOfflineAuthAllowed` permits.
  const unexpectedChallenge = answerWith();
  await (await startBasic(unexpectedChallenge)).login();
  phone.network.goOffline();
  await (await startBasic(unexpectedChallenge)).login();
  phone.network.goOnline();
  expect(unexpectedChallenge).not.toHaveBeenCalled();

  const otherServerChallenge = answerWith();
  // Another login address on the same host counts as another server: the challenge appears, and
  // its fields are empty.
  await expect((await startBasic(otherServerChallenge, `${host}/other`)).login()).rejects.toMatchObject({
    errorCode: '10029',
  });
  expect(otherServerChallenge.mock.calls[0]?.[0]).toMatchObject({ username_key: '', password_key: '' });

  const flowAfterLogout = await startBasic(answerWith());
  // Logging out with `true` forgets the remembered password, so the next login asks again and is
  // cancelled.
  await flowAfterLogout.logout(true);
  await expect(flowAfterLogout.login()).rejects.toMatchObject({ errorCode: '10029' });
});

test("the company's page signs the user in, and asks again only after a logout that ends its session", async () => {
  const open = (endsSession = false) =>
    identity.init({
      type: 'federated',
      appName,
      loginUrl: `${host}/hlvnRestApi/tokenrelay?format=html`,
      logoutUrl: `${host}/zum/server/logout`,
      endsSession,
    });
  // The phone has no account to enter on the page yet, so the login ends as cancelled.
  await expect((await open()).login()).rejects.toMatchObject({ errorCode: '10029' });
  phone.identity.account = account;
  const flow = await open();
  await flow.login();
  expect(await request(await flow.getHeaders({}))).toBe(200);

  // Without an account, a later login can succeed only through the session that the page still
  // has. The first logout leaves that session alone, and the second, from a flow with
  // `endsSession`, ends it.
  phone.identity.account = undefined;
  await flow.logout(false);
  const nextFlow = await open(true);
  await nextFlow.login();
  await nextFlow.logout(false);
  await expect(nextFlow.login()).rejects.toMatchObject({ errorCode: '10029' });
});

test('an authorization code is exchanged for tokens, which are renewed without the user', async () => {
  const headers = { Authorization: `Basic ${btoa(`${account.username}:${account.password}`)}` };
  const url = `${host}/crmRestApi/resources/latest/mobileAuthConfigurations`;
  // The details of the client come from the server's configuration, which is read with a plain
  // password before any flow exists.
  const { data } = await platform.http.request({ url, headers });
  const { items } = data as { items: readonly { ClientId: string; ClientSecret: string; TopologyURL: string }[] };
  const [client] = items;
  const topology = client?.TopologyURL;
  const open = () =>
    identity.init({
      type: 'oauth',
      appName,
      authorizationEndpoint: `${topology}/oauth2/v1/authorize`,
      tokenEndpoint: `${topology}/oauth2/v1/token`,
      redirectEndpoint: 'vkm://?oAuth=true',
      logoutUrl: `${topology}/oauth2/v1/userlogout`,
      clientId: client?.ClientId ?? '',
      clientSecret: client?.ClientSecret ?? '',
      scope: [`${host}/vkmobile`, 'offline_access'],
    });
  phone.identity.account = account;
  const flow = await open();
  await flow.login();
  const first = await flow.getHeaders({});
  expect(await request(first)).toBe(200);

  // Nobody can sign in on the page any more, so the login after the restart must work with the
  // stored tokens. Different headers show that they were renewed.
  phone.identity.account = undefined;
  await start();
  const nextFlow = await open();
  await nextFlow.login();
  expect(await nextFlow.getHeaders({})).not.toEqual(first);
  await nextFlow.logout(true);
  // After the logout, the server refuses even the headers from before the restart.
  expect(await request(first)).toBe(401);
  await expect(nextFlow.login()).rejects.toMatchObject({ errorCode: '10029' });
});

test('a PIN or a fingerprint unlocks the phone, and only its owner can change them', async () => {
  const open = (challenge: PinChallengeCallback) =>
    identity.init({ type: 'local', appName, challenge, maxLoginAttempts: 3 });
  phone.identity.enrolled = ['biometric'];
  const setUp = (await open(answerWith({ pin: '1234' }))).getManager();
  await setUp.enable('PIN');
  await setUp.enable('Biometric');
  expect(await setUp.getEnabled()).toEqual(['PIN', 'Biometric']);

  await start();
  const unexpectedChallenge = answerWith<{ pin: string }>();
  // The fingerprint is recognized at this point, so the login must succeed without asking for the
  // PIN.
  await (await open(unexpectedChallenge)).login();
  expect(unexpectedChallenge).not.toHaveBeenCalled();

  // When the fingerprint is not recognized, the PIN is asked for instead. One wrong PIN is within
  // the three attempts, and the second answer unlocks the phone.
  phone.identity.isRecognized = false;
  const flow = await open(answerWith({ pin: '0000' }, { pin: '1234' }));
  await flow.login();
  expect(await flow.isAuthenticated()).toBe(true);

  const strangersFlow = await open(answerWith({ pin: '1' }, { pin: '2' }, { pin: '3' }));
  // Changing the settings needs the PIN as well. Three wrong ones are refused with 10408, and a
  // cancelled challenge gives 10029. The last check confirms that neither attempt changed
  // anything.
  await expect(strangersFlow.getManager().disable('Biometric')).rejects.toMatchObject({ errorCode: '10408' });
  await expect((await open(answerWith())).getManager().changePin()).rejects.toMatchObject({ errorCode: '10029' });
  expect(await strangersFlow.getManager().getEnabled()).toEqual(['PIN', 'Biometric']);
});
