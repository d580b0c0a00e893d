/** Returns text that can't be decoded unchanged, since users may have mistyped the address. */
export function decodePart(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
