/*
 * Keeps the app's scheduled notifications in a map by ID, and lets the test tap them. No clock is
 * involved: a notification stays pending until it is tapped, cancelled or replaced.
 */
import type { LocalNotification, LocalNotifications } from '../localNotifications.ts';
import { Listeners } from './listeners.ts';
import { perform } from './perform.ts';
import type { Run } from './run.ts';

/** Scheduled notifications, and the user's taps on them. */
export class LocalNotificationsControl {
  readonly taps = new Listeners<LocalNotification>();
  readonly scheduled = new Map<number, LocalNotification>();

  tap(notification: LocalNotification): void {
    // Removed before the listeners run, so that a listener can schedule the same ID again without
    // losing it. The tapped notification needn't have been scheduled.
    this.scheduled.delete(notification.id);
    this.taps.emit(notification);
  }
}

export class SimulatedLocalNotifications implements LocalNotifications {
  constructor(
    private readonly control: LocalNotificationsControl,
    private readonly run: Run,
  ) {}

  schedule(notifications: readonly LocalNotification[]): Promise<void> {
    return perform(this.run, () => {
      // An ID that is already scheduled is replaced, in its old place: after 1, 2 and a new 1, two
      // notifications are pending.
      for (const notification of notifications) this.control.scheduled.set(notification.id, notification);
    });
  }

  cancel(ids: readonly number[]): Promise<void> {
    return perform(this.run, () => {
      for (const id of ids) this.control.scheduled.delete(id);
    });
  }

  pending(): Promise<readonly LocalNotification[]> {
    return perform(this.run, () => [...this.control.scheduled.values()]);
  }

  onTap(listener: (notification: LocalNotification) => void): () => void {
    return this.control.taps.add(this.run.listener(listener));
  }
}
