/*
 * Loads the reminder code on demand and runs it on life cycle events, appointment changes and taps
 * on reminders, as long as the platform has local notifications. The runtime's `ended` signal
 * stops all of this.
 */
import { log, type Runtime } from 'vkcore';
import { EVENTS } from '../shell/lifeCycleEvents.ts';
import { followAppointments } from './followAppointments.ts';
import { registerNotificationCallbcak } from './localNotificationUtils.ts';

type Reminders = typeof import('./appointmentNotificationUtils.ts');

/**
 * Starts to remind the signed-in user of their appointments, and to open an appointment when its reminder is tapped.
 */
export function manageReminders({ platform, ended }: Runtime): void {
  const withReminders = async (work: (reminders: Reminders) => unknown): Promise<void> => {
    try {
      const reminders = await import('./appointmentNotificationUtils.ts');
      // The app may have ended while the module was loading.
      if (!ended.aborted) await work(reminders);
    } catch (error) {
      if (!ended.aborted) log.VKCoreLogger.getLogger().error('Failed to update or open reminders: ', error);
    }
  };
  if (!platform.localNotifications) return;
  registerNotificationCallbcak((reminder) => void withReminders(({ openReminder }) => openReminder(reminder)));
  const refresh = () => withReminders((reminders) => reminders.refreshAppointmentLocalNotifications());
  // `bootstrapComplete` doesn't bubble.
  for (const name of ['bootstrapComplete', EVENTS.LOGOUT_COMPLETE]) {
    document.addEventListener(name, refresh, { capture: true, signal: ended });
  }
  // `followAppointments` starts listening right here. What it returns is the abort listener, which
  // also cancels a refresh that is still delayed.
  ended.addEventListener('abort', followAppointments(refresh));
}
