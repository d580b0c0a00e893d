import { Constants } from '../constants/index.ts';
import { registerAnswer } from '../data/local/storedAnswers.ts';
import { AppCacheManager } from '../definition/appCacheManager.ts';
import type { ApplicationDefinition } from '../definition/applicationDefinition.ts';
import { saveAppSettings } from '../definition/appSettingsDocument.ts';
import { MetadataProvider } from '../definition/metadataProvider.ts';
import { MetadataProviderFactory } from '../definition/metadataProviderFactory.ts';
import { forgetOfflineSwitches } from '../definition/offlineSwitches.ts';
import { LocalStoreUserPreferencesProvider } from '../definition/screens/localStoreUserPreferencesProvider.ts';
import { AccessControlProvider } from '../definition/user/accessControlProvider.ts';
import { UserSettingsProvider } from '../definition/user/userSettingsProvider.ts';
import { LogMonitor } from '../log/logMonitor.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { LOVDescrip } from '../offline/descriptors/lovDescrip.ts';
import { QueueAnnouncer } from '../offline/overlay/queueAnnouncer.ts';
import { PersistenceManager } from '../offline/persistenceManager.ts';
import { ElasticSavedSearchProvider } from '../search/service/elasticSavedSearchProvider.ts';
import { SearchSchema } from '../search/service/searchSchema.ts';
import { formatDate } from '../util/dates.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { announceDemoMode, demoOwner, enterDemoMode, exitDemoMode } from './changeOver.ts';
import { currentDemo } from './currentDemo.ts';
import type { DemoDataProvider, DemoList, DemoRecords } from './demoDataProvider.ts';

const day = 24 * 60 * 60 * 1000;

/** Replaces "##Date##", and "##Date-7##" to "##Date+7##", with dates relative to today. */
const filterDates = (text: string): string =>
  text.replace(/##Date([+-][1-7])?##/gi, (_placeholder, days = '0') =>
    formatDate(new Date(Date.now() + Number(days) * day)),
  );

/**
 * Returns the URL under which a list of values is cached: as in the application definition, without the parameters that
 * a request adds.
 */
const filterUrl = (url: string): string =>
  url.replace(/^https?:\/\/[^/]+/, () => `https://\${host}:\${port}`).replace(/[?&]limit=\d+(&onlyData=true)?$/, '');

/** Version of the REST framework that matches the URLs and links in the packaged answers. */
const frameworkVersion = 9;

/** Fills the device with the packaged data, as a server would. */
export class DemoSessionManager {
  readonly filterDates = filterDates;
  readonly #logger = VKCoreLogger.getLogger();
  readonly #formerProvider = MetadataProviderFactory.getDefaultAppDefinitionProvider();
  #definition: Promise<ApplicationDefinition> | undefined;

  private constructor(private readonly provider: DemoDataProvider) {}

  /** Replaces the user's data with a demonstration, until `exitDemoMode` is called. */
  static async init(provider: DemoDataProvider): Promise<DemoSessionManager> {
    currentDemo().session?.end();
    const session = new DemoSessionManager(provider);
    currentDemo().session = session;
    try {
      await enterDemoMode();
      await session.initializeData();
    } catch (error) {
      await session.#giveUp(error);
      throw error;
    }
    AppCacheManager.getInstance().updateCacheOwner(demoOwner);
    announceDemoMode();
    QueueAnnouncer.getInstance().announce();
    return session;
  }

  static getInstance(): DemoSessionManager | undefined {
    const { session } = currentDemo();
    return session instanceof DemoSessionManager ? session : undefined;
  }

  getAppDefinition(): Promise<ApplicationDefinition> {
    this.#definition ??= this.provider.getDefaultAppDefinition();
    return this.#definition;
  }

  async initializeData(): Promise<void> {
    const monitor = LogMonitor.getInstance();
    const wasRunning = monitor.isRunning();
    monitor.start();
    try {
      // Must be loaded first: storing records needs the types, and storing search entities needs the user's rights.
      await finishAll([this.initUserSettings(), this.initUserAccess(), this.initApplicationDefition()]);
      SearchSchema.current.forget();
      // Also waits for the lists of values. If the app ended before they are stored, it would show codes instead of
      // texts from then on.
      await finishAll([this.initDescribes(), this.initSavedSearch(), this.initDBData(), this.initLovs()]);
      await this.initUserPreference();
    } finally {
      if (!wasRunning) monitor.stop();
    }
  }

  /** Never rejects. */
  async initUserSettings(): Promise<void> {
    try {
      const settings = await this.provider.getUserSettings();
      if (settings) UserSettingsProvider.getInstance().setUserSettings(settings);
      else this.#logger.error('The demonstration has no user settings');
    } catch (error) {
      this.#logger.trace('Not able to initialize DemoMode user settings: ', error);
    }
    await LogMonitor.logRAMUsage('initUserSettings');
  }

