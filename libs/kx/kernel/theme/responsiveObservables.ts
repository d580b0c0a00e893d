/*
 * Turns media queries into observables and derives the current screen range from the theme's
 * queries. Each query has one matcher and one observable in a shared map, so repeated calls for a
 * query return the same object. The theme is read once per call of `createScreenRangeObservable`;
 * after that, only the matchers' change events update the range.
 */
import { computed, observable, type ReadonlyObservable } from '../../observable/index.ts';
import { _registerLegacyNamespaceProp } from '../namespace.ts';
import { ResponsiveUtils, type ScreenRange } from './responsiveUtils.ts';

const { FRAMEWORK_QUERY_KEY, SCREEN_RANGE, getFrameworkQuery } = ResponsiveUtils;

/**
 * The order matters: a wide window matches several of these queries at once, and the first match
 * wins.
 */
const rangesFromLargest = [
  [SCREEN_RANGE.XXL, FRAMEWORK_QUERY_KEY.XXL_UP],
  [SCREEN_RANGE.XL, FRAMEWORK_QUERY_KEY.XL_UP],
  [SCREEN_RANGE.LG, FRAMEWORK_QUERY_KEY.LG_UP],
  [SCREEN_RANGE.MD, FRAMEWORK_QUERY_KEY.MD_UP],
  [SCREEN_RANGE.SM, FRAMEWORK_QUERY_KEY.SM_UP],
] as const;

const forcedChangeClass = 'kx-media-query-nudge';

/** Observables by media query. Their listeners are never removed. */
const observed = new Map<string, ReadonlyObservable<boolean>>();

/** Changes the document, because some versions of Safari only then evaluate media queries again. */
function forceMediaQueryUpdate(): void {
  let element = document.querySelector(`.${forcedChangeClass}`);
  // Created once, then found again by its class on later calls.
  if (!element) {
    element = document.createElement('div');
    element.className = `kx-helper-hidden-accessible ${forcedChangeClass}`;
    element.ariaHidden = 'true';
    document.body.append(element);
  }
  // The time differs between calls, so the text really changes.
  element.textContent = String(Date.now());
}

function isSafari(): boolean {
  // Chrome's user agent also contains “WebKit”, so it has to be ruled out.
  return navigator.userAgent.includes('WebKit') && !navigator.userAgent.includes('Chrome');
}

/** Returns an observable that tells whether a media query matches. */
function createMediaQueryObservable(query: string | null | undefined): ReadonlyObservable<boolean> {
  // An empty query throws too, not only null.
  if (!query) throw new Error('createMediaQueryObservable: aborting, queryString is null');
  const known = observed.get(query);
  if (known) return known;
  // The map is still empty only for the first query, which keeps the listener from being added
  // again for later ones.
  if (isSafari() && observed.size === 0) window.addEventListener('resize', forceMediaQueryUpdate);
  const matcher = matchMedia(query);
  const matches = observable(matcher.matches);
  matcher.addEventListener('change', () => {
    matches.value = matcher.matches;
  });
  observed.set(query, matches);
  return matches;
}

/** Returns an observable with the screen range that the window's width belongs to. */
function createScreenRangeObservable(): ReadonlyObservable<ScreenRange> {
  // Ranges for which the theme has no query are left out and can't become the result.
  const steps = rangesFromLargest.flatMap(([range, key]) => {
    const query = getFrameworkQuery(key);
    return query ? [{ range, matches: createMediaQueryObservable(query) }] : [];
  });
  return computed(() => {
    const step = steps.find(({ matches }) => matches.value);
    // Also reached when the theme has no queries at all, because `steps` is empty then.
    if (!step) throw new Error(' NO MATCH in createScreenRangeObservable');
    return step.range;
  });
}

export const ResponsiveObservableUtils = { createMediaQueryObservable, createScreenRangeObservable } as const;

_registerLegacyNamespaceProp('ResponsiveObservableUtils', ResponsiveObservableUtils);
