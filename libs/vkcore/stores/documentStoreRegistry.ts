import { isOnDevice } from '../device/device.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { Runtime } from '../runtime/runtime.ts';
import { AttachmentUploadTempStore } from './attachmentUploadTempStore.ts';
import { AttachmentUploadTempFileStore, BinaryFileStore } from './binaryFileStore.ts';
import { JsonFileStore } from './jsonFileStore.ts';
import { NamedAttachmentStore } from './namedAttachmentStore.ts';
import { NamedDocumentStore } from './namedDocumentStore.ts';
import { undefinedOnFailure } from './undefinedOnFailure.ts';

/**
 * Stores how well records fit as child items of other records. Each child type has one document, with scores by child
 * key.
 */
class RecommendationStore extends NamedDocumentStore {
  constructor() {
    super('recommendationStore');
  }

  /** Returns a score for every key. Unknown ones get 0. */
  async getTotalScore(
    _similarRecords: readonly unknown[],
    childType: string,
    childKeys: readonly string[],
  ): Promise<Readonly<Record<string, number>>> {
    const stored = await this.findByKey(childType);
    const scores = new Map(stored && typeof stored === 'object' ? Object.entries(stored) : []);
    return Object.fromEntries(childKeys.map((key) => [key, Number(scores.get(key)) || 0]));
  }
}

/**
 * Stores application definitions and settings. If a document can't be deleted, `delete` returns false instead of
 * rejecting.
 */
class DefinitionDocumentStore extends NamedDocumentStore {
  override async delete(key: string): Promise<boolean> {
    return (await undefinedOnFailure(this.storeName, () => super.delete(key))) ?? false;
  }
}

class DefinitionFileStore extends JsonFileStore {
  override async delete(key: string): Promise<boolean> {
    return (await undefinedOnFailure(this.dirName, () => super.delete(key))) ?? false;
  }
}

/** Opens a store on first use, and caches it. After a failure, the next call tries again. */
class LazyStore<Store> {
  #opening: Promise<Store> | undefined;

  constructor(
    private readonly start: () => Promise<Store>,
    private readonly report: (error: unknown) => void,
  ) {}

  async get(): Promise<Store | undefined> {
    this.#opening ??= this.start();
    const opening = this.#opening;
    try {
      return await opening;
    } catch (error) {
      // All waiting callers get the failure here, but only the first one reports it.
      if (this.#opening === opening) {
        this.#opening = undefined;
        this.report(error);
      }
      return undefined;
    }
  }
}

interface Startable {
  initStore(): Promise<void>;
}

async function initialize<Store extends Startable>(store: Store): Promise<Store> {
  await store.initStore();
  return store;
}

function report(error: unknown): void {
  VKCoreLogger.getLogger().error('Failed to open a document store: ', error);
}

/** Creates a store that uses files in the phone app, and the document database in a browser. */
function createLazyStore<OfFiles extends Startable, OfDocuments extends Startable>(
  files: () => OfFiles,
  documents: () => OfDocuments,
): LazyStore<OfFiles | OfDocuments> {
  return new LazyStore<OfFiles | OfDocuments>(() => initialize(isOnDevice() ? files() : documents()), report);
}

const createJsonStore = (name: string) =>
  createLazyStore(
    () => new JsonFileStore(name),
    () => new NamedDocumentStore(name),
  );

const createDefinitionStore = (name: string) =>
  createLazyStore(
    () => new DefinitionFileStore(name),
    () => new DefinitionDocumentStore(name),
  );

const createBinaryStore = (name: string) =>
  createLazyStore(
    () => new BinaryFileStore(name),
    () => new NamedAttachmentStore(name),
  );

async function openBotTranslations(): Promise<JsonFileStore | NamedDocumentStore> {
  const name = 'botTranslation';
  if (isOnDevice()) {
    try {
      return await initialize(new JsonFileStore(name));
    } catch (error) {
      report(error);
    }
  }
  return initialize(new NamedDocumentStore(name));
}

class Stores {
  readonly appDefinition = createDefinitionStore('app_definition');
  readonly appSettings = createDefinitionStore('app_settings');
  readonly attachments = createBinaryStore('attachmentStore');
  readonly bot = new LazyStore(() => initialize(new NamedDocumentStore('botStore')), report);
  readonly botTranslations = new LazyStore(openBotTranslations, report);
  readonly describes = createJsonStore('describeStore');
  readonly graphQL = createJsonStore('GQLDocumentFilestore');
  readonly pages = createJsonStore('pageJSONStore');
  readonly recommendations = new LazyStore(() => initialize(new RecommendationStore()), report);
  readonly scripts = createJsonStore('scripts');
  readonly stopwords = new LazyStore(() => initialize(new NamedDocumentStore('stopwordsStore')), report);
  readonly translations = createJsonStore('translations');
  readonly uploads = createLazyStore(
    () => new AttachmentUploadTempFileStore(),
    () => new AttachmentUploadTempStore(),
  );
  readonly urlDownloads = createBinaryStore('urlDownloadStore');
  readonly userPreferences = createJsonStore('userPreferencesStore');
}

const stores = () => Runtime.current.get(Stores);

/** Returns the single store of each kind. If a store can't be opened, logs the error and returns undefined. */
export const DocumentStoreRegistry = {
  getAppDefinitionStore: () => stores().appDefinition.get(),
  getAppSettingsStore: () => stores().appSettings.get(),
  getAttachmentStore: () => stores().attachments.get(),
  getAttachmentUploadTempStore: () => stores().uploads.get(),
  getBotStore: () => stores().bot.get(),
  getDescibeStore: () => stores().describes.get(),
  getGQLFileStore: () => stores().graphQL.get(),
  getPageJSONStore: () => stores().pages.get(),
  getRecommendationStore: () => stores().recommendations.get(),
  getScriptingStore: () => stores().scripts.get(),
  getStopwordsStore: () => stores().stopwords.get(),
  getTranslationBotStore: () => stores().botTranslations.get(),
  getTranslationStore: () => stores().translations.get(),
  getUrlDownloadStore: () => stores().urlDownloads.get(),
  getUserPreferencesStore: () => stores().userPreferences.get(),
};
