import { getRequestHandler } from '../../definition/serverAnswers.ts';
import { RestError } from '../../errors/restError.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { restChecked } from '../../log/restResponseCheck.ts';
import type { ResourceTypeDefinition } from '../../model/resourceTypeDefinition.ts';
import { toRestQuery } from '../../model/restQuery.ts';
import type { RecordValues } from '../../util/values.ts';
import { type ListPart, toListPart } from '../remote/listRange.ts';
import { writeReasons } from '../updaters/writeReasons.ts';
import { isUnanswered, throwUnanswered, wasNotProcessed } from './serverWrites.ts';

/**
 * The server may have received a write in an earlier attempt, and can't look it up. The user decides whether to send it
 * again.
 */
export class UnsureWriteError extends VKCoreError {
  constructor(cause?: unknown) {
    super(VKCoreErrorCode.CONFLICT, writeReasons.current.sentBefore(), cause);
  }
}

/** The server failed to look up a write, but may succeed next time. Until then, the write counts as unanswered. */
export class FailedLookupError extends RestError {
  constructor(cause?: unknown) {
    super(VKCoreErrorCode.NETWORK_UNKOWN_ERROR, writeReasons.current.sentBefore(), cause);
  }
}

/**
 * Returns an error handler for callers that continue with `fallback` if the server can never tell whether it has a
 * write.
 */
export const ifUnsure =
  <T>(fallback: T) =>
  (error: unknown): T => {
    if (error instanceof UnsureWriteError) return fallback;
    throw error;
  };

/** Error codes of servers that can't look up writes at all. */
const lookupUnsupportedCodes: readonly unknown[] = [
  VKCoreErrorCode.BAD_REQUEST,
  VKCoreErrorCode.FORBIDDEN,
  VKCoreErrorCode.METHOD_NOT_ALLOWED,
  VKCoreErrorCode.NOT_IMPLEMENTED,
];

/** Returns the records whose attribute has one of the values. */
export function findByValues(
  address: string,
  { attributes }: ResourceTypeDefinition,
  name: string,
  values: readonly (string | number)[],
  fields: readonly string[],
  limit: number,
  signal: AbortSignal | undefined,
): Promise<ListPart<RecordValues>> {
  const operator = values.length > 1 ? 'in' : 'equals';
  const condition = { operator, value: values.join(','), conjunction: undefined };
  const query = encodeURIComponent(toRestQuery(new Map([[name, condition]]), attributes));
  return fetchList(`${address}?q=${query}&fields=${fields.join(',')}&links=self&limit=${limit}`, 0, signal);
}

export async function fetchList(
  url: string,
  offset: number,
  signal: AbortSignal | undefined,
): Promise<ListPart<RecordValues>> {
  const handler = await getRequestHandler(signal);
  const { data } = await restChecked(() => handler.get(url))().catch(throwLookupFailure);
  const part = toListPart(data, offset);
  if (!part) throw new FailedLookupError();
  return part;
}

function throwLookupFailure(error: unknown): never {
  if (wasNotProcessed(error) || isUnanswered(error)) return stayUnanswered(error);
  throw lookupUnsupportedCodes.includes(Object(error).errorCode)
    ? new UnsureWriteError(error)
    : new FailedLookupError(error);
}

/**
 * The server may have the write, so it must stay unanswered when a lookup fails. If it counted as rejected, the user's
 * next changes would be merged into it, and would count as saved with it.
 */
export function stayUnanswered(error: unknown): never {
  if (wasNotProcessed(error)) throw error;
  return throwUnanswered(error);
}
