import type { Observable } from 'kxs/kxobservable';
import type { PageModule } from './pageModule.ts';

/** What happens to the app as a whole. */
export const EVENTS = {
  LOGIN_COMPLETE: 'loginComplete',
  LOGOUT_COMPLETE: 'logoutComplete',
  APPLICATION_START: 'appStart',
  /** Raised by the window itself. */
  APPLICATION_STOP: 'unload',
  /** The user chose something in the menu. */
  NAVIGATION_SELECT: 'navigationSelect',
  APPLICATION_RESUME: 'appResume',
  DEEPLINK_APP_LAUNCHED: 'deepLinkAppLaunched',
  SHOW_PENDING_SYNC: 'showPendingSync',
} as const;

interface Details {
  readonly appStart: { readonly moduleCongfigObs: Observable<PageModule> };
  readonly navigationSelect: { readonly name: string };
}

type EventName = (typeof EVENTS)[keyof typeof EVENTS];
type DetailOf<Name extends EventName> = Name extends keyof Details ? [detail: Details[Name]] : [];

/** The life-cycle manager hears it, and whoever else listens on the page. */
export function triggerEvent<Name extends EventName>(name: Name, ...[detail]: DetailOf<Name>): void {
  document.getElementById('globalBody')?.dispatchEvent(new CustomEvent(name, { detail, bubbles: true }));
}
