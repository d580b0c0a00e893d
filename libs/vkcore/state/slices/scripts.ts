/*
 * Collects what scripts do to the current form in three maps: field changes together with run
 * status, disabled actions, and page events. The handlers that set values name the map through
 * `updateMember`, then find the entry through `atKey` and the action's `key`. Field properties and
 * run status share one map and one entry type, so a handler for one must not drop the members of
 * the other.
 */
import { atKey, inMember, type Keyed, patch } from '../change.ts';
import type { Failure, Loading } from '../fetching.ts';
import { createReducer } from '../reducer.ts';

/** Field properties set by scripts. Undefined for those that no script has set. */
export interface FieldUpdate {
  readonly value?: unknown;
  readonly mandatory?: boolean;
  readonly updatable?: boolean;
  readonly visible?: boolean;
  readonly displayType?: string;
}

/**
 * Stored under a screen's key: the status of the scripts that run when a field changes. Stored under a field's key: the
 * properties that scripts have set.
 */
export interface FieldUpdates {
  readonly isProcessing?: boolean;
  readonly success?: boolean | undefined;
  readonly error?: string | undefined;
  readonly data?: { readonly fields: Keyed<FieldUpdate> };
}

export interface PageEvent {
  readonly isProcessing?: boolean;
  readonly eventName?: string;
  readonly request?: unknown;
  readonly success?: boolean | undefined;
  readonly error?: string | undefined;
}

/** Changes that scripts have made to the current form. */
export interface ScriptsState {
  readonly fieldUpdates?: Keyed<FieldUpdates>;
  /** By resource (or resource, "_" and child), then by the name of the action. */
  readonly actionUpdates?: Keyed<Keyed<{ readonly disable: boolean }>>;
  readonly pageEvents?: Keyed<PageEvent>;
}

interface FieldAction {
  readonly attribute: string;
}

interface PageEventAction {
  readonly eventName: string;
  readonly request: unknown;
}

const initial: ScriptsState = {};
const updateMember = inMember(initial);

/**
 * Creates a handler that sets one property of one field. The action's `key` selects the entry, and
 * its `attribute` selects the field within `data.fields`.
 */
const updateField = <Action>(updateOf: (action: Action) => FieldUpdate) =>
  updateMember(
    'fieldUpdates',
    atKey('key', (current: FieldUpdates | undefined, action: Action & FieldAction): FieldUpdates => {
      const fields = current?.data?.fields;
      // Merges into the properties already set for this attribute. If a script sets value 5 and
      // then visible to false, the field holds { value: 5, visible: false }. Spreading undefined
      // adds nothing, so the first update needs no special case.
      const update = { ...fields?.[action.attribute], ...updateOf(action) };
      // Copies each level instead of changing it, which keeps the other fields and the entry's run
      // status.
      return { ...current, data: { fields: { ...fields, [action.attribute]: update } } };
    }),
  );

const updateRun = <Action>(valuesOf: (action: Action) => FieldUpdates) =>
  updateMember('fieldUpdates', atKey('key', patch(valuesOf)));

/**
 * Creates a handler for one stage of a page event. Each stage writes the event's name and request
 * again, so the stored status says which event it belongs to.
 */
const updatePageEvent = <Action>(valuesOf: (action: Action) => PageEvent) => {
  const valuesOfEvent = (action: Action & PageEventAction): PageEvent => ({
    ...valuesOf(action),
    eventName: action.eventName,
    request: action.request,
  });
  return updateMember('pageEvents', atKey('key', patch(valuesOfEvent)));
};

/**
 * Sets `error` to undefined explicitly, to overwrite the message of an earlier failed run. Field
 * changes and page events share this outcome and the next.
 */
const succeeded = () => ({ isProcessing: false, success: true, error: undefined });
const failed = ({ error }: Failure) => ({ isProcessing: false, success: false, error });

/**
 * Changes nothing. These actions only inform the `FieldUpdateNotifier`s. Screens find the result in the record itself,
 * or in the outcome of the save.
 */
const ignoreAction = (state: ScriptsState) => state;

export const scriptsReducer = createReducer(initial, {
  FIELD_UPDATE_VALUE: updateField(({ value }: { readonly value: unknown }) => ({ value })),
  FIELD_UPDATE_MANDATORY: updateField(({ mandatory }: { readonly mandatory: boolean }) => ({ mandatory })),
  FIELD_UPDATE_UPDATABLE: updateField(({ updatable }: { readonly updatable: boolean }) => ({ updatable })),
  FIELD_UPDATE_VISIBLE: updateField(({ visible }: { readonly visible: boolean }) => ({ visible })),
  FIELD_UPDATE_DISPLAYTYPE: updateField(({ displayType }: { readonly displayType: string }) => ({ displayType })),
  // Forgets what scripts have set for one attribute, and keeps the entry's other fields and run
  // status.
  FIELD_UPDATE_RESET: (state, { key, attribute }: FieldAction & { readonly key: string }) => {
    const existing = state.fieldUpdates?.[key];
    // An entry without `data` has only a run status. Returning the same object tells Redux
    // subscribers that compare references that nothing changed.
    if (!existing?.data) return state;
    // Collects the remaining fields in a new object. After the last one is removed, `fields` is
    // empty but the entry stays.
    const { [attribute]: _removed, ...fields } = existing.data.fields;
    return { ...state, fieldUpdates: { ...state.fieldUpdates, [key]: { ...existing, data: { fields } } } };
  },
  FIELD_UPDATE_CHILD_ROW_ADDED: ignoreAction,
  FIELD_UPDATE_CHILD_ROW_DELETED: ignoreAction,

  ACTION_UPDATE_DISABLE_ACTION: updateMember(
    'actionUpdates',
    atKey(
      'key',
      atKey(
        'action',
        patch(({ disable }: { readonly disable: boolean }) => ({ disable })),
      ),
    ),
  ),

  FIELD_VALUE_CHANGE_PROCESSING: updateRun(({ isLoading }: Loading) => ({ isProcessing: isLoading })),
  FIELD_VALUE_CHANGE_SUCCESS: updateRun(succeeded),
  FIELD_VALUE_CHANGE_ERROR: updateRun(failed),
  // Removes the whole entry of the key, including any `data`, not only the run status.
  FIELD_VALUE_CHANGE_RESET: (state, { key }: { readonly key: string }) => {
    const { [key]: removed, ...fieldUpdates } = state.fieldUpdates ?? {};
    // An unknown key returns the same state, although the line above has already made a copy of
    // the map.
    return removed ? { ...state, fieldUpdates } : state;
  },

  UPDATE_SCRIPT_OUTCOME: ignoreAction,
  RESET_SCRIPT_OUTCOME: ignoreAction,
  // Drops field and action changes together but keeps page events, which have a reset of their
  // own. The members are left out rather than emptied, as in the initial state.
  SCRIPT_STATE_RESET: (state) => {
    const { fieldUpdates, actionUpdates, ...otherState } = state;
    return fieldUpdates || actionUpdates ? otherState : state;
  },

  ON_PAGE_EVENT_LOADING: updatePageEvent(({ isLoading }: Loading) => ({ isProcessing: isLoading })),
  ON_PAGE_EVENT_SUCCESS: updatePageEvent(succeeded),
  ON_PAGE_EVENT_ERROR: updatePageEvent(failed),
  // Removes the events of all keys at once, since the action's key isn't read.
  ON_PAGE_EVENT_RESET: (state) => {
    const { pageEvents, ...otherState } = state;
    return pageEvents ? otherState : state;
  },
});
