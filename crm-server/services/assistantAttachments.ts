/*
 * Takes a file out of a posted form, keeps it in the assistant's state under a random ID, and
 * answers with the URL from which the second route returns its bytes. The POST has to come first,
 * since it creates the ID.
 */
import { randomUUID } from 'node:crypto';
import { Refusal, type Route } from '../route.ts';

const path = '/chat/v1/attachments';
const maxSize = 25 * 1024 * 1024;

/** Files that users send to the assistant. */
export const assistantAttachments: readonly Route[] = [
  {
    method: 'POST',
    path,
    isPublic: true,
    async answer({ bytes, headers, origin }, { assistant }) {
      const type = headers['content-type'] ?? '';
      // Response parses the form. It needs the request's own content type, which contains the
      // boundary between the fields. If parsing fails, the form is undefined, and the check below
      // answers with 400.
      const form = await new Response(new Uint8Array(bytes), { headers: { 'content-type': type } })
        .formData()
        .catch(() => undefined);
      const file = form?.get('attachment');
      if (!(file instanceof File)) throw new Refusal(400, 'The form has no "attachment"');
      if (file.size > maxSize) throw new Refusal(413, 'The file is too large');
      const id = randomUUID();
      assistant.attachments.set(id, file);
      return { status: 200, body: { type: file.type || 'application/octet-stream', url: `${origin}${path}/${id}` } };
    },
  },
  {
    method: 'GET',
    path: `${path}/:id`,
    isPublic: true,
    async answer({ param }, { assistant }) {
      const file = assistant.attachments.get(param('id'));
      if (!file) throw new Refusal(404, 'There is no such file');
      return { status: 200, headers: { 'content-type': file.type }, body: new Uint8Array(await file.arrayBuffer()) };
    },
  },
];
