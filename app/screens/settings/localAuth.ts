/*
 * Turns biometric sign-in on and off and removes the PIN. Each change runs through `#change`,
 * which gives the login service a callback for PIN challenges. The callback keeps the handler of
 * the challenge and asks the screen for a PIN view, whose events then answer that handler through
 * `#submit`. The entered PIN is kept until the change ends, so that a second challenge in the same
 * change needs no new input.
 */
import { observable } from 'kxs/kxobservable';
import type { ChallengeHandler, PinAnswer, PinChallengeCallback } from 'platform';
import { services, util } from 'vkcore';
import type { BiometricType } from '../../auth/biometrics.ts';
import { LoginService } from '../../auth/loginService.ts';
import { errorCodeOf } from '../../auth/signInError.ts';
import { showAlert } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/settings.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { Constants, VKErrors } from '../../vocabulary/index.ts';
import '../../kestrix-composites/kx-vkm/pin-input/index.ts';

type PinEvent = CustomEvent<string>;

/**
 * A new PIN goes through 'setPin' and then 'confirmPin'. An existing one is asked for with
 * 'loginPin'.
 */
export type PinView = 'setPin' | 'confirmPin' | 'loginPin';

/** The settings screen, which shows the views for entering a PIN. */
export interface PinScreen {
  show(view: PinView | 'loading' | 'system'): void;
}

/** Lets users turn biometric sign-in on and off. */
export class LocalAuth {
  readonly isBiometricEnabled = observable(false);
  readonly showBiometricOption = observable(false);
  /**
   * Stays at the general value until `read` finds a type. The value is also part of text keys, so
   * a new type needs its own texts.
   */
  readonly biometricType = observable<BiometricType | typeof Constants.BIOMETRIC>(Constants.BIOMETRIC);
  readonly isPinMismatch = observable(false);

  readonly #service = LoginService.getInstance();
  #challengeHandler: ChallengeHandler<PinAnswer> | undefined;
  /** The PIN that the user has just entered, in case the same change asks for it again. */
  #pin = '';

  constructor(private readonly screen: PinScreen) {}

  /** Name of the biometric method, for use in a sentence. */
  get biometricName(): string {
    return say(`settings.${this.biometricType.value}_NAME`);
  }

  async read(): Promise<void> {
    const isEnabled = (await this.#readSetup()) === Constants.LOCAL_AUTH_SETUP_COMPLETED;
    this.isBiometricEnabled.value = isEnabled;
    // Off the device the service isn't asked, and only a completed setup can show the option.
    const isEnrolled = util.Utility.isOnDevice() && (await this.#service.doesDeviceHasActiveBiometric());
    // Stays visible if the phone has no fingerprints any more, because only this switch can turn off the PIN.
    this.showBiometricOption.value = isEnrolled || isEnabled;
    this.biometricType.value = this.#service.getBiometricType() ?? Constants.BIOMETRIC;
  }

  readonly onBiometricToggle = async (): Promise<void> => {
    const shouldEnable = !this.isBiometricEnabled.value;
    logGesture(Constants.SETTINGS_TOGGLE_BIOMETRIC_ENABLED, Constants.ROUTER_STATE_SETTINGS);
    // Switches at once, before the service has agreed. The catch block sets it back if the change
    // fails or is cancelled.
    this.isBiometricEnabled.value = shouldEnable;
    try {
      await this.#change((challenge) =>
        shouldEnable ? this.#service.enableBiometric(challenge) : this.#service.disableBiometric(challenge),
      );
    } catch (error) {
      this.isBiometricEnabled.value = !shouldEnable;
      const code = errorCodeOf(error);
      const change = shouldEnable ? Constants.ENABLE : Constants.DISABLE;
      // Too many wrong PINs get their own message. A cancelled challenge gets none, because the
      // user ended it.
      if (code === VKErrors.AUTH_FAILED) this.showTooManyAttempts();
      else if (code !== VKErrors.AUTH_CANCELLED) {
        showAlert({ message: say(`settings.COULD_NOT_${change}_${this.biometricType.value}`) });
      }
    }
    // Reached after success and failure alike, so the PIN or loading view doesn't stay open.
    this.screen.show('system');
  };

  /** Removes the PIN and biometric sign-in, after the user has entered the PIN. */
  async forget(): Promise<void> {
    const setup = await this.#readSetup();
    // Nothing was ever set up, so the user isn't asked for a PIN.
    if (setup === undefined) return;
    // Both steps share one change, so the PIN entered for the first can answer the challenge of
    // the second. Errors, including a cancelled challenge, go to the caller.
    await this.#change(async (challenge) => {
      if (setup === Constants.LOCAL_AUTH_SETUP_COMPLETED) await this.#service.disableBiometric(challenge);
      await this.#service.disablePin(challenge);
    });
  }

  showTooManyAttempts(): void {
    showAlert({ message: say('settings.TOO_MANY_PIN_ATTEMPTS') });
  }

  cancelChallenge(): void {
    this.#challengeHandler?.cancel();
  }

  readonly onPinSetup = ({ detail }: PinEvent): void => {
    logGesture(Constants.SETTINGS_SETUP_PIN);
    this.#pin = detail;
    this.isPinMismatch.value = false;
    this.screen.show('confirmPin');
  };

  readonly onPinConfirm = ({ detail }: PinEvent): void => {
    logGesture(Constants.SETTINGS_CONFIRM_PIN);
    // After '1234', confirming with '1243' sets the flag and submits nothing. The first PIN is
    // kept, so the user can try to confirm again.
    this.isPinMismatch.value = detail !== this.#pin;
    if (!this.isPinMismatch.value) this.#submit(detail);
  };

  readonly onPinLogin = ({ detail }: PinEvent): void => {
    logGesture(Constants.SETTINGS_PIN_LOGIN);
    this.#submit(detail);
  };

  async #change(change: (challenge: PinChallengeCallback) => Promise<void>): Promise<void> {
    this.isPinMismatch.value = false;
    try {
      await change(this.#handleChallenge);
    } finally {
      // Also runs after a failure. The next change must ask for the PIN again, and
      // `cancelChallenge` must not reach a handler that is finished.
      this.#pin = '';
      this.#challengeHandler = undefined;
    }
  }

  /**
   * Answers with the kept PIN only if the challenge carries no error. An error means that the last
   * answer was refused, so sending the same PIN again would only repeat it; the user is asked
   * instead, with the mismatch shown.
   */
  readonly #handleChallenge: PinChallengeCallback = ({ type, error }, handler) => {
    this.#challengeHandler = handler;
    if (type === Constants.CHALLENGE_SET_PIN) {
      this.screen.show('setPin');
    } else if (this.#pin && !error) {
      handler.submit({ pin: this.#pin });
    } else {
      this.isPinMismatch.value = error !== undefined;
      this.screen.show('loginPin');
    }
  };

  #submit(pin: string): void {
    // Kept before submitting, because the answer may lead straight to another challenge that needs
    // it.
    this.#pin = pin;
    this.screen.show('loading');
    this.#challengeHandler?.submit({ pin });
  }

  #readSetup(): Promise<unknown> {
    return services.UserPreferencesProvider.getInstance().getPreference(Constants.IS_LOCAL_AUTH_SETUP_DONE);
  }
}
