import type { Route } from '../route.ts';

const path = '/chat/v1/messages';

/** Milliseconds after which a request is answered without a message. Gateways time out after a minute or two. */
const maxWait = 25_000;

/** The assistant for clients whose network blocks sockets: they post their frames and poll for answers. */
export const assistantMessages: readonly Route[] = [
  {
    method: 'POST',
    path,
    isPublic: true,
    answer({ query, body = null }, { assistant }) {
      const mailbox = assistant.mailboxOf(`${query}`);
      mailbox.put(assistant.answer(body, mailbox));
      return { status: 202 };
    },
  },
  {
    method: 'GET',
    path,
    isPublic: true,
    async answer({ query, signal }, { assistant }) {
      const signalWithTimeout = AbortSignal.any([signal, AbortSignal.timeout(maxWait)]);
      const frames = await assistant.mailboxOf(`${query}`).take(signalWithTimeout);
      return { status: 200, body: frames.map((frame) => JSON.stringify(frame)) };
    },
  },
];
