import { DatabaseError } from 'platform';
import { actions, log, scripting, security, state, util, webstore } from 'vkcore';
import { bootstrap } from '../../auth/bootstrap.ts';
import { LoginService } from '../../auth/loginService.ts';
import { clearMessages } from '../../dialogs/dialogUtils.ts';
import { updateTranslations } from '../../i18n/localisation.ts';
import { getRouteDefForPrimaryKey } from '../../navigation/routeDefHelper.ts';
import { followSentMessages } from '../../records/conversationUtils.ts';
import { markReportedCalls } from '../../records/saving/settledCalls.ts';
import { VkRouter } from '../../shell/router.ts';
import { getUserInfo } from '../../userAccess/userSettings.ts';
import { Constants } from '../../vocabulary/index.ts';
import { openPendingTarget } from './pendingTargets.ts';

/** "in-use": another tab has the data of somebody else, or signs the same user in at this moment. */
export type StartOutcome = 'started' | 'failed' | 'in-use' | 'left';

const isInUse = (error: unknown) =>
  error instanceof util.VKCoreError && error.child instanceof DatabaseError && error.child.code === 'in-use';

/** Starts the core for the user who has signed in, and tells what came of it. */
export async function startCore(stateId: string): Promise<StartOutcome> {
  const logger = log.VKCoreLogger.getLogger();
  // A user who has signed out during the start is not to be taken for signed in. No way back leads them here.
  const isLeft = () => VkRouter.getInstance().localStore.get(stateId) === undefined;
  logger.info(`home: the app starts at ${new Date().toISOString()}`);
  try {
    // Messages tell of records of the one before.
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

/** Tells the app that it has started, and opens what waited for that. Never rejects. */
export async function finishStart(): Promise<void> {
  try {
    void keepSignInOptions();
    document.getElementById('globalBody')?.dispatchEvent(new CustomEvent('bootstrapComplete'));
    await openPendingTarget();
    await VkRouter.getInstance().settled;
    goOn();
  } catch (error) {
    log.VKCoreLogger.getLogger().error('home: _bootstrapApp', error);
  }
}

/**
 * What nobody waits for: the user's own record, which several screens need, the mails and calls of an earlier run, and what
 * the first form needs to run the company's scripts.
 */
function goOn(): void {
  const request = getRouteDefForPrimaryKey('resources', getUserInfo(Constants.USER_SETTINGS_KEY_PARTYID), 'detail');
  void state.store.dispatch(actions.fetchDetail('userdetails', request));
  followSentMessages();
  markReportedCalls();
  void scripting.ScriptRunner.getInstance().prepare();
}

/** The company may have changed how its people sign in next time. */
async function keepSignInOptions(): Promise<void> {
  const login = LoginService.getInstance();
  // The app may end meanwhile.
  const logger = log.VKCoreLogger.getLogger();
  await security.AuthenticationManager.getInstance().upToDate;
  try {
    await Promise.all([login.savePasswordProfileOption(), login.saveOAuthProfileOptionAndProps()]);
  } catch (error) {
    logger.error('home: the options for signing in were not kept: ', error);
  }
}
