import { type Fields, isObject, setValue } from './paths.ts';

/** Binary data as the database stores it with a document. */
export interface Attachment {
  readonly content_type: string;
  readonly data: Blob;
}

/** Path of the attachment if the whole value is binary. */
const ROOT = 'rootpath';
/** Type of attachments that were an `ArrayBuffer`. */
const BUFFER = 'binary';
/** Type of attachments that were a blob without a type. */
const UNTYPED = 'application/octet-stream';

export const isBytes = (value: unknown): value is Blob | ArrayBuffer =>
  value instanceof Blob || value instanceof ArrayBuffer;

function toAttachment(bytes: Blob | ArrayBuffer): Attachment {
  return bytes instanceof Blob
    ? { content_type: bytes.type || UNTYPED, data: bytes }
    : { content_type: BUFFER, data: new Blob([bytes], { type: BUFFER }) };
}

async function fromAttachment(type: string, data: Blob): Promise<Blob | ArrayBuffer> {
  return type === BUFFER ? data.arrayBuffer() : data.slice(0, data.size, type === UNTYPED ? '' : type);
}

export interface SeparatedValue {
  readonly value: unknown;
  readonly attachments: Readonly<Record<string, Attachment>>;
}

/** Moves binary data from a value into attachments, by path. Binary data in lists stays where it is. */
export function separateBytes(value: unknown): SeparatedValue {
  if (isBytes(value)) return { value: null, attachments: { [ROOT]: toAttachment(value) } };
  const attachments: Record<string, Attachment> = {};
  const copy = (source: Fields, path: string): Fields =>
    Object.fromEntries(
      Object.entries(source).map(([name, inner]) => {
        const innerPath = `${path}${name}`;
        if (isBytes(inner)) {
          attachments[innerPath] = toAttachment(inner);
          return [name, null];
        }
        const canContainBytes = isObject(inner) && !Array.isArray(inner) && !('length' in inner);
        return [name, canContainBytes && !(inner instanceof Date) ? copy(inner, `${innerPath}.`) : inner];
      }),
    );
  const canContainBytes = isObject(value) && !Array.isArray(value) && !('length' in value);
  return { value: canContainBytes ? copy(value, '') : value, attachments };
}

/** Puts binary data back where `separateBytes` took it from. */
export async function restoreBytes(
  value: unknown,
  attachments: Readonly<Record<string, { readonly content_type: string }>> = {},
): Promise<unknown> {
  for (const [path, attachment] of Object.entries(attachments)) {
    const data = 'data' in attachment ? attachment.data : undefined;
    if (!(data instanceof Blob)) throw new Error(`The binary data of ${path} is missing`);
    const bytes = await fromAttachment(attachment.content_type, data);
    if (path === ROOT) return bytes;
    if (isObject(value)) setValue(path, value, bytes);
  }
  return value;
}

/** Converts each byte to one character. A text decoder would change some of them, even with "latin1". */
export function toByteText(buffer: ArrayBuffer): string {
  const parts: string[] = [];
  // The number of arguments in a call is limited.
  const size = 0x2000;
  for (let start = 0; start < buffer.byteLength; start += size) {
    const length = Math.min(size, buffer.byteLength - start);
    parts.push(String.fromCharCode(...new Uint8Array(buffer, start, length)));
  }
  return parts.join('');
}

export const fromByteText = (text: string): Uint8Array<ArrayBuffer> =>
  Uint8Array.from(text, (character) => character.charCodeAt(0));
