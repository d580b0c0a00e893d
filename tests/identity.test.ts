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

async function start(): Promise<void> {
  platform = await phone.start();
  ({ identity } = platform);
}

beforeEach(async () => {
  server = await startServer();
  phone = new SimulatedPhone();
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
  const left = [...answers];
  return vi.fn((_challenge: unknown, handler: { submit(answer: Answer): void; cancel(): void }) => {
    const answer = left.shift();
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
  const ask3 = answerWith(wrong, wrong, wrong);
  await expect((await startBasic(ask3)).login()).rejects.toMatchObject({ errorCode: '10418' });
  expect(ask3.mock.calls[1]?.[0]).toMatchObject({ username_key: account.username, error: { errorCode: '10003' } });

  const flow = await startBasic(answerWith(wrong, right));
  await flow.login();
  expect(await request(await flow.getHeaders({ channel: 'mobile' }))).toBe(200);

  await start();
  const nobody = answerWith();
  await (await startBasic(nobody)).login();
  phone.network.goOffline();
  await (await startBasic(nobody)).login();
  phone.network.goOnline();
  expect(nobody).not.toHaveBeenCalled();

  const other = answerWith();
  await expect((await startBasic(other, `${host}/other`)).login()).rejects.toMatchObject({ errorCode: '10029' });
  expect(other.mock.calls[0]?.[0]).toMatchObject({ username_key: '', password_key: '' });

  const again = await startBasic(answerWith());
  await again.logout(true);
  await expect(again.login()).rejects.toMatchObject({ errorCode: '10029' });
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
  await expect((await open()).login()).rejects.toMatchObject({ errorCode: '10029' });
  phone.identity.account = account;
  const flow = await open();
  await flow.login();
  expect(await request(await flow.getHeaders({}))).toBe(200);

  phone.identity.account = undefined;
  await flow.logout(false);
  const next = await open(true);
  await next.login();
  await next.logout(false);
  await expect(next.login()).rejects.toMatchObject({ errorCode: '10029' });
});

test('an authorization code is exchanged for tokens, which are renewed without the user', async () => {
  const headers = { Authorization: `Basic ${btoa(`${account.username}:${account.password}`)}` };
  const url = `${host}/crmRestApi/resources/latest/mobileAuthConfigurations`;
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

  phone.identity.account = undefined;
  await start();
  const next = await open();
  await next.login();
  expect(await next.getHeaders({})).not.toEqual(first);
  await next.logout(true);
  expect(await request(first)).toBe(401);
  await expect(next.login()).rejects.toMatchObject({ errorCode: '10029' });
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
  const never = answerWith<{ pin: string }>();
  await (await open(never)).login();
  expect(never).not.toHaveBeenCalled();

  phone.identity.isRecognized = false;
  const flow = await open(answerWith({ pin: '0000' }, { pin: '1234' }));
  await flow.login();
  expect(await flow.isAuthenticated()).toBe(true);

  const stranger = await open(answerWith({ pin: '1' }, { pin: '2' }, { pin: '3' }));
  await expect(stranger.getManager().disable('Biometric')).rejects.toMatchObject({ errorCode: '10408' });
  await expect((await open(answerWith())).getManager().changePin()).rejects.toMatchObject({ errorCode: '10029' });
  expect(await stranger.getManager().getEnabled()).toEqual(['PIN', 'Biometric']);
});
