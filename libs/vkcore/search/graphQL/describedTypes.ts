import { DuplicateRequestCheckProvider } from '../../connection/duplicateRequestCheckProvider.ts';
import { Constants } from '../../constants/index.ts';
import { getRealTypeOfResource, getTypeLibResourceNames } from '../../definition/resourceNames.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { Hook } from '../../runtime/hook.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { withTimeLimit } from '../../runtime/wait.ts';
import { getUserLocale } from '../../util/userLocale.ts';
import {
  canReachService,
  createHandler,
  GQL_DEF_KEY,
  isDescribe,
  readDocument,
  storeDocument,
  versionOf,
} from './describeDocuments.ts';
import type { GQLDescribe } from './describeJson.ts';
import { GQLTypeDefinition } from './gqlTypeDefinition.ts';
import { SavedSearchLists } from './savedSearchLists.ts';

const GQL_TYPE_KEY = 'describe';

const minute = 60 * 1000;
const day = 24 * 60 * minute;

/** Provides the GraphQL service's description of its types. It's large, so the stored one is parsed only once. */
export class DescribedTypes {
  /**
   * Maximum time that a list waits for the description, in milliseconds. A lost response would otherwise block all
   * lists for minutes.
   */
  static readonly timeout = new Hook(8_000);

  #describe: Promise<GQLDescribe | undefined> | undefined;
  /** By real resource name, never by alias. */
  readonly #types = new Map<string, GQLTypeDefinition>();
  #nextUpdate = 0;
  /** Language of the last requested description. */
  #language: string | undefined;

  constructor(private readonly runtime: Runtime) {}

  static getInstance(): DescribedTypes {
    return Runtime.current.getOfUser(DescribedTypes);
  }

  /** Finds a type in the description on the device, without waiting for the server. */
  async findOnDevice(resource: string): Promise<GQLTypeDefinition | undefined> {
    const name = getRealTypeOfResource(resource);
    const json = (await this.#read())?.[GQL_DEF_KEY][name];
    if (json && !this.#types.has(name)) this.#types.set(name, new GQLTypeDefinition(name, json));
    return this.#types.get(name);
  }

  /**
   * Finds a type in the server's latest description, or in the one on the device if the server doesn't respond in time.
   */
  async find(resource: string): Promise<GQLTypeDefinition | undefined> {
    if (this.#shouldUpdateDescribeFromServer() && (await canReachService()) && (await this.#loadWithinTimeout())) {
      VKCoreLogger.getLogger().info(`loaded describe (${getRealTypeOfResource(resource)})`);
    }
    return this.findOnDevice(resource);
  }

  async get(resource: string): Promise<GQLTypeDefinition> {
    return (await this.find(resource)) ?? throwUnknownType();
  }

  /** Returns the GraphQL service's name for a resource. */
  async getTypeName(resource: string): Promise<string> {
    return ((await this.findOnDevice(resource)) ?? (await this.get(resource))).gqlTypeName ?? throwUnknownType();
  }

  /** Overlapping calls share one request, and its failure. */
  load(): Promise<void> {
    return DuplicateRequestCheckProvider.getInstance().share(`GQL ${GQL_TYPE_KEY}`, async () => {
      this.#language = getUserLocale();
      try {
        await this.download();
        this.#nextUpdate = Date.now() + day;
      } catch (error) {
        this.#nextUpdate = Date.now() + minute;
        VKCoreLogger.getLogger().error('loadGQLDescribe Error while accessing gql server ', error);
        throw error;
      }
    });
  }

  /** Returns the server's description. If it hasn't changed, this is the stored one. */
  async download(): Promise<GQLDescribe> {
    const storedDescribe = await this.#read();
    const language = getUserLocale();
    // The version is the same in all languages. It's only sent if the stored texts are in the current language.
    const version = storedDescribe?.language === language ? versionOf(storedDescribe) : undefined;
    const query = `type=${getTypeLibResourceNames().map(encodeURIComponent).join(',')}`;
    const { ok, status, statusText, data } = await createHandler().getAllDescribes(version, query);
    if (storedDescribe && status === Constants.GQL_NOT_MODIFIED) return storedDescribe;
    if (!ok || !isDescribe(data)) {
      throw new VKCoreError(VKCoreErrorCode.REMOTE_FETCH_FAILED, `Error in request ${status} : ${statusText}`);
    }
    const describe = { ...data, language };
    this.#replaceDescribe(describe);
    return describe;
  }

  /** True once per app start, once a day, and after a change of language. After a failure, false for a minute. */
  #shouldUpdateDescribeFromServer(): boolean {
    return Date.now() >= this.#nextUpdate || this.#language !== getUserLocale();
  }

  /** Returns whether the description arrived in time. A late one is still used. */
  async #loadWithinTimeout(): Promise<boolean> {
    const load = this.load().then(
      () => true,
      () => false, // already logged
    );
    const isLoaded = (await withTimeLimit(load, DescribedTypes.timeout.current, this.runtime.ended)) ?? false;
    if (!isLoaded) this.#nextUpdate = Date.now() + minute;
    return isLoaded;
  }

  #replaceDescribe(describe: GQLDescribe): void {
    this.#describe = Promise.resolve(describe);
    this.#types.clear();
    const lists = Object.entries(describe[GQL_DEF_KEY]).map(([name, json]) => {
      const searches = json[GQLTypeDefinition.SAVED_SEARCH_KEY];
      return searches && SavedSearchLists.getInstance().store(name, searches);
    });
    // Stores the description last, because the server doesn't send the lists again to a device that has this version.
    void Promise.all(lists).then(() =>
      this.runtime.ended.aborted ? undefined : storeDocument(GQL_TYPE_KEY, describe),
    );
  }

  #read(): Promise<GQLDescribe | undefined> {
    this.#describe ??= readDocument(GQL_TYPE_KEY).then(
      (stored) => (isDescribe(stored) ? stored : undefined),
      (error: unknown) => void VKCoreLogger.getLogger().error('Failed to read the stored GraphQL types: ', error),
    );
    return this.#describe;
  }
}

function throwUnknownType(): never {
  throw new VKCoreError(VKCoreErrorCode.UNABLE_TO_GET_SHAPETYPE_DEF, 'Load TypeDefinition Failed');
}
