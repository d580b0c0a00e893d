import { ModuleAnimations } from 'kxs/kxmodule';
import { computed, observable, watch } from 'kxs/kxobservable';
import { PageMessages, type ShownMessage } from '../dialogs/pageMessages.ts';
import { createNavigationTracker } from '../navigation/navigationTracker.ts';
import { createAccessibilityMessage } from '../shell/accessibility.ts';
import { EVENTS, triggerEvent } from '../shell/lifeCycleEvents.ts';
import type { PageModule } from '../shell/pageModule.ts';
import { VkRouter } from '../shell/router.ts';

/** View model of the start page. */
export class AppController {
  readonly moduleConfig = observable<PageModule>({ view: [] });
  readonly animation = ModuleAnimations.fade;
  readonly accessibilityMessage = createAccessibilityMessage();
  readonly hasBanner = computed(() => this.#isAnotherViewThan('login'));
  /** Messages with a button open a record, so they are hidden until the user has signed in. */
  readonly messages = computed(() => {
    const messages = PageMessages.getInstance().shown.value;
    return this.hasBanner.value ? messages : messages.filter(({ callback }) => !callback);
  });
  readonly hasDrawer = computed(() => this.#isAnotherViewThan('login', 'devAuthenticator'));

  constructor() {
    createNavigationTracker();
    watch(() => document.documentElement.classList.toggle('vkm-has-messages', this.messages.value.length > 0));
  }

  readonly closeMessageHandler = (_event: Event, { data }: { readonly data: ShownMessage }): void => {
    data.onClose?.();
    PageMessages.getInstance().remove((message) => message === data);
  };

  /**
   * Scrolls to the top, because the page keeps the scroll position of the previous screen. Screens that remember their
   * own position restore it when they are filled.
   */
  readonly startAtTop = (): void => scrollTo(0, 0);

  readonly releaseDroppedStates = (): void => VkRouter.getInstance().releaseDroppedStates();

  /** Call this after binding the page to this object. */
  start(): void {
    triggerEvent(EVENTS.APPLICATION_START, { moduleCongfigObs: this.moduleConfig });
  }

  #isAnotherViewThan(...names: readonly string[]): boolean {
    const { currentViewName } = this.moduleConfig.value;
    return currentViewName !== undefined && !names.includes(currentViewName);
  }
}
