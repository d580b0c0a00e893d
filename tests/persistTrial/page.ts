import { describeFailure, openAccountsCache, syncAccounts } from 'app/dev/persist/samples/accountsCache.ts';

const address = '/crmRestApi/resources/latest/accounts';
const opening = openAccountsCache(address);

/** Functions that a test can call in a page whose requests go through the cache. */
const trialPage = {
  /** `path` is the part of the address after the collection. */
  async send(method: string, path: string, authorization: string, values?: Readonly<Record<string, unknown>>) {
    await opening;
    const headers = { authorization, 'content-type': 'application/json' };
    const response = await fetch(address + path, { method, headers, ...(values && { body: JSON.stringify(values) }) });
    // The answer hasn't fully arrived until its content is read.
    await response.text();
    return { status: response.status };
  },

  /** Resolves with the reason if the sync ended early, or with an empty text. */
  async sync(authorization: string): Promise<string> {
    try {
      await syncAccounts(await opening, authorization);
      return '';
    } catch (failure) {
      return describeFailure(failure);
    }
  },

  async countPending(): Promise<number> {
    return (await (await opening).getSyncManager().getSyncLog()).length;
  },
};

declare global {
  interface Window {
    trialPage: typeof trialPage;
  }
}

window.trialPage = trialPage;
