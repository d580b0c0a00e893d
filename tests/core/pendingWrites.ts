import { type CrmServer, createSeed, type Seed } from 'crm-server';
import { vi } from 'vitest';
import { type model, offline, type Runtime, services, settlingTime, util } from 'vkcore';
import { connect, type SignedInPhone, signIn, signInHeaders } from './support.ts';

const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW, LIST_VIEW } = util.Constants;

export const restPath = '/crmRestApi/resources/latest';

export const manager = () => new services.DataManager();
export const send = () => offline.PendingTransactionProcessor.getInstance().process();
export const database = () => offline.PersistenceManager.getInstance();

/** Signs in on a phone that can work offline and has the list of accounts. */
export async function start(conflictPolicy?: string): Promise<SignedInPhone> {
  const seed: Seed = createSeed({ accounts: 10 });
  const settings = {
    ...seed.app?.settings,
    offline: {
      readEnabled: true,
      writeEnabled: true,
      primingEnabled: false,
      ...(conflictPolicy && { conflictPolicy }),
    },
  };
  const signedIn = await connect({ ...seed, app: { ...seed.app, settings } });
  signedIn.runtime.provide(settlingTime, 0);
  await signIn();
  await manager().fetchObjects('accounts', LIST_VIEW, ['default'], {}, '', 0, 50, remote);
  signedIn.server.requests.clear();
  return signedIn;
}

export async function create(resource: string, values: Readonly<Record<string, unknown>>): Promise<model.Row> {
  const row = await manager().createRow(resource, 'edit');
  Object.assign(row.getCurrentValues(), values);
  return manager().commitRow(row);
}

export async function change(row: model.Row, values: Readonly<Record<string, unknown>>): Promise<void> {
  Object.assign(row.getCurrentValues(), values);
  await manager().commitRow(row);
}

/** Returns the accounts with this name that are on the device, or on the server. */
export async function findAccounts(
  name: string,
  source: typeof local | typeof remote = local,
): Promise<readonly model.Row[]> {
  const page = await manager().fetchObjects('accounts', LIST_VIEW, ['default'], {}, '', 0, 50, source);
  return page.getRows().filter((row) => row.get('OrganizationName') === name);
}

/** Opens the account with all its attributes, as the server has it now. */
export async function openAccount(): Promise<model.Row> {
  const key = { PartyId: String((await findAccounts('Ballymore Creamery'))[0]?.getPrimaryKeyValue()) };
  const [row] = (await manager().fetchObjects('accounts', DETAIL_VIEW, ['default'], key, '', 0, 1, remote)).getRows();
  if (!row) throw new Error('The account is missing');
  return row;
}

export async function changeAsColleague({ url }: CrmServer, row: model.Row, values: object): Promise<void> {
  const headers = { ...signInHeaders, 'content-type': 'application/json' };
  const body = JSON.stringify(values);
  await fetch(`${url}${restPath}/accounts/${row.getPrimaryKeyValue()}`, { method: 'PATCH', headers, body });
}

export async function readFromServer({ url }: CrmServer, row: model.Row): Promise<Readonly<Record<string, unknown>>> {
  const path = `${restPath}/accounts/${row.getPrimaryKeyValue()}`;
  return (await fetch(url + path, { headers: signInHeaders })).json();
}

/** Returns type, state and number of attempts of each pending write. */
export const readQueue = async () =>
  (await (await database()).getPendingTransactionQ()).map(({ type, transactionStatus, tryCount }) =>
    [type, transactionStatus, tryCount].join(' '),
  );

/** Requests that create and change accounts. */
export const post = `POST ${restPath}/accounts`;
export const patch = `PATCH ${restPath}/accounts/:key`;

/** Sends each POST twice, as browsers do if a connection breaks without an answer. */
export function repeatPosts(runtime: Runtime): void {
  const { http } = runtime.platform;
  const { request } = http;
  vi.spyOn(http, 'request').mockImplementation(async (options) => {
    const answer = await request.call(http, options);
    if (options.method !== 'POST' || !options.url.includes(restPath)) return answer;
    return { ...(await request.call(http, options)), mayBeRepeated: true };
  });
}
