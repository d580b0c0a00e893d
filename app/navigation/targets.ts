/*
 * Maps navigation actions to the router state to open and the parameters that state receives.
 * `targets` is a lookup table: a finder takes one request with the object name, the row and the
 * navigation parameters, and returns a target without navigating itself or keeping any state.
 * Finders with several outcomes choose by object type or by the child item, while the simpler ones
 * rearrange the parameters or come from the factories `findListWith` and `findForm`. The table is
 * partial, so a caller must expect an action without a finder.
 */
import type { model } from 'vkcore';
import type { NavigationParameters } from '../shell/navigationParameters.ts';
import type { PlainState, StateParameters } from '../shell/stateParameters.ts';
import { REPORT_CONFIG_RESOURCE_NAME } from '../vocabulary/constants.ts';
import { Constants, type NavigationAction, type RouterState } from '../vocabulary/index.ts';
import { findChildItem, getParentRecordName, getQueryParams, isManyToMany } from './recordFacts.ts';

/** Screen that an action opens, with its parameters. */
export type Target =
  | { readonly state: PlainState; readonly parameters?: undefined }
  | {
      /**
       * Indexing the mapped type with its own keys turns it into a union with one member per
       * router state. The compiler therefore checks the parameters of a target against the entry
       * in `StateParameters` for exactly that state.
       */
      readonly [Name in RouterState]: { readonly state: Name; readonly parameters: StateParameters[Name] };
    }[RouterState];

export interface NavigationRequest {
  readonly objectName: string;
  /**
   * May be undefined, for example for a menu entry. Finders must read it with `?.` or pass it on
   * as it is.
   */
  readonly row: model.Row | undefined;
  readonly parameters: NavigationParameters;
}

type TargetFinder = (request: NavigationRequest) => Target;

/**
 * Menu entries that are named like their screen and need no parameters. `as const` keeps the
 * literal names; if they were plain strings, `{ state }` in `findMenuTarget` wouldn't fit
 * `Target`.
 */
const plainStates = [
  'home',
  'login',
  'pendingSync',
  'settings',
  'usage',
  'notifications',
  'devSettings',
  'aroundMe',
] as const;

/** Finds the target of a menu entry: a screen with that name, or the list of an object type. */
function findMenuTarget({ objectName, parameters }: NavigationRequest): Target {
  // `find` returns the name with its literal type, which `objectName` lacks. "settings" gives `{
  // state: 'settings' }`, while "contacts" isn't in the list and ends in the default case as the
  // list of contacts.
  const state = plainStates.find((name) => name === objectName);
  if (state) return { state };
  switch (objectName) {
    case 'appointments':
      return { state: 'calendar', parameters: { objectName } };
    case REPORT_CONFIG_RESOURCE_NAME:
      return { state: 'biReportList', parameters: { objectName } };
    case 'salesSuggestions':
      return { state: 'salesSuggestions', parameters: { objectName } };
    // This case passes on all navigation parameters. The other cases pass the object name alone.
    case 'notifyPicker':
      return { state: 'notifyPicker', parameters };
    default:
      return { state: 'list', parameters: { objectName } };
  }
}

/**
 * Finds the edit screen for a record of which only the key is known, so it doesn't read `row`.
 * Interactions and messages carry the key inside a new `contextParams`, which replaces the one in
 * the request. Other types carry it as a query and keep the request's `contextParams`.
 */
function findKeyedEdit({ objectName, parameters: { key, contextParams } }: NavigationRequest): Target {
  switch (objectName) {
    case 'interactions':
    case 'wrapUps': {
      // Both object names open the form for `wrapUps`, identified by the interaction: key 31
      // becomes `interactionId: 31`.
      const context = { action: 'logAnInteraction', interactionId: key, view: 'edit' };
      return {
        state: 'interactionEdit',
        parameters: { objectName: 'wrapUps', type: 'edit', contextParams: context },
      };
    }
    case 'conversationMessages': {
      const context = { action: 'logAnEmail', view: 'edit', messageNumber: key };
      return { state: 'conversationMessages', parameters: { objectName, type: 'edit', contextParams: context } };
    }
    // Key 31 becomes the query `{ $key: 31 }`. Spreading an undefined `contextParams` adds
    // nothing, so the property is absent rather than present with the value undefined.
    default:
      return {
        state: 'edit',
        parameters: {
          objectName,
          navigationType: 'primaryKey',
          queryParams: { $key: key },
          ...(contextParams && { contextParams }),
        },
      };
  }
}

