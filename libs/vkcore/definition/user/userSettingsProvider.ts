import type { RequestHeaders } from '../../connection/headers.ts';
import { Constants } from '../../constants/index.ts';
import { CoreSession } from '../../model/coreSession.ts';
import { isObject } from '../../runtime/isObject.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { askServer, getRequestHandler } from '../serverAnswers.ts';
import { identityOf } from './identity.ts';
import type { UserSettings } from './userDocuments.ts';

function isUserSettings(value: unknown): value is UserSettings {
  return isObject(value) && typeof value.UserName === 'string';
}

/** Converts all values to texts, since servers send keys as numbers or as texts. */
function toTexts({ UserName, ...others }: UserSettings): UserSettings {
  const definedValues = Object.entries(others).filter(([, value]) => value !== undefined && value !== null);
  return { ...Object.fromEntries(definedValues.map(([name, value]) => [name, String(value)])), UserName };
}

/** Returns the identity of the user who is signing in. Empty if the app doesn't know the name. */
function currentLogin(): string {
  const name = CoreSession.current.properties?.userName;
  return name ? identityOf(name) : '';
}

/** The settings of this tab's user. Browser tabs share the local store, and another user may sign in in another tab. */
class SettingsOfTab {
  current: UserSettings | undefined;
}

/** The server's data about the signed-in user, and their settings. */
export class UserSettingsProvider {
  static getInstance(): UserSettingsProvider {
    return Runtime.current.get(UserSettingsProvider);
  }

  /** Undefined if the server doesn't know the user. */
  async getAndStoreRemoteUserSettings(): Promise<UserSettings | undefined> {
    const answer = await askServer((handler) => handler.get(`${handler.getMobileRestApiUrl()}/userSettings`));
    if (!isUserSettings(answer)) return undefined;
    const settings = toTexts(answer);
    this.setUserSettings(settings);
    return settings;
  }

  /**
   * Whether the server identifies the sender of these headers as the user whose settings are on the device. Also true
   * if the device has none. Undefined if the server doesn't tell.
   */
  async isSentByOwner(headers: RequestHeaders): Promise<boolean | undefined> {
    const handler = await getRequestHandler();
    const url = `${handler.getMobileRestApiUrl()}/userSettings`;
    // A refusal is a valid answer here, and must not make the user sign in again.
    const { data } = await handler.doFetch(url, 'GET', undefined, headers, false);
    if (!isUserSettings(data)) return undefined;
    const owner = this.getLocalUserSettings();
    return !owner || identityOf(data.UserName) === identityOf(owner.UserName);
  }

  /** Returns the stored settings, unless they belong to another user than the one who is signing in. */
  getOwnUserSettings(): UserSettings | undefined {
    const storedLogin = this.#store.get(Constants.USER_SETTINGS_LOGIN_KEY);
    const login = currentLogin();
    return login && storedLogin && login !== storedLogin ? undefined : this.getLocalUserSettings();
  }

  /** Whether the device can tell without the server that the stored settings belong to the signed-in user. */
  areOwnSettingsKnown(): boolean {
    const login = currentLogin();
    return login !== '' && login === this.#store.get(Constants.USER_SETTINGS_LOGIN_KEY);
  }

  getLocalUserSettings(): UserSettings | undefined {
    const settings = this.#store.get(Constants.USER_SETTINGS_KEY);
    if (!isUserSettings(settings)) return undefined;
    const { current } = Runtime.current.getOfUser(SettingsOfTab);
    return current && current.UserName !== settings.UserName ? current : settings;
  }

  setUserSettings(settings: UserSettings): void {
    Runtime.current.getOfUser(SettingsOfTab).current = settings;
    this.#store.set(Constants.USER_SETTINGS_LOGIN_KEY, currentLogin());
    this.#store.set(Constants.USER_SETTINGS_KEY, settings);
  }

  /** Returns a function that restores the current settings, in case another user's sign-in fails. */
  createRestore(): () => void {
    const settings = this.getLocalUserSettings();
    const login = this.#store.get(Constants.USER_SETTINGS_LOGIN_KEY);
    return () => {
      if (!settings) return;
      this.setUserSettings(settings);
      this.#store.set(Constants.USER_SETTINGS_LOGIN_KEY, login);
    };
  }

  async get(name: string): Promise<string | undefined> {
    return this.getLocalUserSettings()?.[name];
  }

  /** Also undefined for options that aren't set, for which servers send the text "null". */
  async getProfileOption(name: string): Promise<string | undefined> {
    const options = (await this.get('ProfileOptions'))?.split(';') ?? [];
    const value = options.find((option) => option.startsWith(`${name}:`))?.slice(name.length + 1);
    return value === 'null' ? undefined : value;
  }

  get #store() {
    return WebStoreFactory.getLocalStore();
  }
}

/** Returns the codes of a setting that can have several. Undefined while the user's settings are unknown. */
export async function getUserCodes(name: 'UserRoles' | 'Territory'): Promise<readonly string[] | undefined> {
  const codes = await UserSettingsProvider.getInstance().get(name);
  return codes?.split(',').flatMap((code) => code.trim() || []);
}
