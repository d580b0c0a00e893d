/*
 * Turns app-wide actions into the next `CommonState`: connectivity, device registration, the
 * signed-in user, and the status of the app definition and its settings. Plain values are handed
 * to `change`, while nested objects such as `user` and `app` are built anew by their handlers.
 * Preferences take a path of their own: the answers to reading and to storing one both end in
 * `keepPreference`, which files a single entry by its key.
 */
import type { AppDefStatus, AppSettingsStatus } from '../../model/downloadStatus.ts';
import { change, inMember, type Keyed, patch } from '../change.ts';
import { phasesOf, type SliceEntry } from '../fetching.ts';
import { createReducer } from '../reducer.ts';

export interface AppInfo {
  readonly applicationVersion?: string | undefined;
  readonly clientVersion?: string | undefined;
  /** Time of the last download of the application definition, in milliseconds. */
  readonly appDefLastSync?: number | undefined;
  readonly sandboxName?: string | undefined;
}

export interface SignedInUser {
  readonly userName?: string | undefined;
  /** In milliseconds. Lists of values that were cached before this time are fetched again. */
  readonly lastLoginTimestamp?: number | undefined;
  readonly preferences?: Keyed<PreferenceEntry>;
}

/**
 * Holds either `value` or `error`, matching `status`. Each answer replaces the entry as a whole,
 * so a value that was read earlier is gone once a later read or write of the same key fails.
 */
export interface PreferenceEntry {
  readonly status: 'success' | 'error';
  readonly value?: unknown;
  readonly error?: unknown;
}

/** State that concerns the whole app. */
export interface CommonState {
  readonly isOffline?: boolean;
  readonly isServerReachable?: boolean;
  readonly isInDemoMode?: boolean;
  readonly deviceToken?: string;
  readonly deviceTokenId?: string | undefined;
  readonly deviceRegistrationError?: string;
  readonly user?: SignedInUser;
  /**
   * Undefined until the first USER_AUTHENTICATION_STATE, so "not known yet" can be told apart from
   * "not authenticated".
   */
  readonly authStatus?: { readonly isUserAuthenticated: boolean };
  readonly app?: AppInfo;
  readonly appDefIncompatible?: boolean;
  readonly appDefStatus?: AppDefStatus;
  readonly appSettingsStatus?: AppSettingsStatus;
  /** Status of the last attempt to attach shared files to records. */
  readonly attachmentCommit?: SliceEntry<unknown>;
}

interface Preference {
  readonly key: string;
  readonly value: unknown;
}

interface PreferenceFailure {
  readonly key: string;
  readonly error: unknown;
}

const initial: CommonState = {};
const phases = phasesOf<unknown>();
const attachmentCommit = <Action>(valuesOf: (action: Action) => SliceEntry<unknown>) =>
  inMember(initial)('attachmentCommit', patch(valuesOf));

/**
 * Copies each level down to the entry, so the objects of the old state stay unchanged and other
 * keys keep their entries. Spreading undefined adds nothing, which is why this also works before
 * there is a user or any preference: from `{}`, the key "a" gives `{ user: { preferences: { a:
 * entry } } }`.
 */
function keepPreference(state: CommonState, key: string, entry: PreferenceEntry): CommonState {
  return { ...state, user: { ...state.user, preferences: { ...state.user?.preferences, [key]: entry } } };
}

const preferenceRead = (state: CommonState, { key, value }: Preference) =>
  keepPreference(state, key, { status: 'success', value });

const preferenceFailed = (state: CommonState, { key, error }: PreferenceFailure) =>
  keepPreference(state, key, { status: 'error', error });

export const commonReducer = createReducer(initial, {
  COMMON_NETWORK_STATE_UPDATE: (state, { isOffline }: { readonly isOffline: boolean }) => change(state, { isOffline }),
  COMMON_SERVER_REACHABLE_STATE_UPDATE: (state, { isServerReachable }: { readonly isServerReachable: boolean }) =>
    change(state, { isServerReachable }),
  COMMON_DEMO_MODE_STATE_UPDATE: (state, { isInDemoMode }: { readonly isInDemoMode: boolean }) =>
    change(state, { isInDemoMode }),

  REGISTER_DEVICE_TOKEN_SUCCESS: (
    state,
    { deviceToken, deviceTokenId }: { readonly deviceToken: string; readonly deviceTokenId: string | undefined },
  ) => change(state, { deviceToken, deviceTokenId }),
  REGISTER_DEVICE_TOKEN_ERROR: (state, { error }: { readonly error: string }) =>
    change(state, { deviceRegistrationError: error }),

  // Builds the user from these two fields alone, so the preferences kept under the previous `user`
  // are dropped with every login update.
  USER_LOGIN_STATE_UPDATE: (
    state,
    { userName, lastLoginTimestamp }: Pick<SignedInUser, 'userName' | 'lastLoginTimestamp'>,
  ) => ({ ...state, user: { userName, lastLoginTimestamp } }),
  // Returns the same state object if the flag hasn't changed, so comparing by reference shows no
  // change. The first `false` is still stored, because undefined isn't equal to it.
  USER_AUTHENTICATION_STATE: (state, { isUserAuthenticated }: { readonly isUserAuthenticated: boolean }) =>
    state.authStatus?.isUserAuthenticated === isUserAuthenticated
      ? state
      : { ...state, authStatus: { isUserAuthenticated } },

  // Replaces all four fields together. One that the action leaves out becomes undefined instead of
  // keeping its former value.
  APP_DEF_INFO_UPDATE: (state, { applicationVersion, clientVersion, appDefLastSync, sandboxName }: AppInfo) => ({
    ...state,
    app: { applicationVersion, clientVersion, appDefLastSync, sandboxName },
  }),
  APP_DEF_INFO_INCOMPATIBLE: (state) => change(state, { appDefIncompatible: true }),
  APP_DEF_STATUS: (state, { status }: { readonly status: AppDefStatus }) => change(state, { appDefStatus: status }),
  APP_SETTINGS_STATUS: (state, { status }: { readonly status: AppSettingsStatus }) =>
    change(state, { appSettingsStatus: status }),

  ATTACHMENT_COMMIT_LOADING: attachmentCommit(phases.loading),
  ATTACHMENT_COMMIT_SUCCESS: attachmentCommit(phases.success),
  ATTACHMENT_COMMIT_ERROR: attachmentCommit(phases.failure),
  // Leaves an empty entry, without status, data or error. `rowReducer` handles the same action
  // type by removing its own entry for shared files.
  ATTACHMENT_COMMIT_RESET: (state) => ({ ...state, attachmentCommit: {} }),

  FETCH_USER_PREFERENCE_SUCCESS: preferenceRead,
  STORE_USER_PREFERENCE_SUCCESS: preferenceRead,
  FETCH_USER_PREFERENCE_ERROR: preferenceFailed,
  STORE_USER_PREFERENCE_ERROR: preferenceFailed,
});
