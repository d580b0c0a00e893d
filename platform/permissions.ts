export type PermissionName = 'camera' | 'photos' | 'microphone' | 'location' | 'notifications' | 'publicStorage';

/** "limited": the user opened a part only, such as some photos. "prompt": not asked so far. */
export type PermissionState = 'granted' | 'limited' | 'denied' | 'prompt';

export interface Permissions {
  check(name: PermissionName): Promise<PermissionState>;
  /** Asks the user where that is still open. */
  request(name: PermissionName): Promise<PermissionState>;
}
