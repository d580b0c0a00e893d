import { Hook, type model, Runtime } from 'vkcore';
import { clearMessages, closeSheets } from '../dialogs/dialogUtils.ts';
import type { NavigationParameters } from '../shell/navigationParameters.ts';
import { callPageElement } from '../shell/pageElements.ts';
import { type Visit, VkRouter } from '../shell/router.ts';
import { logGesture } from '../shell/userActionLog.ts';
import { isWrapUpAppointmentPOEnabled } from '../userAccess/userSettings.ts';
import { CREATE_INTERACTION_WRAPUP_ACTION, NAVIGATION_ACTION_CREATE } from '../vocabulary/constants.ts';
import { Constants, type NavigationAction, type UserActionId } from '../vocabulary/index.ts';
import { getInteractionParams } from './contactParams.ts';
import { getNavigationTracker } from './navigationTracker.ts';
import { outboundAction } from './outboundAction.ts';
import { getRowStack, type RowStack, setRowStack } from './rowStack.ts';
import { type Target, targets } from './targets.ts';

export { getCurrentRow, replaceCurrentRowInNavigationStack } from './rowStack.ts';

/**
 * Calls `proceed` before the user goes home, from where they can't return to any other screen. May ask first whether to
 * discard unsaved input.
 */
export const leaveAllScreens = new Hook<(proceed: () => void) => void>((proceed) => proceed());

/**
 * All navigation between screens goes through this function. It adds the record to the navigation stack, where the next
 * screen finds it, and removes it again if the screen can't be shown.
 */
export function handleNavigation(...step: Parameters<typeof navigate>): void {
  const [action, objectName] = step;
  if (action === Constants.NAVIGATION_ACTION_MENU && objectName === 'home')
    leaveAllScreens.current(() => navigate(...step));
  else navigate(...step);
}

function navigate(
  action: NavigationAction,
  objectName = '',
  row?: model.Row,
  userActionId?: UserActionId | model.UserActionType,
  parameters: NavigationParameters = {},
): void {
  const { childObject } = parameters;
  if (userActionId) logGesture(userActionId, objectName, childObject && { childObjectName: childObject.name });
  clearMessages();
  callPageElement('askCorvane', 'hideSearchAndNavigation');
  // The user leaves the app for a call or an email, and returns to the same screen afterwards. Its record therefore
  // stays in the stack.
  if (action === Constants.NAVIGATION_ACTION_APP_PAUSE) {
    outboundAction.put({ ...parameters, row });
    return;
  }
  if (action === Constants.NAVIGATION_ACTION_SUMMARY && needsWrapUp(objectName)) {
    wrapUp(row, parameters);
    return;
  }

  closeSheets();
  const isMenu = action === Constants.NAVIGATION_ACTION_MENU;
  const isBack = action === Constants.NAVIGATION_ACTION_BACK;
  const target = targets[action]?.({ objectName, row, parameters });
  if (userActionId && target && isAlreadyOpening(target)) return;
  const previousRows = getRowStack() ?? [];
  const tracker = getNavigationTracker();
  const previousMenuEntry = tracker.peek();

  let rows: RowStack | undefined = [...previousRows, row];
  // The action "mock back" only removes the record from the stack, without changing the screen.
  if (isBack || action === Constants.NAVIGATION_ACTION_MOCK_BACK) rows = previousRows.slice(0, -1);
  else if (isMenu && (objectName === 'home' || objectName === 'login')) rows = undefined;
  setRowStack(rows);
  tracker.value = isMenu ? objectName : '';

  const router = VkRouter.getInstance();
  const showing = isBack ? router.goBack() : target && router.navigate(target.state, target.parameters ?? {});
  undoUnlessShown(showing, rows, () => {
    setRowStack(previousRows);
    tracker.value = previousMenuEntry;
  });
}

/**
 * Whether the requested screen is already loading. Until it's shown, a second tap could open it again, and the user
 * would have to go back through it twice.
 */
function isAlreadyOpening({ state, parameters }: Target): boolean {
  const router = VkRouter.getInstance();
  const current = router.getCurrentVisit();
  if (!router.isLoadingScreen || current?.name !== state) return false;
  const objectOf = (each: object = {}): unknown => Reflect.get(each, 'objectName');
  return objectOf(current.parameters) === objectOf(parameters);
}

function undoUnlessShown(navigation: Promise<boolean> | undefined, rows: RowStack | undefined, undo: () => void): void {
  const { ended } = Runtime.current;
  void navigation?.then((isShown) => {
    if (!isShown && !ended.aborted && getRowStack() === rows) undo();
  });
}

/** Goes back to a screen that the user has come through. */
export function returnToScreen(stateId: string): void {
  const router = VkRouter.getInstance();
  while (router.getCurrentStateId() !== stateId && router.localStore.get(stateId))
    navigate(Constants.NAVIGATION_ACTION_BACK);
}

/**
 * Reopens a screen that the user has left, together with its record. Going back from there leads to the current screen.
 */
export function reopenScreen(visit: Visit, row: model.Row | undefined): void {
  clearMessages();
  const previousRows = getRowStack() ?? [];
  const rows = [...previousRows, row];
  setRowStack(rows);
  undoUnlessShown(VkRouter.getInstance().revisit(visit), rows, () => setRowStack(previousRows));
}

/**
 * Whether the record is an appointment without a report, and a profile option ("PO") of the company says that such
 * appointments are reported as interactions.
 */
const needsWrapUp = (objectName: string) => objectName === 'callsToLog' && isWrapUpAppointmentPOEnabled();

function wrapUp(row: model.Row | undefined, { outbound, type }: NavigationParameters): void {
  const contextParams = {
    action: 'logAnInteraction',
    params: getInteractionParams(row),
    logOutbound: outbound,
    type,
    source: 'appointments',
    target: 'interactions',
  };
  handleNavigation(NAVIGATION_ACTION_CREATE, 'wrapUps', row, CREATE_INTERACTION_WRAPUP_ACTION, { contextParams });
}
