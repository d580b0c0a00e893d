/*
 * Fetches, keeps and checks the privileges of the signed-in user. Storing them writes two copies,
 * one in this tab's memory and one in the local store. Reads prefer the tab's copy while its user
 * name matches the current settings, and otherwise use the store. The user's settings should
 * therefore be in place before the rights are stored.
 */
import { Constants } from '../../constants/index.ts';
import { isObject } from '../../runtime/isObject.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { getLoadedDefinition } from '../loadedDefinition.ts';
import { getRealTypeOfResource } from '../resourceNames.ts';
import { askServer } from '../serverAnswers.ts';
import type { UserAccess } from './userDocuments.ts';
import { UserSettingsProvider } from './userSettingsProvider.ts';

function isUserAccess(value: unknown): value is UserAccess {
  return isObject(value) && Array.isArray(value.privileges);
}

/** The rights of this tab's user. Browser tabs share the local store, and another user may sign in in another tab. */
class AccessOfTab {
  userName: string | undefined;
  current: UserAccess | undefined;
}

const getUserName = () => UserSettingsProvider.getInstance().getLocalUserSettings()?.UserName;

/** The rights of the signed-in user. */
export class AccessControlProvider {
  static getInstance(): AccessControlProvider {
    return Runtime.current.get(AccessControlProvider);
  }

  /**
   * An answer without a list of privileges changes nothing, so the rights stored earlier remain in
   * use. Errors of the request reach the caller.
   */
  async fetchUserAccess(): Promise<UserAccess | undefined> {
    const access = await askServer((handler) =>
      handler.post(`${handler.getMobileRestApiUrl()}/userAccess`, handler.getAccessControlPayload()),
    );
    if (!isUserAccess(access)) return undefined;
    this.setUserAccess(access);
    return access;
  }

  getLocalUserAccess(): UserAccess | undefined {
    const { userName, current } = Runtime.current.getOfUser(AccessOfTab);
    if (current && userName === getUserName()) return current;
    const access = WebStoreFactory.getLocalStore().get(Constants.USER_ACCESS_KEY);
    return isUserAccess(access) ? access : undefined;
  }

  async getUserAccessAsync(): Promise<UserAccess | undefined> {
    return this.getLocalUserAccess();
  }

  setUserAccess({ privileges }: UserAccess): void {
    // The user name is read at this moment. If it changes later, `getLocalUserAccess` passes over
    // this copy.
    Object.assign(Runtime.current.getOfUser(AccessOfTab), { userName: getUserName(), current: { privileges } });
    WebStoreFactory.getLocalStore().set(Constants.USER_ACCESS_KEY, { privileges });
  }

  /**
   * `operation` is "get", "create", "update" or "delete", in upper or lower case. An alias has the rights of its real
   * type.
   */
  hasAccess(objectType: string, operation: string): boolean {
    const knownPrivileges = getLoadedDefinition()?.connections?.privileges ?? [];
    // The name as given comes before its real type. If "calls" is an alias of "deals" and the
    // definition lists both "calls.update" and "deals.update", the first one decides.
    const right = [objectType, getRealTypeOfResource(objectType)]
      .map((type) => `${type}.${operation.toLowerCase()}`)
      .find((name) => knownPrivileges.includes(name));
    // Operations that the definition doesn't list are unrestricted. A listed one is refused while
    // the user's rights are unknown.
    return right === undefined || (this.getLocalUserAccess()?.privileges.includes(right) ?? false);
  }
}
