/** A stored value again; null for none. */
export function decodeJSON(text: string | null | undefined): unknown {
  return text ? JSON.parse(text) : null;
}
