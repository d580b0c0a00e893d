/*
 * Turns a chosen action on a record into a navigation to the screen where the user creates, edits
 * or logs something. The functions save nothing themselves: they gather the record, its object
 * name and some parameters from the request, and pass them to `handleNavigation`. The functions
 * that log a contact share `openLog`, which takes the row from `findTopic`, while the others pass
 * a row from the request or from `getTargetRecord`.
 */
import { handleNavigation } from '../navigation/actionHandler.ts';
import {
  getInteractionParams,
  getInteractionParamsOfChild,
  getLogCallParams,
  getLogCallParamsOfChild,
} from '../navigation/contactParams.ts';
import { findChildItem } from '../navigation/recordFacts.ts';
import type { ContactParams } from '../shell/navigationParameters.ts';
import { Constants, type NavigationAction, type UserActionId } from '../vocabulary/index.ts';
import { type ActionRequest, findTopic, getTargetRecord } from './actionRequest.ts';

// Actions that open another screen.

export function create(request: ActionRequest): undefined {
  const { action, objectName, relatedObject } = request;
  const { target, fieldMapping } = action.context ?? {};
  // An action without a target in its context has no screen to open, so nothing happens.
  if (!target) return;
  const record = getTargetRecord(request);
  const contextParams = { action: action.name };
  // All records share the layout's action, so the screen gets a copy of its target.
  const targetCopy = { ...target, name: target.name ?? '' };
  if (target.isChild) {
    // `type` comes after the copied target, so it replaces a type that the layout may have set.
    // The action's name is added only if the request has no related object.
    const parameters = { childObject: { ...targetCopy, type: 'create' }, ...(!relatedObject && { contextParams }) };
    handleNavigation(Constants.NAVIGATION_ACTION_CHILD_DRILLDOWN, record.objectName, record.row, undefined, parameters);
    return;
  }
  // A field mapping from the action's context replaces one in the target's own props. Without a
  // mapping, the key is left out, so the one in the props stays.
  const props = { ...target.props, ...(fieldMapping && { fieldMapping }) };
  const parameters = { relatedObject: { ...targetCopy, props }, contextParams };
  handleNavigation(Constants.NAVIGATION_ACTION_RELATED_CREATE, objectName, record.row, undefined, parameters);
}

/**
 * Uses the row of the request itself, not the target record, since the child item is found within
 * that row. The child object is passed on unchanged, so callers set its `type` beforehand, as
 * `edit` does.
 */
export function openChild({ objectName, row, childObject, stateId, storeType, key }: ActionRequest): undefined {
  if (!childObject) return;
  const parameters = { childObject, stateId, storeType, key };
  handleNavigation(Constants.NAVIGATION_ACTION_CHILD_DRILLDOWN, objectName, row, undefined, parameters);
}

export function edit(request: ActionRequest): undefined {
  const { action, childObject } = request;
  const { objectName, row } = getTargetRecord(request);
  // The order matters: a child item is edited as such even if a choice about a series is present.
  // Only then does the series count, and a plain edit is the fallback.
  if (childObject) {
    openChild({ ...request, childObject: { ...childObject, type: 'edit' } });
  } else if (action.childActionSelected?.id === Constants.ACTION_EDIT_SERIES) {
    // The row is the chosen appointment, so the key of its series has to travel separately as a
    // parameter.
    const key = row.get('RecurSeriesId');
    handleNavigation(Constants.NAVIGATION_ACTION_PRIMARY_KEY_EDIT, objectName, row, undefined, { key });
  } else {
    handleNavigation(Constants.NAVIGATION_ACTION_EDIT, objectName, row);
  }
}

export function openLeadReasonForm(request: ActionRequest): undefined {
  const { objectName, row } = getTargetRecord(request);
  const contextParams = { action: request.action.name };
  handleNavigation(Constants.NAVIGATION_ACTION_LEAD_EDIT, objectName, row, undefined, { contextParams });
}

