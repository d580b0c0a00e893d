import { type Observable, observable } from 'kxs/kxobservable';
import { ApplicationCacheService } from '../shell/applicationCacheService.ts';

const cacheKey = 'navTracker';

/** Creates the observable for the selected menu entry. It's empty on screens that aren't in the menu. */
export function createNavigationTracker(): Observable<string> {
  const tracker = observable('');
  ApplicationCacheService.getInstance().set(cacheKey, tracker);
  return tracker;
}

/** Throws if the page hasn't created the tracker yet. */
export function getNavigationTracker(): Observable<string> {
  const tracker = ApplicationCacheService.getInstance().get<Observable<string>>(cacheKey);
  if (!tracker) throw new Error('The navigation tracker has not been created yet');
  return tracker;
}
