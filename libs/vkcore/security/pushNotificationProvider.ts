import type { Push, PushMessage } from 'platform';
import { askServer } from '../definition/serverAnswers.ts';
import { toError } from '../errors/toError.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { isObject } from '../runtime/isObject.ts';
import { Runtime } from '../runtime/runtime.ts';
import { ActionTypes } from '../state/actionTypes.ts';
import { store } from '../state/store.ts';

/** The record that a notification is about. */
export interface NotifiedRecord {
  readonly resource: string;
  /** The ID of the record, as sent by the server. */
  readonly entityId: string;
  readonly primaryKey: string;
  /** True when `primaryKey` is an object ID. The device then has to look up the real key. */
  readonly usesObjectKey: boolean;
}

/** Push notifications from the server to this installation. */
export class PushNotificationProvider {
  readonly #push: Push | undefined;

  constructor({ platform }: Runtime) {
    this.#push = platform.push;
  }

  static getInstance(): PushNotificationProvider {
    return Runtime.current.get(PushNotificationProvider);
  }

  /** Undefined in browsers. */
  getPushHandler(): Push | undefined {
    return this.#push;
  }

  /** Registers this installation with the server, and dispatches the result to the store. */
  async register(): Promise<void> {
    if (!this.#push) return;
    try {
      const deviceToken = await this.#push.register();
      const { platform } = Runtime.current.platform.device;
      const answer = await askServer((handler) =>
        handler.post(`${handler.getMobileRestApiUrl()}/deviceTokens`, { deviceToken, platform }),
      );
      const deviceTokenId = isObject(answer) && answer.id ? String(answer.id) : undefined;
      store.dispatch({ type: ActionTypes.REGISTER_DEVICE_TOKEN_SUCCESS, deviceToken, deviceTokenId });
    } catch (error) {
      VKCoreLogger.getLogger().error('Failed to register the device for push notifications: ', error);
      store.dispatch({ type: ActionTypes.REGISTER_DEVICE_TOKEN_ERROR, error: toError(error).message });
    }
  }

  /**
   * Throws if the notification isn't about a record. Servers refer to a record by its key, or by the ID that the device
   * gave it.
   */
  getObjectInfoFromPayload({ data }: PushMessage): NotifiedRecord {
    const { resource, primaryKey, objectId } = isObject(data) ? data : {};
    const key = primaryKey ?? objectId;
    if (typeof resource !== 'string' || (typeof key !== 'string' && typeof key !== 'number')) {
      throw new Error('The push notification refers to no record');
    }
    return { resource, entityId: String(key), primaryKey: String(key), usesObjectKey: primaryKey === undefined };
  }
}
