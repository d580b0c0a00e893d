import { type CrmServer, type LoggedRequest, plainHeader } from 'crm-server';
import { signInHeaders } from '../signIn.ts';
import { deskHeader, Ledger } from './ledger.ts';
import type { TrialConnection } from './trialConnection.ts';
import { type TrialCollection, type TrialResource, trialKinds } from './trialKinds.ts';

const root = '/crmRestApi/resources/latest';

export { root as recordsRoot };

/** Parses JSON. Keys that are too long for a number become texts, as on the phone. */
const parse = (text: string): unknown => JSON.parse(text.replace(/(?<=":)\d{17,}/g, '"$&"'));

/** Returns a record's key as in the server's log. Answers of the server may add digits to it. */
export const loggedKey = (key: unknown): string => String(key).slice(-15);

/**
 * Returns a record's path. Uses the key from the server's log, which the server accepts whatever format its answers
 * have.
 */
export const addressOf = (resource: string, key: unknown): string => `${root}/${resource}/${loggedKey(key)}`;

export type ServerRecord = Readonly<Record<string, unknown>>;

/** Reads and changes the CRM server's records directly, like a colleague at a desk. */
export class ServerRecords {
  /** Keys and `ConflictId`s of records that a colleague has deleted. */
  readonly deletedAtDesk = new Set<string>();

  constructor(
    private readonly server: CrmServer,
    private readonly connection: TrialConnection,
  ) {}

  static keyOf(resource: TrialResource, record: ServerRecord): string {
    return String(record[trialKinds[resource].key]);
  }

  /** Returns all records of a type, without children. */
  async readAll(resource: TrialResource | 'opportunities'): Promise<readonly ServerRecord[]> {
    return this.#read(`${root}/${resource}?limit=500`);
  }

  readItems(resource: TrialResource, key: unknown, collection: TrialCollection): Promise<readonly ServerRecord[]> {
    return this.#read(`${addressOf(resource, key)}/child/${collection}?limit=500`);
  }

  /** Returns the text of an attached file. */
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

  /** Repeats the request until the server has the item, but never adds it twice. */
  async addItem(resource: TrialResource, key: unknown, collection: TrialCollection, item: ServerRecord): Promise<void> {
    const path = `${addressOf(resource, key)}/child/${collection}`;
    const hasItem = async () =>
      (await this.readItems(resource, key, collection)).some(({ ConflictId }) => ConflictId === item.ConflictId);
    // After a confirmed request, the item may be missing only because the phone has deleted it. The server refuses people
    // whom the phone has deleted.
    for (let status = 0; ![201, 400, 404].includes(status) && !(await hasItem()); ) {
      status = (await this.#request('POST', path, JSON.stringify(item)))?.status ?? 0;
    }
  }

  async delete(resource: TrialResource, record: ServerRecord): Promise<void> {
    const key = ServerRecords.keyOf(resource, record);
    for (const name of [key, record.ConflictId]) if (name) this.deletedAtDesk.add(String(name));
    await this.#call('DELETE', addressOf(resource, key));
  }

  getLedger(): Ledger {
    return new Ledger(this.server.requests.all);
  }

  /** The writes that the server has processed, whether or not its answers arrived. */
  get doneWrites(): readonly LoggedRequest[] {
    return this.confirmedWrites.filter(({ isFaked }) => !isFaked);
  }

  /** Writes with a successful answer, even if the answer was faked and the server hasn't processed the write. */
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

  /** Repeats a request until it is answered, because the simulated faults affect it too. */
  async #call(method: string, path: string, body?: string): Promise<unknown> {
    for (let attemptsLeft = 1000; attemptsLeft > 0; attemptsLeft--) {
      const { status, answer } = (await this.#request(method, path, body)) ?? {};
      // Status 404 means that the salesperson has deleted the record.
      const members = Object(answer) as object;
      const isRight = status === 200 && ('items' in members || 'links' in members);
      if (isRight || status === 204) return answer;
      if (status === 404 && 'o:errorDetails' in members) return { items: [] };
    }
    throw new Error(`${method} ${path} got no valid answer`);
  }

  /** Undefined if there's no valid answer. */
  #request(
    method: string,
    path: string,
    body?: string,
  ): Promise<{ readonly status: number; readonly answer: unknown } | undefined> {
    const headers = {
      ...signInHeaders,
      'content-type': 'application/json',
      [deskHeader]: 'yes',
      [plainHeader]: 'yes',
    };
    const request = async () => {
      const response = await fetch(this.server.url + path, { method, headers, ...(body && { body }) });
      const answer = response.status === 204 ? undefined : parse(await response.text());
      return { status: response.status, answer };
    };
    return this.connection.runInOrder(request).catch(() => undefined);
  }
}
