import { type Observable, watch } from 'kxs/kxobservable';
import { actions, log, Runtime, state, util, webstore } from 'vkcore';
import { handleNavigation } from '../navigation/actionHandler.ts';
import { isAppReady } from '../navigation/arrival.ts';
import { outboundAction } from '../navigation/outboundAction.ts';
import { manageReminders } from '../reminders/register.ts';
import { FrontLayer } from '../shell/frontLayer.ts';
import { EVENTS } from '../shell/lifeCycleEvents.ts';
import { logUncaughtErrors } from '../shell/logger.ts';
import { hideOverlay } from '../shell/overlayDisplay.ts';
import { callPageElement } from '../shell/pageElements.ts';
import { PageHistory } from '../shell/pageHistory.ts';
import type { PageModule } from '../shell/pageModule.ts';
import { VkRouter } from '../shell/router.ts';
import { Constants } from '../vocabulary/index.ts';
import { initialize } from './coreConfig.ts';
import { showIconTooltips } from './iconTooltips.ts';
import { ignoreLateTaps } from './lateTaps.ts';
import { alertOnMissingFiles } from './missingFiles.ts';
import { reopenStaleScreen } from './staleScreen.ts';

/** Milliseconds between showing the first screen and loading the other parts of the page. */
const pagePartsDelay = 1000;

/** Starts navigating on events of the page and the phone. Must be called before the first event is triggered. */
export function manageLifeCycle(runtime: Runtime): void {
  // Browsers keep this flag when the page is reloaded. A link would then open a record before the login has asked for
  // the PIN.
  webstore.WebStoreFactory.getSessionStore().delete(Constants.BOOTSTRAP_COMPLETE_FLAG);
  const options = { signal: runtime.ended };
  document.addEventListener(EVENTS.APPLICATION_START, ({ detail }) => void start(detail.moduleCongfigObs), options);
  document.addEventListener(EVENTS.LOGIN_COMPLETE, beginSession, options);
  document.addEventListener(EVENTS.LOGOUT_COMPLETE, endSession, options);
  document.addEventListener(EVENTS.NAVIGATION_SELECT, ({ detail }) => openMenu(detail.name), options);
  document.addEventListener(EVENTS.SHOW_PENDING_SYNC, () => openMenu('pendingSync'), options);
  document.addEventListener('backButtonClick', leaveScreen, options);
  // This event doesn't bubble.
  document.addEventListener('bootstrapComplete', fillDrawer, { ...options, capture: true });
  logUncaughtErrors(runtime);
  followBackButton(runtime);
  ignoreLateTaps(runtime);
  showIconTooltips(runtime);
  const handler = () => import('./applicationHandler.ts');
  util.AppHandler.setOnResume(async () => (await handler()).resumeApplication());
  util.AppHandler.setOnPause(async () => (await handler()).pauseApplication());
  if (!util.Utility.isOnDevice()) offerContactOnReturn(runtime);
  manageReminders(runtime);
  alertOnMissingFiles(runtime);
  reopenStaleScreen(runtime);
}

/** Browsers also hide the page while the user calls or writes an email, but `AppHandler` doesn't follow them. */
function offerContactOnReturn({ platform, ended }: Runtime): void {
  const unsubscribe = platform.appLife.on('activeChange', async ({ active }) => {
    if (!active || !outboundAction.peek() || !isAppReady()) return;
    const { offerContact } = await import('../recordActions/interruptedContact.ts');
    offerContact();
  });
  ended.addEventListener('abort', unsubscribe);
}

const openMenu = (name: string) => handleNavigation(Constants.NAVIGATION_ACTION_MENU, name);

const fillDrawer = () => callPageElement('askCorvane', 'populateNavigationItems');

async function start(module: Observable<PageModule>): Promise<void> {
  const logger = log.VKCoreLogger.getLogger();
  logger.info('LifeCycleManager :: Application Starting');
  try {
    await initialize();
  } catch (error) {
    logger.error(error);
  }
  logger.info('LifeCycleManager :: Finished vkcore initialize');
  const router = VkRouter.getInstance();
  router.clearStates();
  const unsubscribe = module.subscribe(({ currentViewName }) => {
    if (currentViewName !== 'login') void loadSignedInParts();
  });
  Runtime.current.ended.addEventListener('abort', unsubscribe);
  const login = router.loadModule(module);
  router.toggleDrawer = () => callPageElement('askCorvane', 'toggleDrawer');
  logger.info('LifeCycleManager :: Finished appstart functions');
  await login;
  const timer = setTimeout(() => void loadPageParts(), pagePartsDelay);
  Runtime.current.ended.addEventListener('abort', () => clearTimeout(timer));
}

async function loadPageParts(): Promise<void> {
  try {
    const { placePageParts } = await import('./pageParts.ts');
    placePageParts();
  } catch (error) {
    log.VKCoreLogger.getLogger().error('Failed to load the dialogs: ', error);
  }
}

async function loadSignedInParts(): Promise<void> {
  const { ended } = Runtime.current;
  try {
    const [{ completeSignedInParts }, { reportOverruledChanges }] = await Promise.all([
      import('../kestrix-composites/signedInParts.ts'),
      import('./overruledChanges.ts'),
    ]);
    if (ended.aborted) return;
    completeSignedInParts();
    reportOverruledChanges(Runtime.current);
  } catch (error) {
    log.VKCoreLogger.getLogger().error('Failed to load the parts for signed-in users: ', error);
  }
}

/**
 * Removes the data of the previous session first, since it may belong to another user who didn't sign out. The home
 * screen then starts the core.
 */
function beginSession(): void {
  webstore.WebStoreFactory.getSessionStore().delete(Constants.BOOTSTRAP_COMPLETE_FLAG);
  state.store.dispatch(actions.resetObjectState());
  void VkRouter.getInstance().navigate('home');
}

function endSession(): void {
  webstore.WebStoreFactory.getSessionStore().flushAll();
  state.store.dispatch(actions.resetObjectState());
  openMenu('login');
}

/** Handles the back button of the phone or the browser. */
function followBackButton(runtime: Runtime): void {
  const front = runtime.get(FrontLayer);
  const router = VkRouter.getInstance();
  const leaveApp = () => runtime.platform.appLife.leave();
  const goBack = async () => {
    const { PopupService } = await import('kxs/kxpopupcore');
    if (PopupService.getInstance().goBack()) return;
    const leave = front.close.peek() ?? front.leave ?? (router.depth > 0 ? leaveScreen : leaveApp);
    leave();
  };
  if (util.Utility.isOnDevice()) {
    runtime.ended.addEventListener(
      'abort',
      runtime.platform.appLife.on('back', () => void goBack()),
    );
    return;
  }
  const history = new PageHistory(runtime, goBack);
  runtime.ended.addEventListener(
    'abort',
    // Anything open in front of the home page needs its own history entry. Otherwise the back button would leave the
    // app.
    watch(() => history.setDepth(Math.max(router.depth, front.isOpen ? 1 : 0))),
  );
}

function leaveScreen(): void {
  hideOverlay();
  handleNavigation(Constants.NAVIGATION_ACTION_BACK);
}
