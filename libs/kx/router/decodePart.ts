/** Decodes a part of an address. Returns the text unchanged if that fails, since users may have mistyped it. */
export function decodePart(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
