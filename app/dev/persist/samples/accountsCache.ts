import {
  type CacheStrategy,
  corvaneRestJsonShredding,
  corvaneRestQueryHandler,
  DefaultResponseProxy,
  isCachedResponse,
  PersistenceManager,
  type PersistenceStore,
  persistenceStoreManager,
  type SyncFailure,
} from 'persist';

/** Caches all responses, even though the server forbids it: a page that works offline needs them. */
const cacheAll: CacheStrategy = async (request, response, connection) => {
  if (!isCachedResponse(response)) await connection.getCache()?.put(request, response);
  return response;
};

/** Caches the page's requests for accounts. `address` is the path of the collection on the server. */
export async function openAccountsCache(address: string): Promise<PersistenceManager> {
  const manager = new PersistenceManager();
  await manager.init();
  const options = {
    jsonProcessor: {
      shredder: corvaneRestJsonShredding.getShredder('workbenchAccounts', 'PartyId'),
      unshredder: corvaneRestJsonShredding.getUnshredder(),
    },
    queryHandler: corvaneRestQueryHandler,
    cacheStrategy: cacheAll,
  };
  const registration = await manager.register({ scope: `${address}(?:[/?]|$)` });
  registration.addEventListener('fetch', new DefaultResponseProxy(options, manager).getFetchEventListener());
  return manager;
}

/** Returns whether an earlier attempt has already created this record on the server, and only the response was lost. */
async function isCreated(manager: PersistenceManager, request: Request, headers: Headers): Promise<boolean> {
  const { ConflictId: id } = await request.json();
  if (!id) return false;
  const query = new URLSearchParams({ q: `ConflictId='${id}'`, fields: 'PartyId', onlyData: 'true' });
  const response = await manager.browserFetch(new Request(`${request.url}?${query}`, { headers }));
  if (!response.ok) throw new Error(`Failed to check whether the server has the record: ${response.status}`);
  return (await response.json()).items.length > 0;
}

/** Sends pending requests. Credentials aren't stored with a request, so they are added here. */
export async function syncAccounts(manager: PersistenceManager, authorization: string): Promise<void> {
  const syncManager = manager.getSyncManager();
  const prepare: Parameters<typeof syncManager.addEventListener>[1] = async ({ request }) => {
    const headers = new Headers(request.headers);
    headers.set('authorization', authorization);
    if (request.method === 'POST' && (await isCreated(manager, request.clone(), headers))) return { action: 'skip' };
    return { action: 'replay', request: new Request(request, { headers }) };
  };
  syncManager.addEventListener('beforeSyncRequest', prepare);
  try {
    await syncManager.sync({ preflightOptionsRequest: 'disabled' });
  } finally {
    syncManager.removeEventListener('beforeSyncRequest', prepare);
  }
}

/** Returns the reason why a sync ended early. */
export function describeFailure(failure: unknown): string {
  const { error, request, response }: Partial<SyncFailure> = Object(failure);
  return [request?.method, request?.url, response?.status, error ?? failure].filter(Boolean).join(' ');
}

/** Opens one of the stores in which the cache keeps resources. */
export function openCacheStore(name: string): Promise<PersistenceStore> {
  return persistenceStoreManager.openStore(name);
}
