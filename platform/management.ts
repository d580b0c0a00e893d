export type ScreenPrivacyAction =
  /** No pictures of the screen, by whatever app. */
  | 'block'
  | 'unblock'
  /** Nothing to see where the phone shows the apps that run. */
  | 'block_app_switcher'
  | 'unblock_app_switcher'
  /** iOS takes pictures of apps that leave the front. From now on the app is told of it. */
  | 'initIosSnapShotListeners';

/** What the company that manages the phone tells the app, and may want of it. */
export interface Management {
  /** Undefined where the company says nothing. */
  configValue(key: string): Promise<string | undefined>;
  screenPrivacy(action: ScreenPrivacyAction): Promise<void>;
}
