/*
 * Reads, changes and syncs accounts through a request cache, with one button for each step. Every
 * action waits for the same manager, which is opened by the first one. Reads and writes then use
 * the ordinary fetch, while the other buttons switch the manager offline or online, or work with
 * its log of pending requests.
 */
import type { PersistenceManager } from 'persist';
import { actionsWithLog } from '../actions.ts';
import { labelledInput } from '../input.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { describeFailure, openAccountsCache, syncAccounts } from './samples/accountsCache.ts';

const accounts = '/gateway/crm.shannoncooling.example/crmRestApi/resources/latest/accounts';

/** The cache is opened once per page, and handles the page's requests from then on. */
let opening: Promise<PersistenceManager> | undefined;

/**
 * Keeps the promise rather than its result, so that two quick clicks share one opening instead of
 * creating two managers.
 */
function open(): Promise<PersistenceManager> {
  opening ??= openAccountsCache(accounts);
  return opening;
}

async function load(path: string, options: RequestInit): Promise<string> {
  // Has to come before the fetch, or the first request could leave before the cache listens for
  // requests.
  await open();
  const response = await fetch(`${accounts}${path}`, options);
  const text = await response.text();
  // Shows at most 600 characters of the body. A status such as 404 is shown in the same way,
  // because fetch only rejects if it gets no response.
  return `${response.status} ${response.statusText}\n${text.slice(0, 600)}`;
}

export const piece: Piece = {
  title: 'Request cache',
  render(host) {
    const name = labelledInput('Name', 'niamh.doyle');
    const password = labelledInput('Password', '', { type: 'password', autocomplete: 'off' });
    const key = labelledInput('Account', '300100000000001');
    const phone = labelledInput('Phone number', '+353 21 555 0100');
    // This is a function so that each request uses the name and password as they are at the time
    // of the click.
    const headers = () => ({
      authorization: `Basic ${btoa(`${name.input.value}:${password.input.value}`)}`,
      'content-type': 'application/json',
    });
    const syncManager = async () => (await open()).getSyncManager();
    host.append(
      make(
        'p',
        { className: 'workbench-note' },
        'Once you press one of these buttons, all requests of this page go through the cache.',
      ),
      make('div', { className: 'workbench-form' }, name.field, password.field, key.field, phone.field),
      actionsWithLog({
        'Read the list': () => load('?limit=3&onlyData=true', { headers: headers() }),
        'Read the account': () => load(`/${key.input.value}`, { headers: headers() }),
        'Save the phone number': () => {
          const body = JSON.stringify({ PhoneNumber: phone.input.value });
          return load(`/${key.input.value}`, { method: 'PATCH', headers: headers(), body });
        },
        'Go offline': async () => (await open()).forceOffline(true),
        'Go online': async () => (await open()).forceOffline(false),
        'Show pending requests': async () => {
          const log = await (await syncManager()).getSyncLog();
          return log.map(({ requestId, request }) => `${requestId} ${request.method} ${request.url}`);
        },
        'Undo the last write': async () => {
          const manager = await syncManager();
          // Searches from the end of the log and skips reads: of POST, PATCH, GET, it picks the
          // PATCH.
          const last = (await manager.getSyncLog()).findLast(({ request }) => request.method !== 'GET');
          if (!last) throw new Error('There are no pending writes');
          await last.undo();
          // Undoing comes first, so a request whose undo fails stays in the log. Without the
          // removal, a later sync could still send the undone write.
          await manager.removeRequest(last.requestId);
        },
        Sync: async () => {
          try {
            await syncAccounts(await open(), headers().authorization);
          } catch (failure) {
            // The failure may be an object with a request, a response and an error, so it's turned
            // into an Error with a readable message, which starts with the method, URL and status
            // if they are known.
            throw new Error(describeFailure(failure));
          }
        },
      }),
    );
    return undefined;
  },
};
