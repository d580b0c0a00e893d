import type { Keychain } from '../storage/keychain.ts';
import { askUser } from './challenge.ts';
import {
  type AuthenticatorType,
  IdentityError,
  type IdentityHeaders,
  identityErrorCodes,
  type LocalAuthenticators,
  type LocalAuthProperties,
  type LocalIdentityFlow,
  type PinAnswer,
  type PinChallengeType,
} from './index.ts';
import { PinLock } from './pin.ts';

/** The phone's sensor that recognizes a finger or a face. */
export interface BiometricSensor {
  /** Returns which of "biometric" and "fingerprint" the user has set up. */
  enrolled(): Promise<readonly ('biometric' | 'fingerprint')[]>;
  /** Returns the registration by which `verify` recognizes this user. Rejects if they refuse. */
  register(): Promise<string>;
  /** Rejects unless it's the same person. */
  verify(registration: string): Promise<void>;
}

const key = 'biometric';

export class LocalFlow implements LocalIdentityFlow, LocalAuthenticators {
  readonly #pin: PinLock;
  #isSignedIn = false;

  constructor(
    private readonly properties: LocalAuthProperties,
    private readonly keychain: Keychain,
    private readonly sensor: BiometricSensor,
  ) {
    this.#pin = new PinLock(keychain, properties.appName);
  }

  /** Tries the finger or face first, then asks for the PIN. */
  async login(): Promise<void> {
    const registration = await this.#registration();
    if (registration && (await this.#isRecognised(registration))) this.#isSignedIn = true;
    else await this.#askForPin('Login');
  }

  async logout(): Promise<void> {
    this.#isSignedIn = false;
  }

  async isAuthenticated(): Promise<boolean> {
    return this.#isSignedIn;
  }

  async getHeaders(extra: IdentityHeaders): Promise<IdentityHeaders> {
    return extra;
  }

  getManager(): LocalAuthenticators {
    return this;
  }

  async enable(type: AuthenticatorType): Promise<void> {
    if (type === 'PIN') {
      const { pin } = await askUser(this.properties.challenge, { type: 'SetPin' });
      await this.#pin.set(pin);
      this.#isSignedIn = true;
      return;
    }
    await this.#confirmUser();
    const registration = await this.sensor.register().catch((cause) => {
      throw new IdentityError('cancelled', 'The phone did not register its user', { cause });
    });
    await this.keychain.set(key, this.properties.appName, registration);
  }

  async disable(type: AuthenticatorType): Promise<void> {
    await this.#confirmUser();
    if (type === 'PIN') await this.#pin.remove();
    else await this.keychain.remove(key, this.properties.appName);
  }

  async getEnabled(): Promise<readonly AuthenticatorType[]> {
    return [
      ...((await this.#pin.isSet()) ? (['PIN'] as const) : []),
      ...((await this.#registration()) ? (['Biometric'] as const) : []),
    ];
  }

  async changePin(): Promise<void> {
    const { newPin } = await this.#askForPin('ChangePin');
    if (newPin) await this.#pin.set(newPin);
  }

  async forget(): Promise<void> {
    await this.#pin.remove();
    await this.keychain.remove(key, this.properties.appName);
  }

  /**
   * Asks for the PIN unless the user has just signed in, so that nobody else can change how the phone recognizes its
   * owner.
   */
  async #confirmUser(): Promise<void> {
    if (!this.#isSignedIn && (await this.#pin.isSet())) await this.#askForPin('Login');
  }

  async #askForPin(type: PinChallengeType): Promise<PinAnswer> {
    if (!(await this.#pin.isSet())) throw new IdentityError('internal', 'There is no PIN');
    let error: { readonly errorCode: string } | undefined;
    for (let attempt = 0; attempt < this.properties.maxLoginAttempts; attempt++) {
      const answer = await askUser(this.properties.challenge, { type, ...(error && { error }) });
      if (await this.#pin.verify(answer.pin)) {
        this.#isSignedIn = true;
        return answer;
      }
      error = { errorCode: identityErrorCodes.wrongPin };
    }
    throw new IdentityError('wrongPin', 'The PIN was wrong too often');
  }

  #registration(): Promise<string | undefined> {
    return this.keychain.get(key, this.properties.appName);
  }

  async #isRecognised(registration: string): Promise<boolean> {
    try {
      if ((await this.sensor.enrolled()).length === 0) return false;
      await this.sensor.verify(registration);
      return true;
    } catch {
      // The PIN is the fallback, for example for users with a cut in their finger.
      return false;
    }
  }
}
