/*
 * Downloads the company's app settings, checks them and keeps one copy on the device. An answer
 * must contain at least one known setting. Its invalid values are then replaced, the result is
 * stored, and the outcome goes to both the state store and the local store. Reading the stored
 * copy applies the same checks, but has no older copy to fall back on. A failed download is logged
 * and gives undefined instead of rejecting.
 */
import { isMalformed } from '../connection/exchange.ts';
import { RESTVersionProvider } from '../connection/restVersionProvider.ts';
import { Constants } from '../constants/index.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { AppSettingsStatus } from '../model/downloadStatus.ts';
import { isObject } from '../runtime/isObject.ts';
import { appSettingsStatusUpdate } from '../state/actions/common.ts';
import { store } from '../state/store.ts';
import { DocumentStoreRegistry } from '../stores/documentStoreRegistry.ts';
import { pathOf } from '../usage/networkRecord.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import type { AppSettings } from './appSettings.ts';
import { reportUnusableSetup } from './hooks.ts';
import { toJson } from './jsonDocuments.ts';
import { getRequestHandler, isIncompatible } from './serverAnswers.ts';

const key = 'appSettings';

/**
 * A missing or null `assignedRoles` passes because an empty list takes its place, while a single
 * text such as "admin" fails.
 */
const isCard = (card: unknown) =>
  isObject(card) && typeof card.resource === 'string' && Array.isArray(card.assignedRoles ?? []);

/** Checks for each setting whether the app can use its value. */
const validators: Readonly<Record<keyof AppSettings, (value: unknown) => boolean>> = {
  feedbackURL: (value) => typeof value === 'string',
  offline: isObject,
  features: isObject,
  localNotifications: isObject,
  botChannel: isObject,
  // One invalid card makes the whole list invalid, so cards from two versions are never mixed. An
  // empty list is valid.
  homePage: (value) => Array.isArray(value) && value.every(isCard),
  cardScan: isObject,
  dcl: isObject,
};

/** Whether a document contains any setting that the app knows. */
function isAppSettings(value: unknown): value is AppSettings {
  // One known name is enough, whatever its value: `{ dcl: null }` passes, `{ other: 1 }` doesn't.
  // Invalid values are left to `replaceFaulty`.
  return isObject(value) && Object.keys(validators).some((name) => name in value);
}

/** Replaces invalid settings with the values from `readPrevious`. */
async function replaceFaulty(
  settings: AppSettings,
  readPrevious?: () => Promise<AppSettings | undefined>,
): Promise<AppSettings> {
  const faulty = Object.entries(validators).filter(([name, isUsable]) => {
    const value: unknown = Reflect.get(settings, name);
    // Null counts as not set rather than invalid, so it doesn't bring back a previous value.
    return value !== undefined && value !== null && !isUsable(value);
  });
  if (faulty.length === 0) return settings;
  const names = faulty.map(([name]) => name);
  VKCoreLogger.getLogger().error('Ignored invalid app settings: ', names.join(', '));
  // Reads the previous settings only if something is invalid. Without any, the spread gives an
  // empty object, and the invalid settings become undefined.
  const previousSettings = { ...(await readPrevious?.()) };
  // If `offline` is 5 and the previous settings have an object there, the result takes that object
  // and keeps all other new values.
  return { ...settings, ...Object.fromEntries(names.map((name) => [name, Reflect.get(previousSettings, name)])) };
}

function setStatus(status: AppSettingsStatus): void {
  store.dispatch(appSettingsStatusUpdate(status));
  WebStoreFactory.getLocalStore().set(Constants.APP_SETTINGS_DOWNLOAD_STATUS, status);
}

export async function readAppSettings(): Promise<AppSettings | undefined> {
  const document = await (await DocumentStoreRegistry.getAppSettingsStore())?.findByKey(key);
  return isAppSettings(document) ? replaceFaulty(document) : undefined;
}

export async function saveAppSettings(settings: AppSettings): Promise<void> {
  const documents = await DocumentStoreRegistry.getAppSettingsStore();
  if (!documents) throw new Error('There is no store for app settings');
  await documents.upsert(key, { type: 'application/json' }, toJson(settings));
}

/** Undefined if the server has no settings, or if the download fails. */
export async function downloadAppSettings(settingsId: string): Promise<AppSettings | undefined> {
  try {
    const handler = await getRequestHandler();
    const sandbox = String(WebStoreFactory.getLocalStore().get(Constants.APP_DEF_SANDBOX_NAME)) || undefined;
    const answer = await handler.getAppSettings(settingsId, sandbox);
    // The server has answered that there are no settings. Nothing is written, so a copy stored
    // earlier stays.
    if (answer?.status === 204) {
      setStatus(AppSettingsStatus.NO_CONTENT);
      return undefined;
    }
    if (!answer) return undefined;
    if (!isAppSettings(answer.data)) {
      // Some servers send an empty object if the company has no settings.
      if (isObject(answer.data) && Object.keys(answer.data).length === 0) return undefined;
      const path = pathOf(handler.getAppSettingsUrl(settingsId));
      const names = Object.keys(validators).join(', ');
      VKCoreLogger.getLogger().error(`Ignored the app settings from ${path}: they have none of the members ${names}`);
      reportUnusableSetup.current();
      return undefined;
    }
    // Must run before saving, because both use the same key and the previous values would
    // otherwise be overwritten.
    const settings = await replaceFaulty(answer.data, readAppSettings);
    await saveAppSettings(settings);
    RESTVersionProvider.getInstance().setCurrentRESTFrameworkVersion();
    // Comes after saving, so that a failed write ends in the catch block and isn't reported as a
    // success.
    setStatus(AppSettingsStatus.SUCCESS);
    return settings;
  } catch (error) {
    VKCoreLogger.getLogger().error('Failed to download the app settings: ', error);
    if (isMalformed(error)) reportUnusableSetup.current();
    setStatus(isIncompatible(error) ? AppSettingsStatus.INCOMPATIBLE : AppSettingsStatus.FAIL);
    return undefined;
  }
}
