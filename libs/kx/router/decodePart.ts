/** An address that can't be decoded is somebody's typing, and no reason to fail. */
export function decodePart(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
