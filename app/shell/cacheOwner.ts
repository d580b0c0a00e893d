import { Runtime } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';
import { ApplicationCacheService } from './applicationCacheService.ts';

/** What belongs to the page, and what waits for whoever signs in. */
const keysOfNobody = [
  'accessibilityMessage',
  'navTracker',
  Constants.DEEPLINK_KEY,
  Constants.NOTIFICATION_KEY,
  Constants.LOCAL_NOTIFICATION_KEY,
  Constants.SHARELIST_FILES,
];

class CacheOwner {
  user: string | undefined;
}

/** What a user left in the application cache outlives his logout, but nobody else finds it. */
export function handCacheTo(user: string): void {
  const owner = Runtime.current.get(CacheOwner);
  if (owner.user !== undefined && owner.user !== user) ApplicationCacheService.getInstance().retain(keysOfNobody);
  owner.user = user;
}
