import { isMalformed } from '../connection/exchange.ts';
import { RESTVersionProvider } from '../connection/restVersionProvider.ts';
import { Constants } from '../constants/index.ts';
import { isOffline, isOnline } from '../device/deviceInfoProvider.ts';
import type { RestResponse } from '../errors/restResponse.ts';
import { VKCoreError } from '../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { AppDefStatus } from '../model/downloadStatus.ts';
import { Runtime } from '../runtime/runtime.ts';
import { appDefStatusUpdate } from '../state/actions/common.ts';
import { store } from '../state/store.ts';
import { DocumentStoreRegistry } from '../stores/documentStoreRegistry.ts';
import { pathOf } from '../usage/networkRecord.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { AppCacheManager } from './appCacheManager.ts';
import type { ApplicationDefinition } from './applicationDefinition.ts';
import type { AppSettings } from './appSettings.ts';
import { downloadAppSettings, readAppSettings, saveAppSettings } from './appSettingsDocument.ts';
import {
  findFormatFault,
  isApplicationDefinition,
  readDefinition,
  revertDefinition,
  saveDefinition,
} from './definitionDocuments.ts';
import { isInDemoMode } from './demoMode.ts';
import { demoDefinition, reportUnusableSetup } from './hooks.ts';
import { isPackagedDefinitionChosen } from './internalConfig.ts';
import {
  getLoadedDefinition,
  getTypeExtensionProvider,
  setLoadedDefinition,
  setTypeExtensionProvider,
} from './loadedDefinition.ts';
import { getRequestHandler, isIncompatible } from './serverAnswers.ts';
import { botTranslationVersion, scriptVersion, storeServerVersion, translationVersion } from './versionFacts.ts';

/** Provides the definition that is packaged with the app. */
export interface DefaultAppDefinitionProvider {
  getDefaultAppDefinition(): Promise<ApplicationDefinition>;
}

class Registrations {
  defaultProvider: DefaultAppDefinitionProvider | undefined;
  compatibilityExpression: string | undefined;
  instance: Promise<MetadataProviderFactory> | undefined;
}

const registrations = () => Runtime.current.get(Registrations);
const log = (text: string) => VKCoreLogger.getLogger().info(text);

/**
 * Chooses the application definition, loads it together with the app settings, and stores both for offline use. Each
 * start of the core creates a new instance.
 */
export class MetadataProviderFactory {
  static readonly getTypeExtensionProvider = getTypeExtensionProvider;
  static readonly setTypeExtensionProvider = setTypeExtensionProvider;
  static readonly getCachedAppDefinition = getLoadedDefinition;
  static readonly readAppDefinitionFromStore = readDefinition;
  static readonly getAppDefinitionStore = DocumentStoreRegistry.getAppDefinitionStore;
  static readonly getRequestHandler = getRequestHandler;

  #definition: ApplicationDefinition | undefined;
  #settings: AppSettings | undefined;
  #default: Promise<ApplicationDefinition | undefined> | undefined;
  #serverRequest: Promise<void> | undefined;

  /**
   * Parallel callers share one load. After a failure, the next call loads again. `prepared` is the instance that
   * `prepare` returned, if it was called.
   */
  static getInstance(prepared?: MetadataProviderFactory): Promise<MetadataProviderFactory> {
    const registered = registrations();
    if (!registered.instance) {
      const loading = (prepared ?? new MetadataProviderFactory()).#load();
      registered.instance = loading;
      loading.then(
        // If the instance was released while it was loading, it must not replace its successor.
        (factory) => registered.instance === loading && setLoadedDefinition(factory.getAppDefinition()),
        () => {
          if (registered.instance === loading) registered.instance = undefined;
        },
      );
    }
    return registered.instance;
  }

  /**
   * Sends the requests to the server in advance, for a device that has no definition yet. Pass the returned instance to
   * `getInstance` later.
   */
  static prepare(): MetadataProviderFactory {
    const factory = new MetadataProviderFactory();
    factory.#serverRequest = factory.#request('', '');
    return factory;
  }