export function notifyRunningLate(request: ActionRequest): undefined {
  const { objectName, row } = getTargetRecord(request);
  // The navigation's object name is taken by 'notifyPicker', so the record's real object name goes
  // into the parameters.
  const parameters = { objectName, actionMetadata: request.action };
  handleNavigation(Constants.NAVIGATION_ACTION_MENU, 'notifyPicker', row, undefined, parameters);
}

interface LogForm {
  readonly objectName: string;
  readonly navigation?: NavigationAction;
  readonly userActionId?: UserActionId;
}

function openLog(form: LogForm, request: ActionRequest, contextParams: Readonly<Record<string, unknown>>): undefined {
  // A form without its own navigation opens as a plain new record. For example, `logCall` names
  // only 'tasks', so it gets `NAVIGATION_ACTION_CREATE` and no user action ID.
  const { objectName, navigation = Constants.NAVIGATION_ACTION_CREATE, userActionId } = form;
  handleNavigation(navigation, objectName, findTopic(request), userActionId, { contextParams });
}

/** Returns the person for whom the action is, or to whom the record refers. */
function findContact(request: ActionRequest): ContactParams {
  const { row, childObject: child } = request;
  if (child) return getLogCallParamsOfChild(findChildItem(row, child), child.name);
  return getLogCallParams(getTargetRecord(request).row);
}

export function logCall(request: ActionRequest): undefined {
  const params = findContact(request);
  openLog({ objectName: 'tasks' }, request, { action: 'logACall', params, logOutbound: request.outbound });
}

/**
 * A child item comes first. Otherwise, an outbound action uses the request's `params`, which may
 * be undefined, unless the related object is a contact. So outbound with 'contacts' reads the
 * target record, and outbound without a related object uses `params`.
 */
function findInteractionContact(request: ActionRequest): ContactParams | undefined {
  const { row, childObject: child, relatedObject: related, outbound, params } = request;
  if (child) return getInteractionParamsOfChild(findChildItem(row, child), child.name);
  return outbound && related?.name !== 'contacts' ? params : getInteractionParams(getTargetRecord(request).row);
}

export function logInteraction(request: ActionRequest): undefined {
  const { action, outbound: logOutbound, type } = request;
  // Only the wrap-up of an appointment passes on its source and target. For other actions, the
  // empty object keeps the destructuring from failing, and both stay undefined.
  const { source, target } = (action.name === 'createWrapUpForAppt' && action.context) || {};
  openLog({ objectName: 'wrapUps', userActionId: Constants.CREATE_INTERACTION_WRAPUP_ACTION }, request, {
    action: 'logAnInteraction',
    params: findInteractionContact(request),
    logOutbound,
    type,
    source,
    target: target?.name,
  });
}

export function logEmail(request: ActionRequest): undefined {
  const { storeType, stateId, childObject, relatedObject, outbound, type, params } = request;
  const form = {
    objectName: 'conversationMessages',
    navigation: Constants.NAVIGATION_ACTION_LOG_EMAIL_CREATE,
    userActionId: Constants.CREATE_CONVERSATIONMESSAGE_ACTION,
  } as const;
  // The email address in the request's `params` wins. If it's missing or empty, `findContact`
  // looks one up, and the last fallback is an empty string, so the form doesn't get undefined.
  openLog(form, request, {
    action: 'logAnEmail',
    view: storeType,
    parentStateId: stateId,
    childObject,
    relatedObject,
    logOutbound: outbound,
    type,
    childContextEmail: params?.contactEmail || (findContact(request).contactEmail ?? ''),
  });
}

/**
 * Unlike the other logs, this one opens a form for the request's own object name, and passes
 * `params` on without looking up a contact.
 */
export function logOutbound(request: ActionRequest): undefined {
  const { objectName, type, params } = request;
  openLog({ objectName }, request, { action: 'logOutbound', type, params });
}
