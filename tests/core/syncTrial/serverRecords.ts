import type { CrmServer, LoggedRequest } from 'crm-server';
import { signInHeaders } from '../signIn.ts';
import type { Line } from './line.ts';
import type { TrialResource } from './salesperson.ts';

const root = '/crmRestApi/resources/latest';

export type ServerRecord = Readonly<Record<string, unknown>>;

/** The CRM server as somebody at a desk sees it, past the phone. */
export class ServerRecords {
  constructor(
    private readonly server: CrmServer,
    private readonly line: Line,
  ) {}

  /** All that there are, without children. */
  async readAll(resource: TrialResource): Promise<readonly ServerRecord[]> {
    return this.#readItems(`${root}/${resource}?limit=500`);
  }

  readNotes(resource: string, key: unknown): Promise<readonly ServerRecord[]> {
    return this.#readItems(`${root}/${resource}/${key}/child/Note?limit=500`);
  }

  async change(resource: TrialResource, key: unknown, values: ServerRecord): Promise<void> {
    await this.#call('PATCH', `${root}/${resource}/${key}`, JSON.stringify(values));
  }

  /** The writes that the server has done, whether or not anybody heard of it. */
  get doneWrites(): readonly LoggedRequest[] {
    return this.server.requests.all.filter(
      ({ method, path, status = 0 }) =>
        method !== 'GET' && path.startsWith('/crmRestApi/') && status >= 200 && status < 300,
    );
  }

  async #readItems(path: string): Promise<readonly ServerRecord[]> {
    const { items } = (await this.#call('GET', path)) as { readonly items: readonly ServerRecord[] };
    return items;
  }

  /** The troubles of the day are the phone's, but they meet others too. */
  async #call(method: string, path: string, body?: string): Promise<unknown> {
    const headers = { ...signInHeaders, 'content-type': 'application/json' };
    const ask = async () => {
      const response = await fetch(this.server.url + path, { method, headers, ...(body && { body }) });
      return { status: response.status, answer: await response.json() };
    };
    for (let patience = 1000; patience > 0; patience--) {
      const { status, answer } = (await this.line.inTurn(ask).catch(() => undefined)) ?? {};
      // With 404 the salesperson has deleted it.
      if (status === 200 || status === 404) return answer;
    }
    throw new Error(`${method} ${path} was never answered`);
  }
}
