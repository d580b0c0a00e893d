import type { LocalNotification } from 'platform';
import { Runtime } from 'vkcore';

class Callbacks {
  #unsubscribers: readonly (() => void)[] = [];

  constructor({ ended }: Runtime) {
    ended.addEventListener('abort', () => this.removeAll());
  }

  add(unsubscribe: () => void): void {
    this.#unsubscribers = [...this.#unsubscribers, unsubscribe];
  }

  removeAll(): void {
    for (const end of this.#unsubscribers) end();
    this.#unsubscribers = [];
  }
}

// These functions do nothing in browsers, which have no local notifications.

/** Schedules nothing without the user's permission. */
export async function scheduleNotifications(notifications: readonly LocalNotification[]): Promise<void> {
  const { localNotifications, permissions } = Runtime.current.platform;
  if (!localNotifications || notifications.length === 0) return;
  // The user is only asked when there is something to remind them of.
  if ((await permissions.request('notifications')) === 'granted') await localNotifications.schedule(notifications);
}

export async function cancelNotifications(notifications: readonly LocalNotification[]): Promise<void> {
  if (notifications.length === 0) return;
  await Runtime.current.platform.localNotifications?.cancel(notifications.map(({ id }) => id));
}

export async function getPendingNotifications(): Promise<readonly LocalNotification[]> {
  return (await Runtime.current.platform.localNotifications?.pending()) ?? [];
}

/** Calls the callback for each reminder that the user taps, until the app ends or all callbacks are removed. */
export function registerNotificationCallbcak(callback: (notification: LocalNotification) => void): void {
  const unsubscribe = Runtime.current.platform.localNotifications?.onTap(callback);
  if (unsubscribe) Runtime.current.get(Callbacks).add(unsubscribe);
}

export const removeAllCallbacks = (): void => Runtime.current.get(Callbacks).removeAll();