/** Finds the screen that shows or edits an item of a child collection. */
function findChildTarget({ objectName, row, parameters }: NavigationRequest): Target {
  const { childObject: child, contextParams } = parameters;
  // Without a child there is no screen to choose. The check must come before the destructuring
  // below, which would fail with a less helpful error.
  if (!child) throw new Error('No child object to open');
  const { name: childName, type, props, itemKey, isParentEdit, botActionType } = child;
  const parentRecordName = getParentRecordName(row);
  // Without a row, the right side is undefined and a named child doesn't count as an attachment.
  // The result also travels in `childObject` to the edit and detail screens.
  const isAttachmentType = childName === row?.getDefinition().typeDefinition.getAttachmentTypeName();
  const childObject = { ...child, isAttachmentType };

  // Comes first, so a many-to-many child never reaches the checks for notes and attachments. With
  // the type "edit", the form opens for the child itself. Otherwise the linked record is shown: if
  // `targetEntity` is "contacts", the target is the summary of a contact, selected by values of
  // the child item.
  if (isManyToMany(child)) {
    if (type === 'edit') return { state: 'edit', parameters: { objectName, childObject, parentRecordName, type } };
    const queryParams = getQueryParams(findChildItem(row, child), props?.fieldMapping);
    const linkedType = props?.targetEntity ?? '';
    return { state: 'summary', parameters: { objectName: linkedType, queryParams, navigationType: 'selector' } };
  }
  if (childName === Constants.CHILD_NOTE || childName === Constants.CHILD_NOTES) {
    // A note without a type is opened for editing, unlike other children, which are then only
    // displayed.
    const [actionType, botAction] = [type ?? 'edit', botActionType ?? 'edit'];
    const note = { objectName, actionType, botActionType: botAction, itemKey, parentRecordName, childName };
    return { state: 'note', parameters: { ...note, isParentEdit } };
  }
  if (isAttachmentType) {
    // Only "create" opens the form. With "edit" or no type, the preview opens and needs `itemKey`
    // to know which attachment to show.
    const attachment = { objectName, childName, parentRecordName };
    return type === 'create'
      ? { state: 'attachmentEdit', parameters: { ...attachment, type, isParentEdit } }
      : { state: 'attachmentPreview', parameters: { ...attachment, itemKey } };
  }
  // Any type leads to the form, and a missing type to the detail screen, which doesn't receive
  // `contextParams`.
  return type
    ? { state: 'edit', parameters: { objectName, childObject, parentRecordName, type, contextParams } }
    : { state: 'childDetail', parameters: { objectName, childObject, parentRecordName } };
}

/** Returns a finder for the list that belongs to a record. `name` is the parameter that describes the list. */
const findListWith =
  (name: 'childObject' | 'relatedObject' | 'lumafactObject'): TargetFinder =>
  ({ objectName, row, parameters }) => ({
    state: 'childList',
    parameters: { objectName, parentRecordName: getParentRecordName(row), [name]: parameters[name] },
  });

/**
 * Builds a finder for a form whose screen and type are fixed in advance. It passes on just the
 * object name and `contextParams`; other parameters of the request are dropped.
 */
const findForm =
  (state: 'edit' | 'interactionEdit' | 'conversationMessages', type: 'create' | 'edit'): TargetFinder =>
  ({ objectName, parameters: { contextParams } }) => ({ state, parameters: { objectName, type, contextParams } });

