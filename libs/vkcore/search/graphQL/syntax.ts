import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';

export const isName = (text: string): boolean => /^[A-Za-z_]\w*$/.test(text);

/** Names can't be quoted, so any text that isn't a valid name must be refused. */
export function toName(text: string): string {
  if (isName(text)) return text;
  throw new VKCoreError(VKCoreErrorCode.INVALID_REQUEST, `${JSON.stringify(text)} is not a valid GraphQL name`);
}

/** Formats a value for a query, so that its content can't end the literal. GraphQL uses the same escapes as JSON. */
export function toLiteral(value: unknown): string {
  const isBare = typeof value === 'boolean' || Number.isFinite(value) || value === null;
  return isBare ? String(value) : JSON.stringify(String(value));
}
