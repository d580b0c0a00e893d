import { hexToBytes } from '@noble/hashes/utils.js';
import { decodeBase64, encodeBlob } from '../../stores/base64.ts';

const nonceLength = 12;

const algorithm = (iv: BufferSource, place: string) => ({
  name: 'AES-GCM',
  iv,
  additionalData: new TextEncoder().encode(place),
});

/**
 * AES-GCM with one key. The `place` isn't secret: it binds encrypted data to where it's stored, so that it can't be
 * decrypted anywhere else.
 */
export class Cipher {
  private constructor(private readonly key: CryptoKey) {}

  static async of(hexKey: string): Promise<Cipher> {
    const bytes = new Uint8Array(hexToBytes(hexKey));
    return new Cipher(await crypto.subtle.importKey('raw', bytes, 'AES-GCM', false, ['encrypt', 'decrypt']));
  }

  async seal(plain: BufferSource, place: string): Promise<Blob> {
    const nonce = crypto.getRandomValues(new Uint8Array(nonceLength));
    return new Blob([nonce, await crypto.subtle.encrypt(algorithm(nonce, place), this.key, plain)]);
  }

  /** Rejects if the data was changed, or was encrypted with another key or for another place. */
  open(sealed: Uint8Array<ArrayBuffer>, place: string): Promise<ArrayBuffer> {
    const nonce = sealed.subarray(0, nonceLength);
    return crypto.subtle.decrypt(algorithm(nonce, place), this.key, sealed.subarray(nonceLength));
  }

  /** Returns Base64. */
  async sealText(text: string, place: string): Promise<string> {
    return encodeBlob(await this.seal(new TextEncoder().encode(text), place));
  }

  async openText(sealed: string, place: string): Promise<string> {
    return new TextDecoder().decode(await this.open(decodeBase64(sealed), place));
  }
}
