import type { CrmServer, LoggedRequest } from 'crm-server';
import { signInHeaders } from '../signIn.ts';
import { deskHeader, Ledger } from './ledger.ts';
import type { Line } from './line.ts';
import type { TrialResource } from './salesperson.ts';

const root = '/crmRestApi/resources/latest';

export { root as recordsRoot };

export type ServerRecord = Readonly<Record<string, unknown>>;

/** The CRM server as somebody at a desk sees it, past the phone. */
export class ServerRecords {
  /** Keys and `ConflictId`s of records that a colleague has deleted. */
  readonly deletedAtDesk = new Set<string>();

  constructor(
    private readonly server: CrmServer,
    private readonly line: Line,
  ) {}

  /** All that there are, without children. */
  async readAll(resource: TrialResource | 'opportunities'): Promise<readonly ServerRecord[]> {
    return this.#readItems(`${root}/${resource}?limit=500`);
  }

  readNotes(resource: string, key: unknown, child = 'Note'): Promise<readonly ServerRecord[]> {
    return this.#readItems(`${root}/${resource}/${key}/child/${child}?limit=500`);
  }

  /** What an attached file says. */
  async readFile(resource: string, key: unknown, id: unknown): Promise<string> {
    const path = `${root}/${resource}/${key}/child/Attachment/${id}/enclosure/FileContents`;
    return (await fetch(this.server.url + path, { headers: signInHeaders })).text();
  }

  async readFavorites(): Promise<ReadonlySet<string>> {
    const items = await this.#readItems('/mobileRestApi/favorites');
    return new Set(items.map(({ type, key }) => `${type}/${key}`));
  }

  async change(resource: TrialResource, key: unknown, values: ServerRecord): Promise<void> {
    await this.#call('PATCH', `${root}/${resource}/${key}`, JSON.stringify(values));
  }

  async changeNote(resource: TrialResource, key: unknown, note: ServerRecord, NoteTxt: string): Promise<void> {
    await this.#call('PATCH', `${root}/${resource}/${key}/child/Note/${note.NoteId}`, JSON.stringify({ NoteTxt }));
  }

  async delete(resource: TrialResource, record: ServerRecord): Promise<void> {
    for (const name of ['PartyId', 'ConflictId']) if (record[name]) this.deletedAtDesk.add(String(record[name]));
    await this.#call('DELETE', `${root}/${resource}/${record.PartyId}`);
  }

  getLedger(): Ledger {
    return new Ledger(this.server.requests.all);
  }

  /** The writes that the server has done, whether or not anybody heard of it. */
  get doneWrites(): readonly LoggedRequest[] {
    return this.server.requests.all.filter(
      ({ method, path, status = 0, isFaked }) =>
        !isFaked && method !== 'GET' && path.startsWith('/crmRestApi/') && status >= 200 && status < 300,
    );
  }

  async #readItems(path: string): Promise<readonly ServerRecord[]> {
    const { items } = (await this.#call('GET', path)) as { readonly items: readonly ServerRecord[] };
    return items;
  }

  /** The troubles of the day are the phone's, but they meet others too. */
  async #call(method: string, path: string, body?: string): Promise<unknown> {
    const headers = { ...signInHeaders, 'content-type': 'application/json', [deskHeader]: 'yes' };
    const ask = async () => {
      const response = await fetch(this.server.url + path, { method, headers, ...(body && { body }) });
      const answer = response.status === 204 ? undefined : await response.json();
      return { status: response.status, answer };
    };
    for (let patience = 1000; patience > 0; patience--) {
      const { status, answer } = (await this.line.inTurn(ask).catch(() => undefined)) ?? {};
      // With 404 the salesperson has deleted it.
      const members = Object(answer) as object;
      const isRight = status === 200 && ('items' in members || 'links' in members);
      if (isRight || status === 204) return answer;
      if (status === 404 && 'o:errorDetails' in members) return { items: [] };
    }
    throw new Error(`${method} ${path} was never answered`);
  }
}
