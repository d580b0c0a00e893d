import type { Json } from 'platform';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { ActionTypes } from '../state/actionTypes.ts';
import type { FunctionAction } from '../state/store.ts';
import { UserPreferencesProvider } from '../stores/userPreferencesProvider.ts';

export const storeUserPreferenceSuccess = (key: string, value: Json) =>
  ({ type: ActionTypes.STORE_USER_PREFERENCE_SUCCESS, key, value }) as const;
export const storeUserPreferenceError = (key: string, error: unknown) =>
  ({ type: ActionTypes.STORE_USER_PREFERENCE_ERROR, key, error }) as const;
export const fetchUserPreferenceSuccess = (key: string, value: Json) =>
  ({ type: ActionTypes.FETCH_USER_PREFERENCE_SUCCESS, key, value }) as const;
export const fetchUserPreferenceError = (key: string, error: unknown) =>
  ({ type: ActionTypes.FETCH_USER_PREFERENCE_ERROR, key, error }) as const;

/** Keeps a preference for the next start. Never rejects. */
export const storeUserPreference =
  (key: string, value: Json): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    const preferences = UserPreferencesProvider.getInstance();
    try {
      await preferences.setPreference(key, value);
      // The provider only logs a failed write, so the value itself tells whether it was kept.
      const kept = await preferences.getPreference(key);
      if (JSON.stringify(kept) !== JSON.stringify(value)) throw new Error(`The preference ${key} was not kept`);
      dispatch(storeUserPreferenceSuccess(key, value));
    } catch (error) {
      VKCoreLogger.getLogger().error('A preference could not be stored: ', error);
      dispatch(storeUserPreferenceError(key, error));
    }
  };

/** Shows a preference. One that is false, zero or empty counts as missing. Never rejects. */
export const getUserPreference =
  (key: string): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    try {
      const value = await UserPreferencesProvider.getInstance().getPreference(key);
      dispatch(
        value ? fetchUserPreferenceSuccess(key, value) : fetchUserPreferenceError(key, `No Preference for key: ${key}`),
      );
    } catch (error) {
      VKCoreLogger.getLogger().error('A preference could not be read: ', error);
      dispatch(fetchUserPreferenceError(key, error));
    }
  };
