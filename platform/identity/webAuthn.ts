/*
 * Recognizes the user through a WebAuthn credential that belongs to this device. Registering
 * creates the credential and returns its ID as Base64 text, which verification needs later to ask
 * for the same one. Verification returns no value: resolving means success, and a refusal rejects.
 */
import type { BiometricSensor } from './local.ts';

const fromBase64 = (text: string) => Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
/**
 * Passes each byte as a separate argument, which suits short input such as a credential ID.
 */
const toBase64 = (buffer: ArrayBuffer) => btoa(String.fromCharCode(...new Uint8Array(buffer)));
const random = () => crypto.getRandomValues(new Uint8Array(32));

/**
 * The device's own way to recognize its user. Browsers offer it only to pages with a host name, not with an IP address.
 */
export class WebAuthnSensor implements BiometricSensor {
  async enrolled(): Promise<readonly 'biometric'[]> {
    // Browsers leave this class out on pages without a secure connection, where the call below
    // would throw.
    if (!('PublicKeyCredential' in window)) return [];
    // Browsers don't distinguish fingers from faces.
    return (await PublicKeyCredential.isUserVerifyingPlatformAuthenticatorAvailable()) ? ['biometric'] : [];
  }

  async register(): Promise<string> {
    const credential = await navigator.credentials.create({
      publicKey: {
        challenge: random(),
        rp: { name: document.title },
        user: { id: random(), name: document.title, displayName: document.title },
        pubKeyCredParams: [
          { type: 'public-key', alg: -7 },
          { type: 'public-key', alg: -257 },
        ],
        authenticatorSelection: { authenticatorAttachment: 'platform', userVerification: 'required' },
      },
    });
    // The declared result is a general credential or null, and neither has a rawId.
    if (!(credential instanceof PublicKeyCredential)) throw new Error('The device did not register its user');
    return toBase64(credential.rawId);
  }

  async verify(registration: string): Promise<void> {
    const credential = await navigator.credentials.get({
      publicKey: {
        challenge: random(),
        allowCredentials: [{ type: 'public-key', id: fromBase64(registration), transports: ['internal'] }],
        userVerification: 'required',
      },
    });
    if (!credential) throw new Error('The device did not recognize its user');
  }
}
