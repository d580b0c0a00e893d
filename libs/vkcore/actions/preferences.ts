/*
 * Writes and reads user preferences through the provider and reports the outcome to the store. An
 * error thrown while storing or reading is logged and becomes an error action, so callers learn of
 * it from the state and not from the promise. There is no loading action for either thunk.
 */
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

/** Stores a preference permanently. Never rejects. */
export const storeUserPreference =
  (key: string, value: Json): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    const preferences = UserPreferencesProvider.getInstance();
    try {
      await preferences.setPreference(key, value);
      // The provider only logs a failed write, so read the value back to check that it was stored.
      const storedValue = await preferences.getPreference(key);
      // Compares the JSON text, because a stored object or array may come back as a different
      // instance. The order of keys counts: {"a":1,"b":2} and {"b":2,"a":1} would be treated as
      // not stored.
      if (JSON.stringify(storedValue) !== JSON.stringify(value))
        throw new Error(`The preference ${key} was not stored`);
      dispatch(storeUserPreferenceSuccess(key, value));
    } catch (error) {
      // The mismatch error from above also ends up here, so a write that failed silently is
      // reported like one that threw.
      VKCoreLogger.getLogger().error('Failed to store a preference: ', error);
      dispatch(storeUserPreferenceError(key, error));
    }
  };

/** Loads a preference into the state. The values false, 0 and "" count as missing. Never rejects. */
export const getUserPreference =
  (key: string): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    try {
      // A missing value isn't an exception. It is reported with a plain text, while the catch
      // block below passes on whatever was thrown, so code that reads `error` must accept both.
      const value = await UserPreferencesProvider.getInstance().getPreference(key);
      dispatch(
        value ? fetchUserPreferenceSuccess(key, value) : fetchUserPreferenceError(key, `No Preference for key: ${key}`),
      );
    } catch (error) {
      VKCoreLogger.getLogger().error('Failed to read a preference: ', error);
      dispatch(fetchUserPreferenceError(key, error));
    }
  };