  /**
   * Uses the stored definition, without asking the server. Undefined if there is none, or if the app must use the
   * packaged one.
   */
  static async openStored(): Promise<MetadataProviderFactory | undefined> {
    const factory = new MetadataProviderFactory();
    if (!(await factory.#readStored())) return undefined;
    registrations().instance = Promise.resolve(factory);
    setLoadedDefinition(factory.getAppDefinition());
    return factory;
  }

  /** Makes the next `getInstance` choose and load a definition again. */
  static release(): void {
    registrations().instance = undefined;
  }

  static getDefaultAppDefinitionProvider(): DefaultAppDefinitionProvider | undefined {
    return registrations().defaultProvider;
  }

  static setDefaultAppDefinitionProvider(provider: DefaultAppDefinitionProvider | undefined): void {
    registrations().defaultProvider = provider;
  }

  /** Requests definitions that match this expression, instead of the last definition's expression. */
  static setVersionCompatibilityExpression(expression: string | undefined): void {
    registrations().compatibilityExpression = expression;
  }

  async #load(): Promise<this> {
    if (!registrations().defaultProvider) {
      const message = 'Default App Definition Provider is not set.';
      VKCoreLogger.getLogger().error(message);
      throw new VKCoreError(VKCoreErrorCode.DEFAULT_APP_PROVIDER_NOT_SET, message);
    }
    this.#serverRequest ??= this.#request(
      this.#text(Constants.APP_DEF_VERSION),
      this.#text(Constants.APP_DEF_COMPATIBILITY),
    );
    await this.#serverRequest;
    await this.initAppDefinition();
    await this.initAppSettings();
    return this;
  }

