/** A new identifier that no other record has. */
export function generateUID(): string {
  return crypto.randomUUID();
}
