import { DuplicateRequestCheckProvider } from '../../connection/duplicateRequestCheckProvider.ts';
import { isFormerUsersDataClosed } from '../../definition/offlineSwitches.ts';
import { logged } from '../../log/attempts.ts';
import { DocumentStoreRegistry } from '../../stores/documentStoreRegistry.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';

export interface DescriptionSource<Item, Value> {
  /** The key of the stored document consists of the file and the resource. */
  readonly file: string;
  readonly resource?: string;
  /** Log message for failures. */
  readonly failure: string;
  /** Returns undefined if the service has nothing worth storing. */
  fetch(): Promise<readonly Item[] | undefined>;
  build(items: readonly Item[]): Value | Promise<Value>;
}

const getStore = async () => (isFormerUsersDataClosed() ? undefined : DocumentStoreRegistry.getDescibeStore());

/**
 * A list in which the search service describes itself. It's fetched once, stored in the describe store, and cached in
 * memory.
 */
export class Description<Item, Value> {
  readonly #key: string;
  #value: Value | undefined;

  constructor(private readonly source: DescriptionSource<Item, Value>) {
    this.#key = source.file + (source.resource ?? '');
  }

  get inMemory(): Value | undefined {
    return this.#value;
  }

  /** Whether the server has sent the list in this session. */
  get isFresh(): boolean {
    return WebStoreFactory.getSessionStore().get(`fresh_${this.#key}`) === true;
  }

  /** Never asks the server. */
  async getStored(): Promise<Value | undefined> {
    if (this.#value !== undefined) return this.#value;
    const text = await (await getStore())?.findByKey(this.#key);
    const stored = typeof text === 'string' ? await this.source.build(JSON.parse(text)) : undefined;
    // A fetch may have finished in the meantime.
    this.#value ??= stored;
    return this.#value;
  }

  async get(): Promise<Value | undefined> {
    return (await this.getStored()) ?? this.renew();
  }

  /**
   * Requests the list from the server. Simultaneous calls share one request. The known list is used until the response
   * arrives.
   */
  renew(): Promise<Value | undefined> {
    const { file, resource, failure, fetch } = this.source;
    const request = ['describe', file, ...(resource ? [resource] : [])].join('_');
    return DuplicateRequestCheckProvider.getInstance().share(request, () =>
      logged(failure, async () => {
        const items = await fetch();
        if (!items) return this.#value;
        WebStoreFactory.getSessionStore().set(`fresh_${this.#key}`, true);
        await this.store(items);
        return this.#value;
      }),
    );
  }

  async store(items: readonly Item[]): Promise<void> {
    this.#value = await this.source.build(items);
    const store = await getStore();
    await store?.upsert(this.#key, { type: 'text/text' }, JSON.stringify(items));
  }

  async drop(): Promise<void> {
    await (await getStore())?.delete(this.#key);
    this.forget();
  }

  /** Clears the list from memory. It's read from the store again when needed. */
  forget(): void {
    this.#value = undefined;
  }
}
