export type ScreenPrivacyAction =
  /** Prevents all apps from taking screenshots. */
  | 'block'
  | 'unblock'
  /** Hides the app's content where the phone shows the running apps. */
  | 'block_app_switcher'
  | 'unblock_app_switcher'
  /** iOS takes snapshots of apps that move to the background. From now on, the app is notified of them. */
  | 'initIosSnapShotListeners';

/** Settings from the company that manages the phone, and the screen privacy that it may require. */
export interface Management {
  /** Undefined if the company hasn't set a value. */
  configValue(key: string): Promise<string | undefined>;
  screenPrivacy(action: ScreenPrivacyAction): Promise<void>;
}
