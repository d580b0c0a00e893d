import { DatabaseError } from 'platform';
import { actions, log, scripting, security, state, util, webstore } from 'vkcore';
import { bootstrap } from '../../auth/bootstrap.ts';
import { LoginService } from '../../auth/loginService.ts';
import { clearMessages } from '../../dialogs/dialogUtils.ts';
import { updateTranslations } from '../../i18n/localisation.ts';
import { getRouteDefForPrimaryKey } from '../../navigation/routeDefHelper.ts';
import { offerInterruptedContact } from '../../recordActions/interruptedContact.ts';
import { followSentMessages } from '../../records/conversationUtils.ts';
import { followCustomerUpdates } from '../../records/saving/customerUpdates.ts';
import { followSeriesUpdates } from '../../records/saving/seriesUpdates.ts';
import { markReportedCalls } from '../../records/saving/settledCalls.ts';
import { followPendingWrites } from '../../records/saving/writeFailures.ts';
import { followListedSeries } from '../../records/seriesRecords.ts';
import { VkRouter } from '../../shell/router.ts';
import { getUserInfo } from '../../userAccess/userSettings.ts';
import { Constants } from '../../vocabulary/index.ts';
import { offerDatabase } from './otherTab.ts';
import { openPendingTarget } from './pendingTargets.ts';

/** "in-use" means that another tab has another user's data open, or is signing in the same user right now. */
export type StartOutcome = 'started' | 'failed' | 'in-use' | 'left';

const isInUse = (error: unknown) =>
  error instanceof util.VKCoreError && error.child instanceof DatabaseError && error.child.code === 'in-use';

/** Starts the core for the signed-in user, and returns the outcome. */
export async function startCore(stateId: string): Promise<StartOutcome> {
  const logger = log.VKCoreLogger.getLogger();
  // A user who has signed out during the start must not count as signed in. The router has dropped this screen's state
  // then.
  const isLeft = () => VkRouter.getInstance().localStore.get(stateId) === undefined;
  logger.info(`home: the app starts at ${new Date().toISOString()}`);
  try {
    // The messages refer to the previous user's records.
    if (await bootstrap()) clearMessages(true);
    if (isLeft()) return 'left';
    webstore.WebStoreFactory.getSessionStore().set(Constants.BOOTSTRAP_COMPLETE_FLAG, 'yes');
    await updateTranslations();
    return 'started';
  } catch (error) {
    logger.error('home: _bootstrapApp', error);
    if (isLeft()) return 'left';
    return isInUse(error) ? 'in-use' : 'failed';
  }
}

/** Notifies the app that it has started, and opens whatever was waiting for that. Never rejects. */
export async function finishStart(): Promise<void> {
  try {
    void keepSignInOptions();
    document.getElementById('globalBody')?.dispatchEvent(new CustomEvent('bootstrapComplete'));
    await openPendingTarget();
    await VkRouter.getInstance().settled;
    startBackgroundWork();
  } catch (error) {
    log.VKCoreLogger.getLogger().error('home: _bootstrapApp', error);
  }
}

/**
 * Starts background work: loading the user's own record, which several screens need, handling emails and calls from an
 * earlier run, and preparing the company's scripts for the first form.
 */
function startBackgroundWork(): void {
  const request = getRouteDefForPrimaryKey('resources', getUserInfo(Constants.USER_SETTINGS_KEY_PARTYID), 'detail');
  void state.store.dispatch(actions.fetchDetail('userdetails', request));
  followSentMessages();
  followPendingWrites();
  followCustomerUpdates();
  followSeriesUpdates();
  followListedSeries();
  markReportedCalls();
  void offerInterruptedContact();
  void offerDatabase();
  void scripting.ScriptRunner.getInstance().prepare();
}

/** Stores how the user signs in next time, since the company may have changed that. */
async function keepSignInOptions(): Promise<void> {
  const login = LoginService.getInstance();
  // Get the logger now, since the app may end in the meantime.
  const logger = log.VKCoreLogger.getLogger();
  await security.AuthenticationManager.getInstance().upToDate;
  try {
    await Promise.all([login.savePasswordProfileOption(), login.saveOAuthProfileOptionAndProps()]);
  } catch (error) {
    logger.error('home: Failed to store the sign-in options: ', error);
  }
}
