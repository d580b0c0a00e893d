import type { LocalNotification } from 'platform';
import { Runtime } from 'vkcore';

// A browser has no local notifications: there, none of these does anything.

/** Schedules nothing without the user's permission. */
export async function scheduleNotifications(notifications: readonly LocalNotification[]): Promise<void> {
  const { localNotifications, permissions } = Runtime.current.platform;
  if (!localNotifications || notifications.length === 0) return;
  // They are asked when there first is something to remind them of.
  if ((await permissions.request('notifications')) === 'granted') await localNotifications.schedule(notifications);
}

export async function cancelNotifications(notifications: readonly LocalNotification[]): Promise<void> {
  if (notifications.length === 0) return;
  await Runtime.current.platform.localNotifications?.cancel(notifications.map(({ id }) => id));
}

export async function getPendingNotifications(): Promise<readonly LocalNotification[]> {
  return (await Runtime.current.platform.localNotifications?.pending()) ?? [];
}
