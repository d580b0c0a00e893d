import { Constants } from '../../constants/index.ts';
import { isScriptEnabled } from '../../definition/featureSwitches.ts';
import { toJson } from '../../definition/jsonDocuments.ts';
import { getLoadedDefinition } from '../../definition/loadedDefinition.ts';
import { getRequestHandler } from '../../definition/serverAnswers.ts';
import { UserSettingsProvider } from '../../definition/user/userSettingsProvider.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { DocumentStoreRegistry } from '../../stores/documentStoreRegistry.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { readAppScripts, setAppScriptsProvider } from './appScripts.ts';
import { isScriptData, type ScriptData, type ScriptEvent } from './scriptData.ts';
import { selectScripts } from './selectScripts.ts';

/** The app's scripts, then the company's. Undefined if they couldn't be read. */
type ScriptDataPair = readonly [standard: ScriptData | undefined, custom: ScriptData | undefined];

/** Finds the scripts for each event. */
export class ScriptingMetaDataProvider {
  static readonly setAppScriptsProvider = setAppScriptsProvider;

  readonly localStore = WebStoreFactory.getLocalStore();
  #scriptData: Promise<ScriptDataPair> | undefined;

  static getInstance(): ScriptingMetaDataProvider {
    return Runtime.current.get(ScriptingMetaDataProvider);
  }

  /**
   * Downloads the company's scripts if the server has others than the device. A runtime that has already used the old
   * ones continues with them. Never rejects: the stored scripts stay in use after an error.
   */
  async loadScriptData(key: string = Constants.SCRIPT_DATA_KEY): Promise<void> {
    const logger = VKCoreLogger.getLogger();
    const download = await this.#download();
    if (!download || download.data.scripts.length === 0) {
      logger.info('No scripts available for loading');
      return;
    }
    try {
      const { scripts, utilityFunctions } = download.data;
      const data: ScriptData = {
        ...download.data,
        scripts: scripts.map((script) => ({ ...script, content: this.processScript(script.content ?? '') })),
        ...(typeof utilityFunctions === 'string' && { utilityFunctions: decodeBase64(utilityFunctions) }),
      };
      const store = await DocumentStoreRegistry.getScriptingStore();
      if (!store) return;
      await store.upsert(key, { type: 'application/json' }, toJson(data));
      this.localStore.set(Constants.STORED_SCRIPT_VERSION, download.version);
      // After the first sign-in, an event may have looked for scripts before they arrived.
      const [, usedCustomScripts] = (await this.#scriptData) ?? [];
      if (!usedCustomScripts) this.forgetScriptData();
      logger.info('Scripts stored: ', scripts.map(({ scriptId }) => scriptId).join(', '));
    } catch (error) {
      logger.error('Failed to store the scripts: ', error);
    }
  }

  /** Downloads the company's scripts. Undefined if the device already has them, and after an error. */
  async downloadScripts(): Promise<ScriptData | undefined> {
    return (await this.#download())?.data;
  }

  forgetScriptData(): void {
    this.#scriptData = undefined;
  }

  /** Reads the scripts once for each user of a runtime. */
  fetchScriptData(key: string = Constants.SCRIPT_DATA_KEY): Promise<ScriptDataPair> {
    this.#scriptData ??= Promise.all([
      readOrLog('the standard scripts', readAppScripts),
      readOrLog('the stored scripts', async () => {
        const data = await (await DocumentStoreRegistry.getScriptingStore())?.findByKey(key);
        return isScriptData(data) ? data : undefined;
      }),
    ]);
    return this.#scriptData;
  }

  /** Returns the texts of the scripts to run at an event, in order. Undefined if there are none for the event. */
  async fetchScripts(
    resource: string,
    event: string,
    child?: string,
    key: string = Constants.SCRIPT_DATA_KEY,
  ): Promise<readonly string[] | undefined> {
    const logger = VKCoreLogger.getLogger();
    const [standard, custom] = await this.fetchScriptData(key);
    if (!standard && !custom) {
      logger.info('No scripts available');
      return undefined;
    }
    const isMatch = (entry: ScriptEvent) =>
      entry.resource === resource && entry.event === event && (entry.child || undefined) === (child || undefined);
    const events = [...(standard?.events ?? []), ...(custom?.events ?? [])].filter(isMatch);
    if (events.length === 0) {
      logger.info(`No scripts for ${event} of ${resource}`);
      return undefined;
    }
    const texts = selectScripts(
      events.flatMap(({ scripts }) => scripts),
      {
        standard: standard?.scripts,
        custom: (await isScriptEnabled()) ? custom?.scripts : undefined,
        utilityFunctions: custom?.utilityFunctions ?? '',
      },
    );
    logger.info(`Scripts for ${event} of ${resource}: ${texts.length}`);
    return texts;
  }

  /**
   * Returns the text of a downloaded script. It needs no `await`, since the interpreter waits for each call of the
   * script API. Its queries may name features of the app instead of types.
   */
  processScript(content: string): string {
    const features = getLoadedDefinition()?.features ?? [];
    const resources = Object.fromEntries(
      features.flatMap(({ name, featureRestResource }) =>
        featureRestResource && name !== featureRestResource ? [[name, featureRestResource]] : [],
      ),
    );
    return `nameFeatures(${JSON.stringify(resources)});\n${decodeBase64(content)}`;
  }

  async #download(): Promise<{ readonly data: ScriptData; readonly version: string } | undefined> {
    const logger = VKCoreLogger.getLogger();
    try {
      const territory = (await UserSettingsProvider.getInstance().get('Territory')) ?? '';
      const storedVersion = String(this.localStore.get(Constants.STORED_SCRIPT_VERSION));
      const handler = await getRequestHandler();
      const answer = await handler.getScriptData(storedVersion, territory, Constants.SCRIPT_APPLICATION_ID);
      if (!answer.ok || answer.status === 204) return undefined;
      if (!isScriptData(answer.data)) throw new TypeError('The response does not have the format of scripts');
      const serverVersion = answer.headers[Constants.APP_DEF_SCRIPT_VERSION_RESP_HEADER_NAME];
      return {
        data: answer.data,
        version: serverVersion ?? String(this.localStore.get(Constants.APP_DEF_SCRIPT_VERSION)),
      };
    } catch (error) {
      logger.error('Failed to download the scripts: ', error);
      return undefined;
    }
  }
}

async function readOrLog(name: string, read: () => Promise<ScriptData | undefined>): Promise<ScriptData | undefined> {
  try {
    return await read();
  } catch (error) {
    VKCoreLogger.getLogger().error(`Failed to read ${name}: `, error);
    return undefined;
  }
}

function decodeBase64(text: string): string {
  return new TextDecoder().decode(Uint8Array.from(atob(text), (character) => character.charCodeAt(0)));
}
