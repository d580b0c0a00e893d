export interface LocalNotification {
  /** A 31-bit integer. A notification replaces a scheduled one with the same ID. */
  readonly id: number;
  readonly title: string;
  readonly body: string;
  readonly at: Date;
  /** Passed to the listener when the user taps the notification. */
  readonly extra?: Readonly<Record<string, unknown>>;
}

/** Notifications that the phone shows at a set time, even if the app isn't running. */
export interface LocalNotifications {
  schedule(notifications: readonly LocalNotification[]): Promise<void>;
  cancel(ids: readonly number[]): Promise<void>;
  /** Returns the notifications that haven't been shown yet. */
  pending(): Promise<readonly LocalNotification[]>;
  /** Returns the function that ends the subscription. */
  onTap(listener: (notification: LocalNotification) => void): () => void;
}
