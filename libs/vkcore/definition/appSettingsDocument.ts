import { RESTVersionProvider } from '../connection/restVersionProvider.ts';
import { Constants } from '../constants/index.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { AppSettingsStatus } from '../model/downloadStatus.ts';
import { isObject } from '../runtime/isObject.ts';
import { appSettingsStatusUpdate } from '../state/actions/common.ts';
import { store } from '../state/store.ts';
import { DocumentStoreRegistry } from '../stores/documentStoreRegistry.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import type { AppSettings } from './appSettings.ts';
import { toJson } from './jsonDocuments.ts';
import { getRequestHandler, isIncompatible } from './serverAnswers.ts';

const key = 'appSettings';

const members: readonly (keyof AppSettings)[] = [
  'feedbackURL',
  'offline',
  'features',
  'localNotifications',
  'botChannel',
  'homePage',
  'cardScan',
  'dcl',
];

/** A company that sets nothing has no document. Any other object is an answer of somebody in the server's place. */
function isAppSettings(value: unknown): value is AppSettings {
  return isObject(value) && members.some((name) => name in value);
}

function setStatus(status: AppSettingsStatus): void {
  store.dispatch(appSettingsStatusUpdate(status));
  WebStoreFactory.getLocalStore().set(Constants.APP_SETTINGS_DOWNLOAD_STATUS, status);
}

export async function readAppSettings(): Promise<AppSettings | undefined> {
  const document = await (await DocumentStoreRegistry.getAppSettingsStore())?.findByKey(key);
  return isAppSettings(document) ? document : undefined;
}

export async function saveAppSettings(settings: AppSettings): Promise<void> {
  const documents = await DocumentStoreRegistry.getAppSettingsStore();
  if (!documents) throw new Error('App settings cannot be stored');
  await documents.upsert(key, { type: 'application/json' }, toJson(settings));
}

/** Undefined when the server has none, and on any failure. The status tells which. */
export async function downloadAppSettings(settingsId: string): Promise<AppSettings | undefined> {
  try {
    const handler = await getRequestHandler();
    const sandbox = String(WebStoreFactory.getLocalStore().get(Constants.APP_DEF_SANDBOX_NAME)) || undefined;
    const answer = await handler.getAppSettings(settingsId, sandbox);
    if (answer?.status === 204) {
      setStatus(AppSettingsStatus.NO_CONTENT);
      return undefined;
    }
    const settings = answer?.data;
    if (!isAppSettings(settings)) return undefined;
    await saveAppSettings(settings);
    RESTVersionProvider.getInstance().setCurrentRESTFrameworkVersion();
    setStatus(AppSettingsStatus.SUCCESS);
    return settings;
  } catch (error) {
    VKCoreLogger.getLogger().error('The app settings could not be downloaded: ', error);
    setStatus(isIncompatible(error) ? AppSettingsStatus.INCOMPATIBLE : AppSettingsStatus.FAIL);
    return undefined;
  }
}
