import { type Observable, observable } from 'kxs/kxobservable';
import { ApplicationCacheService } from '../shell/applicationCacheService.ts';

const cacheKey = 'navTracker';

/** The entry of the menu that the user is at. Screens deeper inside leave it empty. */
export function createNavigationTracker(): Observable<string> {
  const tracker = observable('');
  ApplicationCacheService.getInstance().set(cacheKey, tracker);
  return tracker;
}

/** Fails before the page is there. */
export function getNavigationTracker(): Observable<string> {
  const tracker = ApplicationCacheService.getInstance().get<Observable<string>>(cacheKey);
  if (!tracker) throw new Error('Nobody keeps track of the menu yet');
  return tracker;
}
