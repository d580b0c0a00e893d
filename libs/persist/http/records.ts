import { logger } from '../logger.ts';

export interface BodyRecord {
  readonly text?: string;
  /** Fields of a form that the page puts together itself. A field that is sent several times has a list. */
  readonly formData?: Readonly<Record<string, FormDataEntryValue | readonly FormDataEntryValue[]>>;
  readonly arrayBuffer?: ArrayBuffer;
  readonly blob?: Blob;
}

export type HeaderRecord = Readonly<Record<string, string>>;

/** A request as a store keeps it. */
export interface RequestRecord {
  readonly url: string;
  readonly method: string;
  readonly headers: HeaderRecord;
  readonly body: BodyRecord;
  readonly [option: string]: unknown;
}

/** A response as a store keeps it. */
export interface ResponseRecord {
  readonly status: number;
  readonly statusText: string;
  readonly headers: HeaderRecord;
  readonly body: BodyRecord;
  /** Where the resources of the body are kept instead. */
  readonly bodyAbstract?: string;
}

/** What proves who the user is stays out of the stores. A replay adds it again. */
export const secrets: readonly string[] = ['authorization', 'proxy-authorization', 'cookie'];

/** Parameters don't count: the boundary of a form can have any letters in it. Nor do names such as "openxmlformats". */
const textual = /^(?:text\/|[^;]*[/+](?:json|xml|javascript|x-www-form-urlencoded)\s*(?:;|$))/i;

const isTextual = (contentType: string | null | undefined) => textual.test(contentType ?? '');

/** Fails rather than to lose a byte, and keeps a byte order mark. */
const utf8 = new TextDecoder('utf-8', { fatal: true, ignoreBOM: true });

export function headersToJSON(headers: Headers): HeaderRecord {
  const record = Object.fromEntries([...headers].filter(([name]) => !secrets.includes(name)));
  if (record.date) return record;
  logger.log("Setting HTTP date header since it's null or not exposed");
  return { ...record, date: new Date().toUTCString() };
}

/** Text where the headers say so and it is text in UTF-8, else bytes. Either way the same bytes come back. */
async function readBody(message: Request | Response): Promise<BodyRecord> {
  const arrayBuffer = await message.arrayBuffer();
  if (isTextual(message.headers.get('content-type'))) {
    try {
      return { text: utf8.decode(arrayBuffer) };
    } catch {
      logger.log('A text is kept as bytes, since it is not in UTF-8');
    }
  }
  return arrayBuffer.byteLength > 0 ? { arrayBuffer } : {};
}

/**
 * Earlier releases kept some files as text, with U+FFFD in the place of what is none, and lost the bytes in stores of
 * JSON. Such a file can't be mended.
 */
export function isSpoilt({ headers, body: { text = '', arrayBuffer } }: Pick<RequestRecord, 'headers' | 'body'>) {
  if (arrayBuffer && !(arrayBuffer instanceof ArrayBuffer)) return true;
  return text.includes('\uFFFD') && !isTextual(headers['content-type']);
}

/** The caller can still send the request, unless he doesn't want a copy to be read. */
export async function requestToJSON(
  request: Request,
  { _noClone: isConsumed = false }: { readonly _noClone?: boolean } = {},
): Promise<RequestRecord> {
  const { url, method, headers, credentials, mode, redirect } = request;
  return {
    url,
    method,
    credentials,
    // A request can't be made in this mode, only by the browser itself.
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
  // The new form gets a boundary of its own.
  if (content.formData) headers.delete('content-type');
  const body = bodyOf(content);
  return new Request(url, { ...options, headers, ...(body && { body }) });
}

/** Statuses whose responses have no body. */
const bodiless = [101, 204, 205, 304];

export async function responseFromJSON(record: ResponseRecord): Promise<Response> {
  const { status, statusText, headers, body } = record;
  return new Response(bodiless.includes(status) ? null : (bodyOf(body) ?? null), { status, statusText, headers });
}

/** The same response with another body. */
export async function setResponsePayload(response: Response, payload: unknown): Promise<Response> {
  const { status, statusText } = response;
  const isBinary = payload instanceof Blob || payload instanceof ArrayBuffer;
  const headers = new Headers(response.headers);
  // They told about the former body.
  headers.delete('content-length');
  headers.delete('content-encoding');
  return new Response(isBinary ? payload : JSON.stringify(payload), { status, statusText, headers });
}

export function _cloneResponse(response: Response, { url }: { readonly url?: string } = {}): Response {
  const copy = response.clone();
  return url === undefined ? copy : Object.defineProperty(copy, 'url', { value: url });
}
