import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';

export const isName = (text: string): boolean => /^[A-Za-z_]\w*$/.test(text);

/** Names cannot be quoted, so anything else in their place is refused. */
export function toName(text: string): string {
  if (isName(text)) return text;
  throw new VKCoreError(VKCoreErrorCode.INVALID_REQUEST, `${JSON.stringify(text)} is no GraphQL name`);
}

/** A value as a query holds it, which no content of it can end. GraphQL reads the escapes of JSON. */
export function toLiteral(value: unknown): string {
  const isBare = typeof value === 'boolean' || Number.isFinite(value) || value === null;
  return isBare ? String(value) : JSON.stringify(String(value));
}
