import { ModuleAnimations } from 'kxs/kxmodule';
import { computed, observable, watch } from 'kxs/kxobservable';
import { PageMessages, type ShownMessage } from '../dialogs/pageMessages.ts';
import { createNavigationTracker } from '../navigation/navigationTracker.ts';
import { createAccessibilityMessage } from '../shell/accessibility.ts';
import { EVENTS, triggerEvent } from '../shell/lifeCycleEvents.ts';
import type { PageModule } from '../shell/pageModule.ts';
import { VkRouter } from '../shell/router.ts';

/** What the start page is bound to. */
export class AppController {
  readonly moduleConfig = observable<PageModule>({ view: [] });
  readonly animation = ModuleAnimations.fade;
  readonly accessibilityMessage = createAccessibilityMessage();
  readonly hasBanner = computed(() => this.#isAnotherViewThan('login'));
  /** Those that lead to a record wait until somebody has signed in. */
  readonly messages = computed(() => {
    const shown = PageMessages.getInstance().shown.value;
    return this.hasBanner.value ? shown : shown.filter(({ callback }) => !callback);
  });
  readonly hasDrawer = computed(() => this.#isAnotherViewThan('login', 'devAuthenticator'));

  constructor() {
    createNavigationTracker();
    watch(() => document.documentElement.classList.toggle('vkm-has-messages', this.messages.value.length > 0));
  }

  readonly closeMessageHandler = (_event: Event, { data }: { readonly data: ShownMessage }): void =>
    PageMessages.getInstance().remove((message) => message === data);

  /** The page is scrolled as the screen before left it. Screens that remember a place go there when they are filled. */
  readonly startAtTop = (): void => scrollTo(0, 0);

  readonly releaseDroppedStates = (): void => VkRouter.getInstance().releaseDroppedStates();

  /** Once the page is bound to this. */
  start(): void {
    triggerEvent(EVENTS.APPLICATION_START, { moduleCongfigObs: this.moduleConfig });
  }

  #isAnotherViewThan(...names: readonly string[]): boolean {
    const { currentViewName } = this.moduleConfig.value;
    return currentViewName !== undefined && !names.includes(currentViewName);
  }
}
