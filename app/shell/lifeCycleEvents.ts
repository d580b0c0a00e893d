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

interface LifeCycleEvents {
  readonly loginComplete: CustomEvent<undefined>;
  readonly logoutComplete: CustomEvent<undefined>;
  readonly appStart: CustomEvent<{ readonly moduleCongfigObs: Observable<PageModule> }>;
  readonly navigationSelect: CustomEvent<{ readonly name: string }>;
  readonly showPendingSync: CustomEvent<undefined>;
}

declare global {
  interface DocumentEventMap extends LifeCycleEvents {
    /** A back button on the page. */
    readonly backButtonClick: Event;
  }
}

type DetailOf<Name extends keyof LifeCycleEvents> = LifeCycleEvents[Name]['detail'] extends undefined
  ? []
  : [detail: LifeCycleEvents[Name]['detail']];

/** Heard by the life-cycle manager, and by anything else that listens on the page. */
export function triggerEvent<Name extends keyof LifeCycleEvents>(name: Name, ...[detail]: DetailOf<Name>): void {
  document.getElementById('globalBody')?.dispatchEvent(new CustomEvent(name, { detail, bubbles: true }));
}
