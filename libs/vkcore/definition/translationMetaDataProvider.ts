import { Constants } from '../constants/index.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { isObject } from '../runtime/isObject.ts';
import { Runtime } from '../runtime/runtime.ts';
import { DocumentStoreRegistry } from '../stores/documentStoreRegistry.ts';
import { getUserLocale } from '../util/userLocale.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { getLoadedDefinition } from './loadedDefinition.ts';
import { getRequestHandler } from './serverAnswers.ts';
import type { TranslationOverrides } from './user/userDocuments.ts';

/** Texts of the app, or of the assistant. */
type Kind = 'app' | 'bot';

const kinds = {
  app: { getStore: DocumentStoreRegistry.getTranslationStore, versionKey: Constants.APP_DEF_TRANSLATION_VERSION },
  bot: {
    getStore: DocumentStoreRegistry.getTranslationBotStore,
    versionKey: Constants.APP_DEF_BOT_TRANSLATION_VERSION,
  },
} as const;

/** The texts of one language, with their version on the server. */
interface StoredTexts {
  readonly version: string;
  readonly texts: TranslationOverrides;
}

function isTexts(value: unknown): value is TranslationOverrides {
  return isObject(value) && Object.values(value).some((text) => typeof text === 'string');
}

/** The company's own texts, which replace the app's. */
export class TranslationMetaDataProvider {
  static getInstance(): TranslationMetaDataProvider {
    return Runtime.current.get(TranslationMetaDataProvider);
  }

  /** Returns the texts in the user's language by key. Empty if the company has none. */
  async fetchTranslationData({ type = 'app' }: { readonly type?: Kind } = {}): Promise<TranslationOverrides> {
    return this.#getServerVersion(type) ? ((await this.#read(type))?.texts ?? {}) : {};
  }

  /**
   * Downloads newer texts from the server. Never rejects: without them, the texts on the device or the app's own remain
   * in use.
   */
  async downloadTranslations(): Promise<void> {
    await Promise.all([this.#download('app'), this.#download('bot')]);
  }

  /** Sends the requests of `downloadTranslations` in advance. */
  async askEarly(): Promise<void> {
    const handler = await getRequestHandler();
    const addresses = await Promise.all([this.#findNewerTexts('app'), this.#findNewerTexts('bot')]);
    await Promise.all(
      addresses.map((newerTexts) => newerTexts && handler.getEarly(`${newerTexts.url}?${newerTexts.query}`)),
    );
  }

  /** Returns the version on the server. Empty if the company has no texts of its own. */
  #getServerVersion(kind: Kind): string {
    return String(WebStoreFactory.getLocalStore().get(kinds[kind].versionKey));
  }

  async #read(kind: Kind): Promise<StoredTexts | undefined> {
    const document = await (await kinds[kind].getStore())?.findByKey(getUserLocale());
    if (!isObject(document) || !isTexts(document.texts)) return undefined;
    return { version: String(document.version), texts: document.texts };
  }

  /** Returns where to download texts that the device doesn't have yet. Undefined if there are none. */
  async #findNewerTexts(kind: Kind) {
    const version = this.#getServerVersion(kind);
    const stored = version ? await this.#read(kind) : undefined;
    if (!version || stored?.version === version) return undefined;
    const language = getUserLocale();
    const query = new URLSearchParams({ type: kind, language, version: stored?.version ?? '' }).toString();
    const id = encodeURIComponent(getLoadedDefinition()?.applicationId ?? '');
    const url = `${(await getRequestHandler()).getMobileRestApiUrl()}/translations/${id}`;
    return { version, language, url, query };
  }

  async #download(kind: Kind): Promise<void> {
    try {
      const newerTexts = await this.#findNewerTexts(kind);
      if (!newerTexts) return;
      const { version, language, url, query } = newerTexts;
      const answer = await (await getRequestHandler()).invokeMetadataService(url, query);
      if (answer?.status !== 200 || !isTexts(answer.data)) return;
      await (await kinds[kind].getStore())?.upsert(language, undefined, { version, texts: answer.data });
    } catch (error) {
      VKCoreLogger.getLogger().error(`Failed to download the translations of type "${kind}": `, error);
    }
  }
}
