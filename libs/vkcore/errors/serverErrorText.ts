import { isObject } from '../runtime/isObject.ts';
import { RestError } from './restError.ts';
import type { RestResponse } from './restResponse.ts';

function parsed(data: unknown): unknown {
  if (typeof data !== 'string') return data;
  try {
    return JSON.parse(data);
  } catch {
    return undefined;
  }
}

function detailsOf(body: unknown): readonly Readonly<Record<string, unknown>>[] {
  const details = isObject(body) ? body['o:errorDetails'] : undefined;
  return Array.isArray(details) ? details.filter(isObject) : [];
}

/** Returns the message of a failed response: the server's details, or the status text if there are none. */
export function getErrorMessage(response: RestResponse): string {
  const [first] = detailsOf(parsed(response.data));
  if (!first?.detail) return response.statusText;
  const code = first['o:errorCode'];
  return code ? `Error Code: [${code}] - ${first.detail}` : String(first.detail);
}

/**
 * Returns the plain sentence with which some servers reject values. Empty for longer texts, which are meant for
 * developers.
 */
function sentenceOf({ status, headers, data }: RestResponse): string {
  const isPlain = [400, 422].includes(status) && headers['content-type']?.startsWith('text/plain');
  return isPlain && typeof data === 'string' && data.length <= 300 ? data.trim() : '';
}

/** Returns all details that the server sent about a failure. Empty if it sent only a status, or didn't answer. */
export function findServerText(error: unknown): string {
  const response = error instanceof RestError ? error.restResponse : undefined;
  const body = parsed(response?.data);
  const titleAndStatus = isObject(body) ? [body.title, body.status].filter(Boolean) : [];
  const lines = detailsOf(body)
    .map(({ detail, title }) => detail || (title && [...titleAndStatus, title].join(' - ')))
    .filter(Boolean);
  return lines.join('\n') || (response && body === undefined ? sentenceOf(response) : '');
}

/** Returns the server's details, or the error's own text if there are none. */
export const extractServerErrorTextFromError = (error: unknown): string => findServerText(error) || String(error ?? '');
