import { expect, test } from 'vitest';
import { parseMultipartFormData } from './multipart.ts';
import { requestFromJSON, requestToJSON, responseFromJSON, responseToJSON } from './records.ts';

/** All possible bytes, which aren't valid UTF-8. */
const allBytes = Uint8Array.from({ length: 256 }, (_, byte) => byte);
const office = 'application/vnd.openxmlformats-officedocument';
const encode = (text: string) => new TextEncoder().encode(text);

const bodies: readonly (readonly [string, Uint8Array<ArrayBuffer>])[] = [
  [`${office}.spreadsheetml.sheet`, allBytes],
  [`${office}.wordprocessingml.document`, allBytes],
  ['image/jpeg', allBytes],
  ['text/csv; charset=iso-8859-1', Uint8Array.of(0x4b, 0xf6, 0x6c, 0x6e)],
  ['text/csv', encode('\uFEFFName;Größe')],
  ['application/xml', Uint8Array.of(0xff, 0xfe, 0x3c, 0x00)],
  ['application/problem+json', encode('{"title":"Zürich"}')],
  ['multipart/form-data; boundary=----aXmLjSoN', allBytes],
  ['', allBytes],
];

test.each(bodies)('stores and restores a body of type "%s" without changing a byte', async (type, bytes) => {
  const headers: HeadersInit = type ? { 'content-type': type } : {};
  const request = new Request('http://crm.test/files/1', { method: 'PUT', body: bytes, headers });
  const sent = await requestFromJSON(await requestToJSON(request));
  const read = await responseFromJSON(await responseToJSON(new Response(bytes, { headers })));
  for (const message of [sent, read]) {
    expect(message.headers.get('content-type') ?? '').toBe(type);
    expect(new Uint8Array(await message.arrayBuffer())).toEqual(bytes);
  }
});

test('keeps the bytes of a photo in a multipart body', async () => {
  const head = encode('--limit\r\nContent-Disposition: form-data; name="photo"\r\nContent-Type: image/png\r\n\r\n');
  const body = await new Blob([head, allBytes, encode('\r\n--limit--')]).arrayBuffer();
  const [photo] = parseMultipartFormData(body, 'multipart/form-data; boundary=limit');
  expect(photo?.data instanceof Blob && new Uint8Array(await photo.data.arrayBuffer())).toEqual(allBytes);
});
