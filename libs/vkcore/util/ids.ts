export function generateUID(): string {
  return crypto.randomUUID();
}
