import { createSeed, type Seed } from 'crm-server';
import { type model, services, settlingTime, util } from 'vkcore';
import { connect, type SignedInPhone, signIn } from './support.ts';

const { DETAIL_VIEW, LIST_VIEW } = util.Constants;
export const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote } = util.Constants;

export const manager = () => new services.DataManager();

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
