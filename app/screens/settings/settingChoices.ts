/*
 * Holds the state behind the buttons and switches of the settings. Choices of one group write
 * their id to a shared observable, so selecting one deselects the rest. A plain switch flips in
 * memory only, while a preference switch loads its value with `read` and writes each toggle back
 * to the user's preferences.
 */
import { type Observable, observable } from 'kxs/kxobservable';
import { services } from 'vkcore';
import type { say } from '../../i18n/settings.ts';
import type { KeyOf } from '../../i18n/translate.ts';

/** One of several buttons, only one of which is selected. */
export class Choice {
  constructor(
    readonly chosen: Observable<string>,
    readonly id: string,
    readonly label: KeyOf<typeof say>,
  ) {}

  readonly choose = (): void => {
    this.chosen.value = this.id;
  };
}

export class Switch<Name extends string = string> {
  readonly isOn = observable(false);

  constructor(readonly name: Name) {}

  readonly toggle = (): void => {
    this.isOn.value = !this.isOn.value;
  };
}

/** A switch that is stored as "true" or "false" in the user's preferences. */
export class PreferenceSwitch {
  readonly isOn = observable(false);
  /** True if the company offers this feature. */
  readonly isOffered = observable(false);

  constructor(
    private readonly key: string,
    private readonly checkIsOffered: () => boolean | Promise<boolean>,
    private readonly fallback: 'true' | 'false',
    private readonly onStored?: () => Promise<void>,
  ) {}

  async read(): Promise<void> {
    this.isOffered.value = await this.checkIsOffered();
    const value = await services.UserPreferencesProvider.getInstance().getPreference(this.key);
    // `String` makes a stored boolean true and the text "true" equal. A missing value takes the
    // fallback, and any other stored value turns the switch off.
    this.isOn.value = String(value ?? this.fallback) === 'true';
  }

  readonly toggle = (): void => {
    this.isOn.value = !this.isOn.value;
    // The switch has already flipped when the write starts. `onStored` runs only once the write
    // has succeeded.
    void services.UserPreferencesProvider.getInstance()
      .setPreference(this.key, String(this.isOn.value))
      .then(this.onStored);
  };
}

const logLevels = [
  ['none', 'settings.LOG_NONE'],
  ['error', 'settings.LOG_ERROR'],
  ['warn', 'settings.LOG_WARN'],
  ['info', 'settings.LOG_INFO'],
  ['trace', 'settings.LOG_TRACE'],
] as const;

export const createLogLevels = (chosen: Observable<string>): readonly Choice[] =>
  logLevels.map(([name, label]) => new Choice(chosen, name, label));