  /**
   * Requests the definition and the settings together, before the steps that use the answers. Never rejects: requests
   * that can't be sent here are sent by those steps.
   */
  async #request(knownVersion: string, knownExpression: string): Promise<void> {
    try {
      if (isOffline() || isInDemoMode() || (await this.#mustUsePackaged())) return;
      const { version, expression, id } = await this.#getRequestParameters(knownVersion, knownExpression);
      const handler = await getRequestHandler();
      await handler.getEarly(handler.getAppDefinitionUrl(version, expression, id));
      await handler.getEarly(handler.getAppSettingsUrl(id));
    } catch (error) {
      VKCoreLogger.getLogger().error('Failed to request the application definition in advance: ', error);
    }
  }

  async #readStored(): Promise<boolean> {
    if (await this.#mustUsePackaged()) return false;
    [this.#definition, this.#settings] = await Promise.all([readDefinition(), readAppSettings()]);
    return this.#definition !== undefined;
  }

  /**
   * Uses a newer definition and newer settings if the server has them. In the meantime, callers get the old ones.
   * Returns whether the company has changed the offline settings.
   */
  async renew(): Promise<boolean> {
    const describeOffline = () => JSON.stringify(this.#settings?.offline);
    const before = describeOffline();
    await Promise.all([this.initAppDefinition(), this.initAppSettings()]);
    setLoadedDefinition(this.getAppDefinition());
    return describeOffline() !== before;
  }

  getAppDefinition(): ApplicationDefinition {
    if (this.#definition) return this.#definition;
    throw new VKCoreError(VKCoreErrorCode.METADATA_PROVIDER_FACTORY_EMPTY_APP_DEFINITION, 'Empty App Definition');
  }

  getAppSettings(): AppSettings | undefined {
    return this.#settings;
  }

  async initAppDefinition(): Promise<ApplicationDefinition> {
    this.#definition = await this.#chooseDefinition();
    const { applicationVersion, versionCompatibilityExpression, applicationId } = this.getAppDefinition();
    this.#store.set(Constants.APP_DEF_VERSION, applicationVersion);
    if (versionCompatibilityExpression) {
      this.#store.set(Constants.APP_DEF_COMPATIBILITY, versionCompatibilityExpression);
    }
    this.#store.set(Constants.APP_DEF_ID, applicationId);
    return this.getAppDefinition();
  }

  async initAppSettings(): Promise<void> {
    const canAskServer = isOnline() && !isInDemoMode();
    const { applicationId } = this.getAppDefinition();
    this.#settings =
      (canAskServer && (await this.downloadAppSettingsFromServer(applicationId))) ||
      (this.#settings ?? (await readAppSettings()));
  }

  async #mustUsePackaged(): Promise<boolean> {
    const isChosen = WebStoreFactory.getSessionStore().get(Constants.USE_DEFAULT_APP_DEF) === true;
    return isChosen || isPackagedDefinitionChosen();
  }

  async #chooseDefinition(): Promise<ApplicationDefinition | undefined> {
    const version = this.#text(Constants.APP_DEF_VERSION);
    const expression = this.#text(Constants.APP_DEF_COMPATIBILITY);
    if (isInDemoMode()) return (await demoDefinition.current()) ?? readDefinition();
    if (await this.#mustUsePackaged()) {
      log('Using the default application definition');
      return this.getDefaultAppDefinition();
    }
    if (isOffline()) return this.handleOffline(version);
    return this.checkForNewAppDefinition(version, expression);
  }

  async handleOffline(version: string): Promise<ApplicationDefinition> {
    const stored = await readDefinition();
    if (stored) {
      log(`Offline: using the stored application definition. The last known version is ${version}`);
      return stored;
    }
    const packaged = await this.getDefaultAppDefinition();
    if (!packaged) {
      const code = VKCoreErrorCode.UNABLE_TO_GET_APP_DEFNITION_IN_OFFLINE_MODE;
      throw new VKCoreError(code, 'Failed to get app definition in offline mode');
    }
    log('Offline: using the default application definition');
    return packaged;
  }

  /**
   * Returns the parameters for requesting a definition. `version` and `expression` are those of the last definition, or
   * empty.
   */
  async #getRequestParameters(version: string, expression: string) {
    const id = this.#text(Constants.APP_DEF_ID);
    const isAllKnown = version && expression && id;
    const lastDefinition = isAllKnown ? undefined : ((await readDefinition()) ?? (await this.#readPackaged()));
    return {
      version: version || lastDefinition?.applicationVersion || '',
      expression:
        registrations().compatibilityExpression ?? (expression || lastDefinition?.versionCompatibilityExpression || ''),
      id: id || lastDefinition?.applicationId || '',
    };
  }

  async checkForNewAppDefinition(version: string, expression: string): Promise<ApplicationDefinition> {
    const parameters = await this.#getRequestParameters(version, expression);
    // Reading the packaged definition takes time. Its version is only needed if the client's definition belongs to a
    // sandbox, and the server has switched to another one.
    const defaultVersion =
      this.#text(Constants.APP_DEF_SANDBOX_NAME) && (await this.#readPackaged())?.applicationVersion;
    log(`Requesting an application definition newer than ${parameters.version} for ${parameters.expression}`);
    const found =
      (await this.downloadNewAppDefintionVersionFromServer(
        parameters.version,
        parameters.expression,
        parameters.id,
        defaultVersion,
      )) ??
      this.#definition ??
      (await readDefinition()) ??
      (await this.#storePackaged());
    if (found) return found;
    const code = VKCoreErrorCode.UNABLE_TO_GET_APP_DEFNITION_IN_ONLINE_MODE;
    throw new VKCoreError(code, 'Failed to get app definition in online mode');
  }

  /** Returns undefined instead of rejecting, since the server's definition or the stored one may still be available. */
  async #readPackaged(): Promise<ApplicationDefinition | undefined> {
    try {
      return await this.getDefaultAppDefinition();
    } catch (error) {
      VKCoreLogger.getLogger().error('Failed to read the default application definition: ', error);
      return undefined;
    }
  }

  /**
   * Returns the packaged definition, and stores it: the next start may have no server, or the server may only have an
   * older definition.
   */
  async #storePackaged(): Promise<ApplicationDefinition | undefined> {
    const packaged = await this.#readPackaged();
    try {
      if (packaged) await this.saveAppDefinitionToStore(packaged);
    } catch (error) {
      VKCoreLogger.getLogger().error('Failed to store the default application definition: ', error);
    }
    return packaged;
  }

  /** Undefined if there is no newer definition that the app can use, or if the download fails. */
  async downloadNewAppDefintionVersionFromServer(
    version: string,
    expression: string,
    applicationId: string,
    defaultVersion?: string,
  ): Promise<ApplicationDefinition | undefined> {
    try {
      const handler = await getRequestHandler();
      const reject = (fault: string | undefined) => {
        const path = pathOf(handler.getAppDefinitionUrl(version, expression, applicationId));
        VKCoreLogger.getLogger().error(`Ignored the application definition from ${path}: ${fault}`);
        this.#store.set(Constants.IS_APP_DEF_UNUSABLE, true);
        reportUnusableSetup.current();
        return undefined;
      };
      const sandbox = this.#text(Constants.APP_DEF_SANDBOX_NAME) || undefined;
      const answer = await handler
        .getAppDefinition(version, expression, applicationId, sandbox, defaultVersion)
        .catch((error: unknown) => {
          if (isMalformed(error)) reject('it is not valid JSON');
          throw error;
        });
      if (answer?.status === 204) {
        this.updateAppDefLocalProperties(answer);
        this.#store.set(Constants.FETCH_ELASTIC_ENTITIES, 'false');
        this.#setStatus(AppDefStatus.NO_CONTENT);
        return undefined;
      }
      if (!answer) return undefined;
      const definition = answer.data;
      if (!isApplicationDefinition(definition)) return reject(findFormatFault(definition));
      if (definition.applicationVersion === this.#text(Constants.APP_DEF_BAD_VERSION)) {
        log('Bad app definition version is received from server');
        return undefined;
      }
      // Imported only here, since signing in doesn't need the code that builds types.
      const { findDefinitionFault } = await import('./definitionFaults.ts');
      const fault = findDefinitionFault(definition);
      if (fault) return reject(`version ${definition.applicationVersion}, ${fault}`);
      this.updateAppDefLocalProperties(answer);
      await this.saveAppDefinitionToStore(definition);
      RESTVersionProvider.getInstance().setCurrentRESTFrameworkVersion();
      this.#setStatus(AppDefStatus.SUCCESS);
      return definition;
    } catch (error) {
      VKCoreLogger.getLogger().error('Failed to download the application definition: ', error);
      this.#setStatus(isIncompatible(error) ? AppDefStatus.INCOMPATIBLE : AppDefStatus.FAIL);
      return undefined;
    }
  }

  /** Stores the information from the response's headers, which the server sends even without a definition. */
  updateAppDefLocalProperties(answer: RestResponse): void {
    this.#store.set(Constants.IS_APP_DEF_UNUSABLE, false);
    if (answer.status === 200) {
      this.#store.set(Constants.APP_DEF_LAST_SYNC_KEY, Date.now());
      this.#store.set(Constants.FETCH_ELASTIC_ENTITIES, 'true');
    }
    const sandbox = answer.headers[Constants.APP_DEF_SANDBOX_RESP_HEADER_NAME];
    this.#store.set(Constants.APP_DEF_SANDBOX_NAME, sandbox ?? '');
    this.updateScriptVersion(answer);
    this.updateTranslationVersion(answer);
    this.updateBotTranslationVersion(answer);
  }

  updateScriptVersion(answer: RestResponse): void {
    storeServerVersion(scriptVersion, answer);
  }

  updateTranslationVersion(answer: RestResponse): void {
    storeServerVersion(translationVersion, answer);
  }

  updateBotTranslationVersion(answer: RestResponse): void {
    storeServerVersion(botTranslationVersion, answer);
  }

  /**
   * Call this if the current definition turns out to be bad. The app won't accept its version from the server again.
   */
  async revertToPrevAppDefinition(): Promise<true> {
    try {
      const { restored, rejected } = await revertDefinition(this.#definition, () => this.getDefaultAppDefinition());
      // Must come after the documents are stored: a version is only marked as bad when the app has another one.
      if (rejected) this.#store.set(Constants.APP_DEF_BAD_VERSION, rejected.applicationVersion);
      this.#store.set(Constants.APP_DEF_VERSION, restored.applicationVersion);
      this.#definition = restored;
      setLoadedDefinition(restored);
    } catch (error) {
      VKCoreLogger.getLogger().error('Failed to restore the previous application definition: ', error);
      const code = VKCoreErrorCode.METADATA_PROVIDER_FACTORY_REVERT_TO_PREV_VERSION_FAILED;
      throw new VKCoreError(code, 'Failed to revert to prev app definition', error);
    }
    AppCacheManager.getInstance()
      .refreshCache(this)
      .catch((error: unknown) => VKCoreLogger.getLogger().error('Failed to refresh the caches: ', error));
    return true;
  }

  /** Undefined if the server has no settings, or if the download fails. */
  downloadAppSettingsFromServer(settingsId: string): Promise<AppSettings | undefined> {
    return downloadAppSettings(settingsId);
  }

  getAppDefinitionFromStore(): Promise<ApplicationDefinition | undefined> {
    return readDefinition();
  }

  async getDefaultAppDefinition(): Promise<ApplicationDefinition | undefined> {
    this.#default ??= registrations().defaultProvider?.getDefaultAppDefinition();
    return this.#default;
  }

  saveAppDefinitionToStore(definition: ApplicationDefinition): Promise<void> {
    return saveDefinition(definition);
  }

  saveAppSettingsToStore(settings: AppSettings): Promise<void> {
    return saveAppSettings(settings);
  }

  #setStatus(status: AppDefStatus): void {
    store.dispatch(appDefStatusUpdate(status));
    this.#store.set(Constants.APP_DEF_DOWNLOAD_STATUS, status);
  }

  get #store() {
    return WebStoreFactory.getLocalStore();
  }

  #text(key: string): string {
    return String(this.#store.get(key));
  }
}
