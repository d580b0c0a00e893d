import { describeFailure, openAccountsCache, syncAccounts } from 'app/dev/persist/samples/accountsCache.ts';

const address = '/crmRestApi/resources/latest/accounts';
const opening = openAccountsCache(address);

/** What a test does in a page whose requests pass the cache. */
const trialPage = {
  /** The path is the part behind the collection. */
  async send(method: string, path: string, authorization: string, values?: Readonly<Record<string, unknown>>) {
    await opening;
    const headers = { authorization, 'content-type': 'application/json' };
    const response = await fetch(address + path, { method, headers, ...(values && { body: JSON.stringify(values) }) });
    // Only then has it arrived.
    await response.text();
    return { status: response.status };
  },

  /** Resolves with why it ended early. */
  async sync(authorization: string): Promise<string> {
    try {
      await syncAccounts(await opening, authorization);
      return '';
    } catch (failure) {
      return describeFailure(failure);
    }
  },

  async countWaiting(): Promise<number> {
    return (await (await opening).getSyncManager().getSyncLog()).length;
  },
};

declare global {
  interface Window {
    trialPage: typeof trialPage;
  }
}

window.trialPage = trialPage;
