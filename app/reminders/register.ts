import type { Runtime } from 'vkcore';
import { EVENTS } from '../shell/lifeCycleEvents.ts';

const load = () => import('./appointmentNotificationUtils.ts');

/** From now on the phone reminds who is signed in of his appointments, and a tap on a reminder opens one. */
export function keepReminders({ platform, ended }: Runtime): void {
  const end = platform.localNotifications?.onTap(async (reminder) => (await load()).openReminder(reminder));
  if (!end) return;
  ended.addEventListener('abort', end);
  const refresh = async () => (await load()).refreshAppointmentLocalNotifications();
  // The first does not bubble.
  for (const name of ['bootstrapComplete', EVENTS.LOGOUT_COMPLETE]) {
    document.addEventListener(name, refresh, { capture: true, signal: ended });
  }
}
