import { logger } from '../logger.ts';

export interface BodyRecord {
  readonly text?: string;
  /** Fields of a form that the page creates itself. A field that is sent several times has a list of values. */
  readonly formData?: Readonly<Record<string, FormDataEntryValue | readonly FormDataEntryValue[]>>;
  readonly arrayBuffer?: ArrayBuffer;
  readonly blob?: Blob;
}

export type HeaderRecord = Readonly<Record<string, string>>;

/** A request in the format of the stores. */
export interface RequestRecord {
  readonly url: string;
  readonly method: string;
  readonly headers: HeaderRecord;
  readonly body: BodyRecord;
  readonly [option: string]: unknown;
}

/** A response in the format of the stores. */
export interface ResponseRecord {
  readonly status: number;
  readonly statusText: string;
  readonly headers: HeaderRecord;
  readonly body: BodyRecord;
  /** Refers to the resources of the body if they are stored separately. */
  readonly bodyAbstract?: string;
}

/** Headers with credentials, which are never stored. A replay has to add them again. */
export const secrets: readonly string[] = ['authorization', 'proxy-authorization', 'cookie'];

/**
 * Matches content types of texts. Doesn't match types that only contain "xml" in a parameter, such as a form's
 * boundary, or in a longer name, such as "openxmlformats".
 */
const textual = /^(?:text\/|[^;]*[/+](?:json|xml|javascript|x-www-form-urlencoded)\s*(?:;|$))/i;

const isTextual = (contentType: string | null | undefined) => textual.test(contentType ?? '');

/** Throws for invalid bytes instead of losing them, and keeps a byte order mark. */
const utf8 = new TextDecoder('utf-8', { fatal: true, ignoreBOM: true });

export function headersToJSON(headers: Headers): HeaderRecord {
  const record = Object.fromEntries([...headers].filter(([name]) => !secrets.includes(name)));
  if (record.date) return record;
  logger.log("Setting HTTP date header since it's null or not exposed");
  return { ...record, date: new Date().toUTCString() };
}

/** Reads text if the headers say so and it's valid UTF-8, otherwise bytes. No byte is lost in either case. */
async function readBody(message: Request | Response): Promise<BodyRecord> {
  const arrayBuffer = await message.arrayBuffer();
  if (isTextual(message.headers.get('content-type'))) {
    try {
      return { text: utf8.decode(arrayBuffer) };
    } catch {
      logger.log('Storing text as bytes, since it is not valid UTF-8');
    }
  }
  return arrayBuffer.byteLength > 0 ? { arrayBuffer } : {};
}

/**
 * Whether an earlier version has damaged the file. That version stored some files as text, with U+FFFD in place of
 * invalid bytes, and lost the bytes of others in stores that use JSON. Damaged files can't be repaired.
 */
export function isDamaged({ headers, body: { text = '', arrayBuffer } }: Pick<RequestRecord, 'headers' | 'body'>) {
  if (arrayBuffer && !(arrayBuffer instanceof ArrayBuffer)) return true;
  return text.includes('\uFFFD') && !isTextual(headers['content-type']);
}

/** The caller can still send the request, unless `_noClone` is set. */
export async function requestToJSON(
  request: Request,
  { _noClone: isConsumed = false }: { readonly _noClone?: boolean } = {},
): Promise<RequestRecord> {
  const { url, method, headers, credentials, mode, redirect } = request;
  return {
    url,
    method,
    credentials,
    // Only the browser itself can create a request in this mode.
    ...(mode !== 'navigate' && { mode }),
    redirect,
    headers: headersToJSON(headers),
    body: await readBody(isConsumed ? request : request.clone()),
  };
}

export async function responseToJSON(
  response: Response,
  { excludeBody = false }: { readonly excludeBody?: boolean } = {},
): Promise<ResponseRecord> {
  const { status, statusText, headers } = response;
  const body = excludeBody ? {} : await readBody(response.clone());
  return { status, statusText, headers: headersToJSON(headers), body };
}

function toForm(fields: NonNullable<BodyRecord['formData']>): FormData {
  const form = new FormData();
  for (const [name, values] of Object.entries(fields)) {
    for (const value of [values].flat()) form.append(name, value);
  }
  return form;
}

const bodyOf = ({ text, arrayBuffer, blob, formData }: BodyRecord): BodyInit | undefined =>
  text || arrayBuffer || blob || (formData && toForm(formData));

export async function requestFromJSON(record: RequestRecord): Promise<Request>;
export async function requestFromJSON(record: RequestRecord | undefined): Promise<Request | undefined>;
export async function requestFromJSON(record: RequestRecord | undefined): Promise<Request | undefined> {
  if (!record) return undefined;
  const { url, headers: stored, body: content, signal: _signal, ...options } = record;
  const headers = new Headers(stored);
  // The new form gets its own boundary.
  if (content.formData) headers.delete('content-type');
  const body = bodyOf(content);
  return new Request(url, { ...options, headers, ...(body && { body }) });
}

/** Statuses of responses without a body. */
const bodiless = [101, 204, 205, 304];

export async function responseFromJSON(record: ResponseRecord): Promise<Response> {
  const { status, statusText, headers, body } = record;
  return new Response(bodiless.includes(status) ? null : (bodyOf(body) ?? null), { status, statusText, headers });
}

/** Returns the same response with another body. */
export async function setResponsePayload(response: Response, payload: unknown): Promise<Response> {
  const { status, statusText } = response;
  const isBinary = payload instanceof Blob || payload instanceof ArrayBuffer;
  const headers = new Headers(response.headers);
  // These headers describe the old body.
  headers.delete('content-length');
  headers.delete('content-encoding');
  return new Response(isBinary ? payload : JSON.stringify(payload), { status, statusText, headers });
}

export function _cloneResponse(response: Response, { url }: { readonly url?: string } = {}): Response {
  const copy = response.clone();
  return url === undefined ? copy : Object.defineProperty(copy, 'url', { value: url });
}
