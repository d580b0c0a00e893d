export type PermissionName = 'camera' | 'photos' | 'microphone' | 'location' | 'notifications' | 'publicStorage';

/** "limited": the user allowed only a part, such as some photos. "prompt": the user hasn't been asked yet. */
export type PermissionState = 'granted' | 'limited' | 'denied' | 'prompt';

export interface Permissions {
  check(name: PermissionName): Promise<PermissionState>;
  /** Asks the user unless they have already decided. */
  request(name: PermissionName): Promise<PermissionState>;
}

async function askForMedia(constraints: MediaStreamConstraints): Promise<void> {
  const stream = await navigator.mediaDevices.getUserMedia(constraints);
  for (const track of stream.getTracks()) track.stop();
}

function askForLocation(): Promise<unknown> {
  // The timeout starts when the user has answered. Only the answer matters here, not the position.
  const options = { maximumAge: Number.POSITIVE_INFINITY, timeout: 0 };
  return new Promise((resolve, reject) => navigator.geolocation.getCurrentPosition(resolve, reject, options));
}

async function askForNotifications(): Promise<void> {
  if ((await Notification.requestPermission()) !== 'granted') throw new Error('Not granted');
}

/** Permissions that browsers control. Pages can pick photos and save files without one. */
const browserPermissions = {
  camera: { name: 'camera', ask: () => askForMedia({ video: true }) },
  microphone: { name: 'microphone', ask: () => askForMedia({ audio: true }) },
  location: { name: 'geolocation', ask: askForLocation },
  notifications: { name: 'notifications', ask: askForNotifications },
} as const;

export class BrowserPermissions implements Permissions {
  async check(name: PermissionName): Promise<PermissionState> {
    if (name === 'photos' || name === 'publicStorage') return 'granted';
    try {
      return (await navigator.permissions.query({ name: browserPermissions[name].name })).state;
    } catch {
      // This browser can't tell before the user is asked.
      return 'prompt';
    }
  }

  async request(name: PermissionName): Promise<PermissionState> {
    const before = await this.check(name);
    if (before !== 'prompt' || name === 'photos' || name === 'publicStorage') return before;
    try {
      await browserPermissions[name].ask();
      return 'granted';
    } catch {
      // The user refused, or the device has no camera or position. The browser knows which.
      const after = await this.check(name);
      return after === 'prompt' ? 'denied' : after;
    }
  }
}
