import type { Observable } from 'kxs/kxobservable';
import type { PageModule } from './pageModule.ts';

/** Events that concern the whole app. */
export const EVENTS = {
  LOGIN_COMPLETE: 'loginComplete',
  LOGOUT_COMPLETE: 'logoutComplete',
  APPLICATION_START: 'appStart',
  /** Fired by the window itself. */
  APPLICATION_STOP: 'unload',
  /** The user has selected an item in the menu. */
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
    /** A back button on the page was pressed. */
    readonly backButtonClick: Event;
  }
}

type DetailOf<Name extends keyof LifeCycleEvents> = LifeCycleEvents[Name]['detail'] extends undefined
  ? []
  : [detail: LifeCycleEvents[Name]['detail']];

/** Dispatches an event to the life-cycle manager and all other listeners on the page. */
export function triggerEvent<Name extends keyof LifeCycleEvents>(name: Name, ...[detail]: DetailOf<Name>): void {
  document.getElementById('globalBody')?.dispatchEvent(new CustomEvent(name, { detail, bubbles: true }));
}
