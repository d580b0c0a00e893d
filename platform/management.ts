export type ScreenPrivacyAction =
  /** Prevents all apps from taking screenshots. */
  | 'block'
  | 'unblock'
  /** Hides the app's content where the phone shows the running apps. */
  | 'block_app_switcher'
  | 'unblock_app_switcher'
  /** Notifies the app from now on when iOS takes a snapshot of it, as it does when an app moves to the background. */
  | 'initIosSnapShotListeners';

/** Settings from the company that manages the phone, and the screen privacy that it may require. */
export interface Management {
  /** Undefined if the company hasn't set a value. */
  configValue(key: string): Promise<string | undefined>;
  screenPrivacy(action: ScreenPrivacyAction): Promise<void>;
}
