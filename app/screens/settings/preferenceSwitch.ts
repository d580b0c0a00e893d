import { observable } from 'kxs/kxobservable';
import { services } from 'vkcore';

/** Keeps "true" or "false" under a key of the preferences. */
export class PreferenceSwitch {
  readonly isOn = observable(false);
  /** Whether the company offers at all what is switched here. */
  readonly isOffered = observable(false);

  constructor(
    private readonly key: string,
    private readonly isOfferedNow: () => boolean | Promise<boolean>,
    private readonly fallback: 'true' | 'false',
    private readonly onStored?: () => Promise<void>,
  ) {}

  async read(): Promise<void> {
    this.isOffered.value = await this.isOfferedNow();
    const value = await services.UserPreferencesProvider.getInstance().getPreference(this.key);
    this.isOn.value = String(value ?? this.fallback) === 'true';
  }

  readonly toggle = (): void => {
    this.isOn.value = !this.isOn.value;
    void services.UserPreferencesProvider.getInstance()
      .setPreference(this.key, String(this.isOn.value))
      .then(this.onStored);
  };
}
