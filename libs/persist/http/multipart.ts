import { fromByteText, toByteText } from '../store/byteData.ts';

export interface MultipartPart {
  /** `name`, and also `filename` for a file. */
  readonly headers: Readonly<Record<string, string>>;
  readonly data: string | Blob;
}

const BLANK_LINE = '\r\n\r\n';

function readBoundary(contentType: string): string {
  const [, quoted, plain] = /boundary=(?:"([^"]+)"|([^;]+))/i.exec(contentType) ?? [];
  const boundary = quoted ?? plain?.trim();
  if (!boundary) throw new Error('not a valid multipart form data value.');
  return boundary;
}

/** Reads an image, which may be encoded in Base64 or consist of plain bytes. */
function readImage(text: string, type: string): Blob {
  try {
    return new Blob([fromByteText(atob(text))], { type });
  } catch {
    return new Blob([fromByteText(text)], { type });
  }
}

function readPart(part: string): MultipartPart {
  const end = part.indexOf(BLANK_LINE);
  const lines = part.slice(0, end < 0 ? undefined : end).split('\r\n');
  const headers: Record<string, string> = {};
  let type = '';
  for (const line of lines) {
    if (/^content-type:/i.test(line)) type = line.slice(line.indexOf(':') + 1).trim();
    else for (const [, name = '', value = ''] of line.matchAll(/;\s*([^=;\s]+)="([^"]*)"/g)) headers[name] = value;
  }
  // Removes the line break and the two hyphens before the next boundary.
  const data = end < 0 ? '' : part.slice(end + BLANK_LINE.length).replace(/\r\n(?:--)?$/, '');
  return { headers, data: type.includes('image') ? readImage(data, type) : data };
}

/** If the body is text, it must have one character for each byte. */
export function parseMultipartFormData(body: string | ArrayBuffer, contentType: string): MultipartPart[] {
  const boundary = readBoundary(contentType);
  const text = typeof body === 'string' ? body : toByteText(body);
  return text.split(boundary).slice(1, -1).map(readPart);
}
