import { observable } from 'kxs/kxobservable';
import type { ChallengeHandler, PinAnswer, PinChallengeCallback } from 'platform';
import type { BiometricType } from '../../../auth/biometrics.ts';
import { LoginService } from '../../../auth/loginService.ts';
import { errorCodeOf } from '../../../auth/signInError.ts';
import { say } from '../../../i18n/login.ts';
import { logGesture } from '../../../shell/userActionLog.ts';
import { Constants, VKErrors } from '../../../vocabulary/index.ts';
import type LoginViewModel from '../viewModel.ts';

type PinEvent = CustomEvent<string>;

/** Offers to set up a PIN and biometric sign-in, and asks for the PIN at later sign-ins. */
export class PinViews {
  readonly isPinMismatch = observable(false);
  readonly biometricType = observable<BiometricType | typeof Constants.BIOMETRIC>(Constants.BIOMETRIC);

  readonly #service = LoginService.getInstance();
  #pin = '';
  #handler: ChallengeHandler<PinAnswer> | undefined;

  constructor(
    private readonly screen: LoginViewModel,
    private readonly fail: (operation: string, error: unknown) => void,
  ) {}

  /** Name of the biometric method, for use in a sentence. */
  get biometricName(): string {
    return say(`login.${this.biometricType.value}_NAME`);
  }

  /** Returns whether the phone can recognize its owner by fingerprint or face. */
  async findBiometric(): Promise<boolean> {
    const isActive = await this.#service.doesDeviceHasActiveBiometric();
    this.biometricType.value = (isActive && this.#service.getBiometricType()) || Constants.BIOMETRIC;
    return isActive;
  }

  async checkLocalAuthSetup(): Promise<void> {
    if (await this.findBiometric()) this.screen.changeCurrentView('localAuthSetup');
    else this.screen._triggerLoginComplete();
  }

  readonly doLocalAuthSetup = (): void => {
    logGesture(Constants.LOGIN_DO_LOCAL_AUTH_SETUP);
    this.#pin = '';
    this.isPinMismatch.value = false;
    this.screen.changeCurrentView('setupPin');
  };

  /** Stores the decision, or the app would ask at every start. Users can still set up a PIN in the settings. */
  readonly skipLocalAuthSetup = async (): Promise<void> => {
    logGesture(Constants.LOGIN_SKIP_LOCAL_AUTH_SETUP);
    await this.#service.declineLocalAuth();
    this.screen._triggerLoginComplete();
  };

  readonly onPinSetup = ({ detail }: PinEvent): void => {
    logGesture(Constants.LOGIN_SETUP_PIN);
    this.#pin = detail;
    this.screen.changeCurrentView('confirmPin');
  };

  readonly onPinConfirm = async ({ detail }: PinEvent): Promise<void> => {
    logGesture(Constants.LOGIN_CONFIRM_PIN);
    this.isPinMismatch.value = detail !== this.#pin;
    if (this.isPinMismatch.value) return;
    this.screen.changeCurrentView('loading');
    try {
      await this.#service.enableBiometric(this._pinChallengeCallback);
      this.screen.changeCurrentView('setupComplete');
    } catch (error) {
      // The user is signed in already. They can try again or continue without a PIN.
      if (errorCodeOf(error) === VKErrors.AUTH_CANCELLED) this.screen.changeCurrentView('localAuthSetup');
      else this.fail('onPinConfirm', error);
    } finally {
      this.#pin = '';
    }
  };

  readonly finishSetup = (): void => this.screen._triggerLoginComplete();

  readonly _pinChallengeCallback: PinChallengeCallback = ({ type, error }, handler) => {
    if (type === Constants.CHALLENGE_SET_PIN) {
      handler.submit({ pin: this.#pin });
      return;
    }
    this.#handler = handler;
    this.isPinMismatch.value = error !== undefined;
    this.screen.changeCurrentView('loginPin');
  };

  readonly submitPin = ({ detail }: PinEvent): void => {
    logGesture(Constants.LOGIN_WITH_PIN);
    this.screen.changeCurrentView('loading');
    this.#handler?.submit({ pin: detail });
  };

  readonly cancelPin = (): void => this.#handler?.cancel();
}