/** Finds the screen that each action opens. Actions that aren't listed don't open a screen. */
export const targets: Readonly<Partial<Record<NavigationAction, TargetFinder>>> = {
  [Constants.NAVIGATION_ACTION_MENU]: findMenuTarget,
  [Constants.NAVIGATION_ACTION_PRIMARY_KEY_EDIT]: findKeyedEdit,
  [Constants.NAVIGATION_ACTION_CHILD_DRILLDOWN]: findChildTarget,
  // The screen depends on the object name, so the finder is built and called anew for each
  // request.
  [Constants.NAVIGATION_ACTION_CREATE]: (request) =>
    findForm(request.objectName === 'wrapUps' ? 'interactionEdit' : 'edit', 'create')(request),
  [Constants.NAVIGATION_ACTION_LOG_INTERACTION_EDIT]: findForm('interactionEdit', 'edit'),
  [Constants.NAVIGATION_ACTION_LOG_EMAIL_CREATE]: findForm('conversationMessages', 'create'),
  [Constants.NAVIGATION_ACTION_LOG_EMAIL_EDIT]: findForm('conversationMessages', 'edit'),
  // The form is for the related type, not for the request's `objectName`. A many-to-many relation
  // uses its `targetEntity`, any other relation its own name, and the result is an empty string if
  // that is missing.
  [Constants.NAVIGATION_ACTION_RELATED_CREATE]: ({ parameters: { relatedObject, contextParams } }) => {
    const isJoined = relatedObject && isManyToMany(relatedObject);
    const objectName = (isJoined ? relatedObject.props?.targetEntity : relatedObject?.name) ?? '';
    return { state: 'edit', parameters: { objectName, type: 'create', relatedObject, contextParams } };
  },
  // Uses the query that the caller supplies, whereas the selector action below derives its query
  // from field values.
  [Constants.NAVIGATION_ACTION_RELATED_EDIT]: ({ parameters: { relatedObject, queryParams } }) => ({
    state: 'edit',
    parameters: { objectName: relatedObject?.name ?? '', navigationType: 'selector', queryParams },
  }),
  [Constants.NAVIGATION_ACTION_EDIT]: (request) => {
    const { objectName, row, parameters } = request;
    // The notes of a call are edited together with the call.
    const key = objectName === 'wrapUps' ? row?.get('InteractionId') : undefined;
    // Passes the key as the only parameter, so `findKeyedEdit` opens the interaction form.
    // Wrap-ups without an `InteractionId` continue to the general form below, which gets all
    // parameters as `props`.
    if (key) return findKeyedEdit({ ...request, parameters: { key } });
    return { state: 'edit', parameters: { objectName, props: parameters } };
  },
  // Opening an entry of `callsToLog` starts a new call report instead of showing a summary.
  // Neither target contains the row.
  [Constants.NAVIGATION_ACTION_SUMMARY]: ({ objectName, parameters: { contextParams } }) =>
    objectName === 'callsToLog'
      ? { state: 'edit', parameters: { objectName: 'callReports', type: 'create', contextParams } }
      : { state: 'summary', parameters: { objectName, ...(contextParams && { contextParams }) } },
  [Constants.NAVIGATION_ACTION_PRIMARY_KEY_SUMMARY]: ({ objectName, parameters: { key } }) => ({
    state: 'summary',
    parameters: { objectName, navigationType: 'primaryKey', queryParams: { $key: key } },
  }),
  // The field mapping comes from the related object, but the values come from the child item if
  // there is one, and otherwise from the record itself. Without a row, the record's values count
  // as empty.
  [Constants.NAVIGATION_ACTION_SELECTOR]: ({ objectName, row, parameters: { relatedObject, childObject } }) => {
    const values = childObject ? findChildItem(row, childObject) : (row?.currentValues ?? {});
    const queryParams = getQueryParams(values, relatedObject?.props?.fieldMapping);
    return { state: 'summary', parameters: { objectName, queryParams, navigationType: 'selector' } };
  },
  [Constants.NAVIGATION_ACTION_CHILD_LIST]: findListWith('childObject'),
  [Constants.NAVIGATION_ACTION_RELATED_LIST]: findListWith('relatedObject'),
  [Constants.NAVIGATION_ACTION_LUMAFACT_LIST]: findListWith('lumafactObject'),
  [Constants.NAVIGATION_ACTION_REPORT_LIST]: ({ objectName, parameters: { reportObject } }) => ({
    state: 'childList',
    parameters: { objectName, reportObject },
  }),
  // Passes the same `lumafactObject` as the list of a record does, but no `parentRecordName`.
  [Constants.NAVIGATION_ACTION_LUMAFACT_HOMEPAGE_LIST]: ({ objectName, parameters: { lumafactObject } }) => ({
    state: 'childList',
    parameters: { objectName, lumafactObject },
  }),
  // Also needs the key of the record. Without a row, `objectId` is an empty string rather than
  // undefined.
  [Constants.NAVIGATION_ACTION_SUGGESTIONS_LIST]: ({ objectName, row, parameters: { salesSuggestionsObject } }) => ({
    state: 'childList',
    parameters: {
      objectName,
      objectId: row?.getPrimaryKeyValue() ?? '',
      parentRecordName: getParentRecordName(row),
      salesSuggestionsObject,
    },
  }),
  // This list doesn't belong to a record, so `header` takes the place of the parent record's name.
  // The bot list below does the same.
  [Constants.NAVIGATION_ACTION_HOME_LIST]: ({ objectName, parameters: { homecard, header } }) => ({
    state: 'childList',
    parameters: { objectName, homeObject: { name: objectName, homecard }, parentRecordName: header },
  }),
  [Constants.NAVIGATION_ACTION_BOT_LIST]: ({ objectName, parameters: { header } }) => ({
    state: 'childList',
    parameters: { objectName, botObject: { name: objectName }, parentRecordName: header },
  }),
  // The screen's `objectName` is the report configuration, so the request's own name moves to
  // `parentObjectName` unless the caller supplied one. Opened from "accounts" without a parent
  // name, the list gets `parentObjectName: 'accounts'`.
  [Constants.NAVIGATION_ACTION_BIREPORT_CHILD_LIST]: ({ objectName, row, parameters }) => ({
    state: 'biReportList',
    parameters: {
      objectName: REPORT_CONFIG_RESOURCE_NAME,
      child: parameters.child,
      summaryRow: row,
      biReportStatePath: parameters.biReportStatePath,
      configuredReports: parameters.configuredReports,
      parentObjectName: parameters.parentObjectName ?? objectName,
    },
  }),
  // `row` is the row of the report, while `summaryRow` comes from the caller. Here
  // `parentObjectName` has no fallback, so it may be undefined.
  [Constants.NAVIGATION_ACTION_BIREPORT_DETAIL]: ({ objectName, row, parameters }) => ({
    state: 'biReportDetail',
    parameters: {
      objectName,
      rowObject: row,
      objectResourceName: parameters.reportMetadata?.objectResource,
      reportFilters: parameters.reportMetadata?.reportFilters,
      reportDrillObject: parameters.reportDrillObject,
      summaryRow: parameters.summaryRow,
      parentObjectName: parameters.parentObjectName,
    },
  }),
  [Constants.NAVIGATION_ACTION_ACTIVITY_STREAM_LIST]: ({ objectName, row }) => ({
    state: 'activityStreamList',
    parameters: { objectName, currentRow: row, parentRecordName: getParentRecordName(row) },
  }),
  // The two pickers accept different parameters: only the hierarchical one gets
  // `parentObjectName`, and only the flat one gets the filters, the child and the typed name. A
  // new parameter must be added here to reach a picker.
  [Constants.NAVIGATION_ACTION_PICKER]: ({ objectName, parameters }) => {
    const { hierarchical, parentObjectName, mode, parentStateId, filterItems, childObject, typedName } = parameters;
    return hierarchical
      ? { state: 'hierarchicalPicker', parameters: { objectName, parentObjectName, mode, parentStateId } }
      : { state: 'picker', parameters: { objectName, mode, filterItems, parentStateId, childObject, typedName } };
  },
  [Constants.NAVIGATION_ACTION_SHARE_LIST]: ({ parameters: { fileUrls } }) => ({
    state: 'shareList',
    parameters: { fileUrls },
  }),
  [Constants.NAVIGATION_ACTION_LEAD_EDIT]: ({ objectName, parameters: { contextParams } }) => ({
    state: 'leadRetireRejectReasonEdit',
    parameters: { objectName, actionName: contextParams?.action },
  }),
  [Constants.NAVIGATION_ACTION_BOT]: () => ({ state: Constants.ROUTER_STATE_BOT }),
};
