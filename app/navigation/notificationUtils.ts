import type { PushMessage } from 'platform';
import { actions, log, model, type Runtime, services, state, util } from 'vkcore';
import { logGesture } from '../shell/userActionLog.ts';
import { NAVIGATION_ACTION_PRIMARY_KEY_SUMMARY } from '../vocabulary/constants.ts';
import { Constants } from '../vocabulary/index.ts';
import { handleNavigation } from './actionHandler.ts';
import { isAppReady, runAfterStartDelay } from './arrival.ts';
import { HandOver } from './handOver.ts';

/** Record that a notification is about. */
export type NotifiedRecord = ReturnType<services.PushNotificationProvider['getObjectInfoFromPayload']>;

/** Record of a notification that the user has tapped, stored until the home screen opens it. */
export const tappedNotification = new HandOver<NotifiedRecord>(Constants.NOTIFICATION_KEY);

/** Starts to handle the notifications that the server sends to the phone. */
export function setNotificationHandlers(runtime: Runtime): void {
  const push = services.PushNotificationProvider.getInstance().getPushHandler();
  if (!push) return;
  const { dispatch } = state.store;
  const unsubscribers = [
    push.on('received', (message) => dispatch(actions.receivedNotification(findRecord(message) ?? message, true))),
    push.on('tapped', ({ notification }) => {
      const record = findRecord(notification);
      dispatch(actions.receivedNotification(record ?? notification, false));
      logGesture(model.UserActionType.CLICK_NOTIFICATION, record?.resource, { entity: record?.entityId });
      if (record) runAfterStartDelay(runtime, () => takeRecord(record));
    }),
  ];
  runtime.ended.addEventListener('abort', () => {
    for (const end of unsubscribers) end();
  });
}

/** Returns the record that a notification is about. Undefined if there is none. */
function findRecord(message: PushMessage): NotifiedRecord | undefined {
  try {
    return services.PushNotificationProvider.getInstance().getObjectInfoFromPayload(message);
  } catch {
    return undefined;
  }
}

function takeRecord(record: NotifiedRecord): void {
  if (isAppReady()) void handleNotificationNavigation(record);
  else tappedNotification.put(record);
}

/** Opens the record that a notification is about. Returns false if there is none, or if opening it failed. */
export async function handleNotificationNavigation(record: Partial<NotifiedRecord>): Promise<boolean> {
  const { resource, primaryKey, usesObjectKey } = record;
  if (!primaryKey || !resource) return false;
  try {
    const serverKey = util.Utility.getPrimaryKeyFromLocalPrimaryKey(String(primaryKey));
    // The login also loads this module, but doesn't need the database.
    const key = usesObjectKey ? await (await import('./keyOfObject.ts')).findKeyOfObject(serverKey) : serverKey;
    if (!key) return false;
    handleNavigation(NAVIGATION_ACTION_PRIMARY_KEY_SUMMARY, resource, undefined, undefined, { key });
    return true;
  } catch (error) {
    log.VKCoreLogger.getLogger().error('notificationUtils: handleNotificationNavigation', error);
    return false;
  }
}
