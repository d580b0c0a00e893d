/*
 * Keeps all preferences as one object under a single key of the local store. Nothing is held in
 * memory here: each read gets the object from the store, and each change writes it back whole.
 */
import type { Json } from 'platform';
import { Constants } from '../../constants/index.ts';
import { isObject } from '../../runtime/isObject.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';

type Preferences = Readonly<Record<string, Json>>;

const isPreferences = (value: Json): value is Preferences => isObject(value);

/** The user's choices on screens, such as hidden cards and sort orders. They can be read synchronously. */
export class LocalStoreUserPreferencesProvider {
  static getInstance(): LocalStoreUserPreferencesProvider {
    return Runtime.current.get(LocalStoreUserPreferencesProvider);
  }

  getPreferences(): Preferences {
    const preferences = this.#store.get(Constants.USER_PREFERENCES_KEY);
    // Before the first change, or if the stored value isn't an object, there are no preferences.
    // Callers can therefore spread or index the result without a check.
    return isPreferences(preferences) ? preferences : {};
  }

  /**
   * Replaces the whole object, so preferences missing from the argument are lost. `setPreference`
   * keeps the others by copying them first.
   */
  updatePreferences(preferences: Preferences): void {
    this.#store.set(Constants.USER_PREFERENCES_KEY, preferences);
  }

  setPreference(key: string, value: Json): void {
    this.updatePreferences({ ...this.getPreferences(), [key]: value });
  }

  getPreference(key: string): Json | undefined {
    return this.getPreferences()[key];
  }

  flush(): void {
    this.#store.delete(Constants.USER_PREFERENCES_KEY);
  }

  get #store() {
    return WebStoreFactory.getLocalStore();
  }
}
