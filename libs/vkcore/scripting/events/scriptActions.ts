/*
 * Builds the plain action objects through which scripts, and the events that start them, change
 * the store's state. The creators are pure: they put their arguments beside a type from
 * ActionTypes, and nothing happens until a caller dispatches the result. Three of them follow one
 * run of a field's scripts: fieldValueChange dispatches the processing action before the run, then
 * the success or the error action after it. The others describe changes to single fields, child
 * rows and actions, or carry and reset the outcome of scripts.
 */
import { ActionTypes } from '../../state/actionTypes.ts';
import type { ScriptOutcome } from '../api/scriptOutcome.ts';

export const fieldUpdateValue = (key: string, resource: string, attribute: string, value: unknown) =>
  ({ type: ActionTypes.FIELD_UPDATE_VALUE, key, resource, attribute, value }) as const;

export const fieldUpdateMandatory = (key: string, resource: string, attribute: string, mandatory: boolean) =>
  ({ type: ActionTypes.FIELD_UPDATE_MANDATORY, key, resource, attribute, mandatory }) as const;

export const fieldUpdateUpdatable = (key: string, resource: string, attribute: string, updatable: boolean) =>
  ({ type: ActionTypes.FIELD_UPDATE_UPDATABLE, key, resource, attribute, updatable }) as const;

export const fieldUpdateVisible = (key: string, resource: string, attribute: string, visible: boolean) =>
  ({ type: ActionTypes.FIELD_UPDATE_VISIBLE, key, resource, attribute, visible }) as const;

export const fieldUpdateDisplayType = (key: string, resource: string, attribute: string, displayType: string) =>
  ({ type: ActionTypes.FIELD_UPDATE_DISPLAYTYPE, key, resource, attribute, displayType }) as const;

/** Clears everything that scripts have set for a field. */
export const fieldUpdateReset = (key: string, resource: string, attribute: string) =>
  ({ type: ActionTypes.FIELD_UPDATE_RESET, key, resource, attribute }) as const;

export const fieldUpdateChildRowAdded = (key: string, resource: string, childName: string) =>
  ({ type: ActionTypes.FIELD_UPDATE_CHILD_ROW_ADDED, key, resource, childName }) as const;

/**
 * Names the child collection without an index, so the action alone doesn't tell which row has
 * gone.
 */
export const fieldUpdateChildRowDeleted = (key: string, resource: string, childName: string) =>
  ({ type: ActionTypes.FIELD_UPDATE_CHILD_ROW_DELETED, key, resource, childName }) as const;

export const actionUpdateDisableAction = (key: string, resource: string, action: string, disable: boolean) =>
  ({ type: ActionTypes.ACTION_UPDATE_DISABLE_ACTION, key, resource, action, disable }) as const;

/**
 * The caller chooses the loading flag here, whereas the success and error actions set it to false
 * themselves.
 */
export const fieldValueChangeProcessing = (key: string, resource: string, attribute: string, isLoading: boolean) =>
  ({ type: ActionTypes.FIELD_VALUE_CHANGE_PROCESSING, isLoading, key, resource, attribute }) as const;

/**
 * Ends the loading state. fieldValueChange dispatches it only after the promise of runScripts has
 * resolved.
 */
export const fieldValueChangeSuccess = (key: string, resource: string, attribute: string) =>
  ({
    type: ActionTypes.FIELD_VALUE_CHANGE_SUCCESS,
    resource,
    attribute,
    isLoading: false,
    key,
    success: true,
  }) as const;

/**
 * Takes the error as text: fieldValueChange converts whatever was thrown with toError and passes
 * on its message.
 */
export const fieldValueChangeError = (key: string, resource: string, attribute: string, error: string) =>
  ({
    type: ActionTypes.FIELD_VALUE_CHANGE_ERROR,
    resource,
    attribute,
    error,
    isLoading: false,
    key,
    success: false,
  }) as const;

export const fieldValueChangeReset = (key: string, resource: string, attribute: string) =>
  ({ type: ActionTypes.FIELD_VALUE_CHANGE_RESET, key, resource, attribute }) as const;

/**
 * Holds the outcome object itself, not a copy, so later changes to that object would show in the
 * action too.
 */
export const updateScriptOutcome = (key: string, data: ScriptOutcome) =>
  ({ type: ActionTypes.UPDATE_SCRIPT_OUTCOME, key, data }) as const;

export const resetScriptState = () => ({ type: ActionTypes.SCRIPT_STATE_RESET }) as const;

export const resetScriptOutcome = (data: unknown) => ({ type: ActionTypes.RESET_SCRIPT_OUTCOME, data }) as const;
