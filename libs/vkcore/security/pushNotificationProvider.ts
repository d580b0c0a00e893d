import type { Push, PushMessage } from 'platform';
import { askServer } from '../definition/serverAnswers.ts';
import { toError } from '../errors/toError.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { isObject } from '../runtime/isObject.ts';
import { Runtime } from '../runtime/runtime.ts';
import { ActionTypes } from '../state/actionTypes.ts';
import { store } from '../state/store.ts';

/** The record that a message is about. */
export interface NotifiedRecord {
  readonly resource: string;
  /** The record's id as the server sent it. */
  readonly entityId: string;
  readonly primaryKey: string;
  /** `primaryKey` is an object id, by which the device finds the key. */
  readonly usesObjectKey: boolean;
}

/** Messages that the server sends to this installation. */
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

  /** Tells the server how it reaches this installation. The store is told how that went. */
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
      VKCoreLogger.getLogger().error('The device could not be registered for messages: ', error);
      store.dispatch({ type: ActionTypes.REGISTER_DEVICE_TOKEN_ERROR, error: toError(error).message });
    }
  }

  /** Throws when the message is about no record. Servers name one by its key, or by the id that the device gave it. */
  getObjectInfoFromPayload({ data }: PushMessage): NotifiedRecord {
    const { resource, primaryKey, objectId } = isObject(data) ? data : {};
    const key = primaryKey ?? objectId;
    if (typeof resource !== 'string' || (typeof key !== 'string' && typeof key !== 'number')) {
      throw new Error('The message names no record');
    }
    return { resource, entityId: String(key), primaryKey: String(key), usesObjectKey: primaryKey === undefined };
  }
}
