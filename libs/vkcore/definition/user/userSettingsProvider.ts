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

/** Servers tell keys as numbers or as texts. */
function toTexts({ UserName, ...others }: UserSettings): UserSettings {
  const given = Object.entries(others).filter(([, value]) => value !== undefined && value !== null);
  return { ...Object.fromEntries(given.map(([name, value]) => [name, String(value)])), UserName };
}

/** Empty when the app does not say who signs in. */
function currentLogin(): string {
  const name = CoreSession.current.properties?.userName;
  return name ? identityOf(name) : '';
}

/** The tabs of a browser share what it keeps, and somebody else may sign in in another one. */
class SettingsOfTab {
  current: UserSettings | undefined;
}

/** Who the signed-in user is to the server, and what was set for them there. */
export class UserSettingsProvider {
  static getInstance(): UserSettingsProvider {
    return Runtime.current.get(UserSettingsProvider);
  }

  /** Undefined when the server does not know the user. */
  async getAndStoreRemoteUserSettings(): Promise<UserSettings | undefined> {
    const answer = await askServer((handler) => handler.get(`${handler.getMobileRestApiUrl()}/userSettings`));
    if (!isUserSettings(answer)) return undefined;
    const settings = toTexts(answer);
    this.setUserSettings(settings);
    return settings;
  }

  /**
   * Whether the server takes the sender of these headers for the user whose settings the device has, if it has any.
   * Undefined when the server does not say.
   */
  async isSentByOwner(headers: RequestHeaders): Promise<boolean | undefined> {
    const handler = await getRequestHandler();
    const url = `${handler.getMobileRestApiUrl()}/userSettings`;
    // A refusal is the answer here, and must not have the user sign in again.
    const { data } = await handler.doFetch(url, 'GET', undefined, headers, false);
    if (!isUserSettings(data)) return undefined;
    const owner = this.getLocalUserSettings();
    return !owner || identityOf(data.UserName) === identityOf(owner.UserName);
  }

  /** What the device has of the user who signs in now, and of nobody else. */
  getOwnUserSettings(): UserSettings | undefined {
    const knownFor = this.#store.get(Constants.USER_SETTINGS_LOGIN_KEY);
    const login = currentLogin();
    return login && knownFor && login !== knownFor ? undefined : this.getLocalUserSettings();
  }

  /** Whether the device knows without the server that what it has is the signed-in user's. */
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

  /** Calling the result brings back what the device knows now, should somebody else come in vain. */
  remember(): () => void {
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

  /** Undefined also for an option that nobody has set, which servers send as the text "null". */
  async getProfileOption(name: string): Promise<string | undefined> {
    const options = (await this.get('ProfileOptions'))?.split(';') ?? [];
    const value = options.find((option) => option.startsWith(`${name}:`))?.slice(name.length + 1);
    return value === 'null' ? undefined : value;
  }

  get #store() {
    return WebStoreFactory.getLocalStore();
  }
}

/** The codes of a setting that holds several. Undefined while the user's settings are not known. */
export async function getUserCodes(name: 'UserRoles' | 'Territory'): Promise<readonly string[] | undefined> {
  const codes = await UserSettingsProvider.getInstance().get(name);
  return codes?.split(',').flatMap((code) => code.trim() || []);
}
