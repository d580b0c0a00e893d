/*
 * Fetches the user's permissions, keeps them in the local store and answers permission checks from
 * there. A check never asks the server, so it can succeed only after permissions have been stored.
 */
import { Constants } from '../../constants/index.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { MetricsLogger } from '../../log/metricsLogger.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { isObject } from '../../runtime/isObject.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { toJson } from '../jsonDocuments.ts';
import { getRequestHandler } from '../serverAnswers.ts';
import type { UserInfo } from './userDocuments.ts';

/**
 * Requires the list although the type declares it as optional. Without it, a fetched answer isn't
 * stored.
 */
function isUserInfo(value: unknown): value is UserInfo {
  return isObject(value) && Array.isArray(value.permissions);
}

/** The permissions that the server grants to the signed-in user. */
export class UserInfoProvider {
  static getInstance(): UserInfoProvider {
    return Runtime.current.get(UserInfoProvider);
  }

  @MetricsLogger()
  async fetchUserInfo(): Promise<UserInfo | undefined> {
    // There are two kinds of failure. A response that isn't ok or has no permissions gives
    // undefined and leaves the stored info as it is, whereas an exception, even one from storing,
    // is logged and passed on as a `VKCoreError` with its cause.
    try {
      const answer = await (await getRequestHandler()).getUserInfoControl();
      if (!answer.ok || !isUserInfo(answer.data)) return undefined;
      this.storeUserInfo(answer.data);
      return answer.data;
    } catch (error) {
      VKCoreLogger.getLogger().error('Failed to fetch the user info: ', error);
      const code = VKCoreErrorCode.UNABLE_TO_GET_USER_INFO_CONTROL;
      throw new VKCoreError(code, 'Error while fetching info control from server.', error);
    }
  }

  @MetricsLogger()
  storeUserInfo(info: UserInfo): void {
    WebStoreFactory.getLocalStore().set(Constants.USER_INFO_KEY, toJson(info));
  }

  getLocalUserInfo(): UserInfo | undefined {
    const info = WebStoreFactory.getLocalStore().get(Constants.USER_INFO_KEY);
    return isUserInfo(info) ? info : undefined;
  }

  @MetricsLogger()
  hasPermission(name: string): boolean {
    const permissions = this.getLocalUserInfo()?.permissions;
    // Unknown permissions count as not granted. An empty list also gives false, but without this
    // message.
    if (!permissions) {
      VKCoreLogger.getLogger().info('The permissions of the user are unknown');
      return false;
    }
    const isPermitted = permissions.includes(name);
    VKCoreLogger.getLogger().trace(`Permission ${name}: ${isPermitted}`);
    return isPermitted;
  }
}
