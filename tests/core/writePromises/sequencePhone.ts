import { setImmediate as nextTurn } from 'node:timers/promises';
import { type CrmServer, createSeed, plainHeader, type Seed, startServer } from 'crm-server';
import type { HttpRequest, HttpResponse } from 'platform';
import { SimulatedPhone } from 'platform/simulated';
import { offline, passTime, type Runtime, settlingTime, startCore, untilWriteTimeout } from 'vkcore';
import { asKim, seedWithKim } from '../secondUser.ts';
import { signIn, signInHeaders } from '../signIn.ts';

type Json = Readonly<Record<string, unknown>>;

export interface PhoneOptions {
  /** The company's policy for conflicts. Without one, the last write wins. */
  readonly conflictPolicy: string;
  /** Sends all writes through the queue, as if the phone were offline when the user saves. */
  readonly isQueued: boolean;
  /** The server confirms writes without returning the record, and searches omit the time of its last change. */
  readonly isTerse: boolean;
}

function seedFor({ conflictPolicy, isQueued }: PhoneOptions): Seed {
  const seed = createSeed({ accounts: 2 });
  const settings = { readEnabled: true, writeEnabled: true, primingEnabled: false };
  const offlineSettings = { ...settings, deferredWritesEnabled: isQueued, conflictPolicy };
  const app = { ...seed.app, settings: { ...seed.app?.settings, offline: offlineSettings } };
  return { ...seed, users: seedWithKim.users, app };
}

/** Starts with the data on the device, like the app. */
const asInApp = { startsFromDevice: true };

const isWrite = ({ method = 'GET', url }: HttpRequest) => method !== 'GET' && url.includes('/crmRestApi/resources/');
const isSearch = ({ url }: HttpRequest) => url.endsWith('/searchApi/search');

/** A phone and a server in this process, which do nothing by themselves and never wait. */
export class SequencePhone {
  readonly #phone = new SimulatedPhone({ locale: 'de-AT' });
  #runtime: Runtime | undefined;
  #requests = 0;
  #connection: 'works' | 'breaks before the next write' | 'breaks after the next write' | 'is broken' = 'works';
  /** The search service's answers before the last change of a record, by request. */
  #outdated = new Map<unknown, HttpResponse>();
  readonly #searches = new Map<unknown, HttpRequest>();
  #isLagging = false;
  /** Wraps each write that the server processes. */
  onWrite: (write: () => Promise<HttpResponse>) => Promise<HttpResponse> = (write) => write();

  private constructor(
    readonly server: CrmServer,
    readonly options: PhoneOptions,
  ) {
    this.#phone.http.answer((request) => this.#send(request));
  }

  static async start(options: PhoneOptions): Promise<SequencePhone> {
    const phone = new SequencePhone(
      await startServer({ seed: seedFor(options), dialects: options.isTerse ? ['no-content'] : [] }),
      options,
    );
    await phone.restart();
    return phone;
  }

  async restart(): Promise<void> {
    this.#phone.kill();
    await this.settle();
    const runtime = startCore(await this.#phone.start());
    this.#runtime = runtime;
    runtime.provide(settlingTime, 0);
    runtime.provide(passTime, () => nextTurn());
    runtime.provide(untilWriteTimeout, () => new Promise(() => {}));
    await signIn(asInApp);
    await this.settle();
  }

  async changeUser(): Promise<void> {
    await signIn({ ...asKim, ...asInApp });
    await this.settle();
    await signIn(asInApp);
    await this.settle();
  }

  async end(): Promise<void> {
    this.#phone.kill();
    await this.settle();
    this.#runtime?.end();
    await this.server.close();
  }

  /** Waits until the phone has nothing left to do. */
  async settle(): Promise<void> {
    for (let idleTurns = 0; idleTurns < 3; idleTurns++) {
      await nextTurn();
      if (this.#requests > 0) idleTurns = -1;
    }
  }

  /** Sends pending writes. */
  async replay(): Promise<void> {
    const processor = offline.PendingTransactionProcessor.getInstance();
    while ((await processor.process()) === 'already processing') await nextTurn();
    await this.settle();
  }

  /**
   * Breaks the connection before or after the first write until `work` is done. After it, the answer to that write is
   * lost, except with a terse server: then it arrives, but the phone can't read the record again.
   */
  async breakAtWrite(time: 'before' | 'after', work: () => Promise<unknown>): Promise<void> {
    this.#connection = `breaks ${time} the next write`;
    try {
      await work();
    } finally {
      this.#connection = 'works';
    }
    await this.settle();
  }

  /** While `work` runs, the search service answers as it did before the last change. */
  async lag(work: () => Promise<unknown>): Promise<void> {
    this.#isLagging = true;
    try {
      await work();
    } finally {
      this.#isLagging = false;
    }
  }

  /** Sends a request of another user. Returns undefined if the record doesn't exist. */
  async callAtDesk(method: string, path: string, values?: Json): Promise<Json | undefined> {
    const call = async () => {
      const headers = { ...signInHeaders, 'content-type': 'application/json', [plainHeader]: 'yes' };
      const body = values && JSON.stringify(values);
      return fetch(this.server.url + path, { method, headers, ...(body && { body }) });
    };
    if (method !== 'GET') await this.#rememberIndex();
    const response = await call();
    if (response.status === 404) return undefined;
    if (!response.ok) throw new Error(`${method} ${path}: ${response.status} ${await response.text()}`);
    return response.status === 204 ? {} : ((await response.json()) as Json);
  }

  async #send(request: HttpRequest): Promise<HttpResponse> {
    this.#requests++;
    try {
      if (this.#connection === 'is broken') throw new Error('The connection is broken');
      if (isSearch(request)) return await this.#search(request);
      if (!isWrite(request)) return await this.#forward(request);
      if (this.#connection === 'breaks before the next write') {
        this.#connection = 'is broken';
        throw new Error('The request was lost');
      }
      await this.#rememberIndex();
      const answer = await this.onWrite(() => this.#forward(request));
      if (this.#connection === 'works') return answer;
      this.#connection = 'is broken';
      if (this.options.isTerse) return answer;
      throw new Error('The answer was lost');
    } finally {
      this.#requests--;
    }
  }

  async #search(request: HttpRequest): Promise<HttpResponse> {
    this.#searches.set(request.data, request);
    const outdated = this.#isLagging ? this.#outdated.get(request.data) : undefined;
    const answer = outdated ?? (await this.#forward(request));
    if (!this.options.isTerse) return answer;
    return { ...answer, data: String(answer.data).replaceAll('"LastUpdateDate"', '"Unknown"') };
  }

  async #rememberIndex(): Promise<void> {
    for (const [body, request] of this.#searches) this.#outdated.set(body, await this.#forward(request));
  }

  async #forward({ url, method = 'GET', headers, data }: HttpRequest): Promise<HttpResponse> {
    const { host, pathname, search } = new URL(url);
    const response = await fetch(this.server.url + pathname + search, {
      method,
      headers: { ...headers, 'x-forwarded-host': host, 'x-forwarded-proto': 'https' },
      ...(typeof data === 'string' && { body: data }),
    });
    const { status, statusText } = response;
    return { status, statusText, headers: Object.fromEntries(response.headers), data: await response.text() };
  }
}
