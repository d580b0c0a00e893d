export interface LocalNotification {
  /** A whole number of 31 bits. A notification takes the place of a scheduled one with the same id. */
  readonly id: number;
  readonly title: string;
  readonly body: string;
  readonly at: Date;
  /** Comes back with a tap. */
  readonly extra?: Readonly<Record<string, unknown>>;
}

/** What the phone shows at a set time, also while the app does not run. */
export interface LocalNotifications {
  schedule(notifications: readonly LocalNotification[]): Promise<void>;
  cancel(ids: readonly number[]): Promise<void>;
  /** Those that were not shown yet. */
  pending(): Promise<readonly LocalNotification[]>;
  /** Returns the function that ends the subscription. */
  onTap(listener: (notification: LocalNotification) => void): () => void;
}