  async initUserAccess(): Promise<void> {
    AccessControlProvider.getInstance().setUserAccess(await this.provider.getUserAccess());
  }

  async initApplicationDefition(): Promise<void> {
    const local = WebStoreFactory.getLocalStore();
    const definition = await this.getAppDefinition();
    local.set(Constants.APP_DEF_VERSION, definition.applicationVersion);
    MetadataProviderFactory.setDefaultAppDefinitionProvider(this.provider);
    await saveAppSettings(await this.provider.getAppSettings());
    // A screen may have loaded the definition before the settings were stored.
    MetadataProviderFactory.release();
    await (await MetadataProviderFactory.getInstance()).saveAppDefinitionToStore(definition);
    forgetOfflineSwitches();
    await AppCacheManager.getInstance().updateTypeCacheHash(definition.typeLib);
    local.set(Constants.CURRENT_FRAMEWORK_VERSION_KEY, frameworkVersion);
    await LogMonitor.logRAMUsage('initApplicationDefition');
  }

  async initDescribes(): Promise<void> {
    const describes = await this.provider.getDescribes();
    const schema = SearchSchema.current;
    await schema.entities.store(describes.map(({ entity }) => entity));
    for (const { resource, fields, attributes } of describes) {
      await finishAll([schema.of(resource).fields.store(fields), schema.of(resource).attributes.store(attributes)]);
    }
  }

  async initSavedSearch(): Promise<void> {
    for (const [resource, searches] of Object.entries(await this.provider.getSavedSearch())) {
      await ElasticSavedSearchProvider.getInstance().storeSavedSearches(resource, searches);
    }
  }

  /** Skips answers that can't be stored. */
  async initDBData(): Promise<void> {
    for (const answer of await this.provider.getData()) {
      await storeRecords(answer).catch((error: unknown) =>
        this.#logger.trace(`Not able to initialize DemoMode DB data: ${answer.urlDescrip.url}`, error),
      );
    }
    await LogMonitor.logRAMUsage('initDBData');
  }

  async initUserPreference(): Promise<void> {
    const preferences = await this.provider.getUserPreferences();
    LocalStoreUserPreferencesProvider.getInstance().updatePreferences(Object.fromEntries(preferences));
  }

  /** Skips lists that can't be stored. */
  async initLovs(): Promise<void> {
    const manager = await PersistenceManager.getInstance();
    const store = async ({ url, response }: DemoList) => {
      try {
        const urlId = await manager.getUrlId(filterUrl(url), Constants.OBJECT_TYPE_LOV);
        await manager.addLOV(Object.assign(new LOVDescrip(), { urlId, data: response }));
      } catch (error) {
        this.#logger.info(`Not able to initialize DemoMode list of values: ${url}`, error);
      }
    };
    await Promise.all((await this.provider.getLovs()).map(store));
    await LogMonitor.logRAMUsage('initLovs');
  }

  end(): void {
    currentDemo().session = undefined;
    MetadataProviderFactory.setDefaultAppDefinitionProvider(this.#formerProvider);
    SearchSchema.current.forget();
  }

  /** Removes the data stored so far, which must not be mistaken for the signed-in user's. */
  async #giveUp(cause: unknown): Promise<void> {
    this.#logger.error('DemoSessionManager initializing error: ', cause);
    this.end();
    try {
      await exitDemoMode();
    } catch (error) {
      this.#logger.error('Failed to remove the data of the demonstration: ', error);
      // Prevents the demonstration's writes from being sent before the next start removes them.
      WebStoreFactory.getSessionStore().set(Constants.FORCE_OFFLINE_KEY, true);
    }
    WebStoreFactory.getLocalStore().set(Constants.IN_DEMO_MODE, 'false');
  }
}

/** Waits for all steps even if one fails, since nothing may be stored after the device is cleared. */
async function finishAll(steps: readonly Promise<void>[]): Promise<void> {
  await Promise.allSettled(steps);
  await Promise.all(steps);
}

async function storeRecords({ urlDescrip, response }: DemoRecords): Promise<void> {
  const type = await (await MetadataProvider.getInstance()).getType(urlDescrip.objectType);
  if (!type) throw new Error(`Unknown object type: ${urlDescrip.objectType}`);
  const manager = await PersistenceManager.getInstance();
  const urlId = await registerAnswer(manager, urlDescrip);
  if (urlId === undefined) throw new Error('The device is full');
  await manager.storeObjects(urlId, JSON.parse(filterDates(JSON.stringify(response.items))), type, false);
}
