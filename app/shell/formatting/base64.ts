/**
 * Converts text to Base64 and back by way of its UTF-8 bytes, because `btoa` accepts only
 * characters up to code 255.
 */
export function encodeBase64(text: string): string {
  const bytes = new TextEncoder().encode(text);
  return btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));
}

export function decodeToBytes(text: string): Uint8Array<ArrayBuffer> {
  const characters = atob(text);
  const bytes = new Uint8Array(characters.length);
  for (let at = 0; at < bytes.length; at++) bytes[at] = characters.charCodeAt(at);
  return bytes;
}

/** Returns the text unchanged if it isn't encoded. */
export function decodeBase64(text: string): string {
  try {
    // With `fatal`, bytes that aren't valid UTF-8 throw, too, instead of becoming replacement
    // characters.
    return new TextDecoder('utf-8', { fatal: true }).decode(decodeToBytes(text));
  } catch {
    return text;
  }
}
