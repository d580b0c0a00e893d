import { type CrmServer, type LoggedRequest, plainHeader } from 'crm-server';
import { signInHeaders } from '../signIn.ts';
import { deskHeader, Ledger } from './ledger.ts';
import type { Line } from './line.ts';
import { type TrialCollection, type TrialResource, trialKinds } from './trialKinds.ts';

const root = '/crmRestApi/resources/latest';

export { root as recordsRoot };

/** Keys too long for a number are texts, as on the phone. */
const parse = (text: string): unknown => JSON.parse(text.replace(/(?<=":)\d{17,}/g, '"$&"'));

/** What the server's log calls a record, however many digits its key has elsewhere. */
export const loggedKey = (key: unknown): string => String(key).slice(-15);

/** Whatever keys look like on the line, the server knows them by those in its log, too. */
export const addressOf = (resource: string, key: unknown): string => `${root}/${resource}/${loggedKey(key)}`;

export type ServerRecord = Readonly<Record<string, unknown>>;

/** The CRM server as somebody at a desk sees it, past the phone. */
export class ServerRecords {
  /** Keys and `ConflictId`s of records that a colleague has deleted. */
  readonly deletedAtDesk = new Set<string>();

  constructor(
    private readonly server: CrmServer,
    private readonly line: Line,
  ) {}

  static keyOf(resource: TrialResource, record: ServerRecord): string {
    return String(record[trialKinds[resource].key]);
  }

  /** All that there are, without children. */
  async readAll(resource: TrialResource | 'opportunities'): Promise<readonly ServerRecord[]> {
    return this.#read(`${root}/${resource}?limit=500`);
  }

  readItems(resource: TrialResource, key: unknown, collection: TrialCollection): Promise<readonly ServerRecord[]> {
    return this.#read(`${addressOf(resource, key)}/child/${collection}?limit=500`);
  }

  /** What an attached file says. */
  async readFile(resource: string, key: unknown, id: unknown): Promise<string> {
    const path = `${addressOf(resource, key)}/child/Attachment/${loggedKey(id)}/enclosure/FileContents`;
    return (await fetch(this.server.url + path, { headers: signInHeaders })).text();
  }

  async readFavorites(): Promise<ReadonlySet<string>> {
    const items = await this.#read('/mobileRestApi/favorites');
    return new Set(items.map(({ type, key }) => `${type}/${key}`));
  }

  async change(resource: TrialResource, key: unknown, values: ServerRecord): Promise<void> {
    await this.#call('PATCH', addressOf(resource, key), JSON.stringify(values));
  }

  async changeNote(resource: TrialResource, key: unknown, note: ServerRecord, NoteTxt: string): Promise<void> {
    await this.#call(
      'PATCH',
      `${addressOf(resource, key)}/child/Note/${loggedKey(note.NoteId)}`,
      JSON.stringify({ NoteTxt }),
    );
  }

  async delete(resource: TrialResource, record: ServerRecord): Promise<void> {
    const key = ServerRecords.keyOf(resource, record);
    for (const name of [key, record.ConflictId]) if (name) this.deletedAtDesk.add(String(name));
    await this.#call('DELETE', addressOf(resource, key));
  }

  getLedger(): Ledger {
    return new Ledger(this.server.requests.all);
  }

  /** The writes that the server has done, whether or not anybody heard of it. */
  get doneWrites(): readonly LoggedRequest[] {
    return this.confirmedWrites.filter(({ isFaked }) => !isFaked);
  }

  /** With those that something else has confirmed in the server's place. */
  get confirmedWrites(): readonly LoggedRequest[] {
    return this.server.requests.all.filter(
      ({ method, path, status = 0 }) =>
        method !== 'GET' && path.startsWith('/crmRestApi/') && status >= 200 && status < 300,
    );
  }

  async #read(path: string): Promise<readonly ServerRecord[]> {
    const { items } = (await this.#call('GET', path)) as { readonly items: readonly ServerRecord[] };
    return items;
  }

  /** The troubles of the day are the phone's, but they meet others too. */
  async #call(method: string, path: string, body?: string): Promise<unknown> {
    const headers = {
      ...signInHeaders,
      'content-type': 'application/json',
      [deskHeader]: 'yes',
      [plainHeader]: 'yes',
    };
    const ask = async () => {
      const response = await fetch(this.server.url + path, { method, headers, ...(body && { body }) });
      const answer = response.status === 204 ? undefined : parse(await response.text());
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
