import { randomUUID } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import { type WebSocket, WebSocketServer } from 'ws';
import { type Assistant, methodOf } from './assistant.ts';
import type { CrmServices } from './crmServices.ts';
import type { Json } from './route.ts';
import { refuse } from './upgrade.ts';

const voicePath = '/voice/stream/recognize/';

/** Number of frames for each spoken word. A frame contains about 85 ms of sound. */
const framesInWord = 4;

/** Simulates speech recognition: returns `text` word by word, whatever the user says. */
function recognize(socket: WebSocket, text: string): void {
  const words = text.split(' ');
  const requestId = randomUUID();
  let frameCount = 0;
  socket.on('message', (_, isSound) => {
    // The client also sends its token, and "Done" at the end.
    if (!isSound || ++frameCount % framesInWord > 0) return;
    const wordCount = frameCount / framesInWord;
    if (wordCount > words.length + 1) return;
    const event = wordCount > words.length ? 'finalResult' : 'partialResult';
    const utterance = words.slice(0, wordCount).join(' ');
    socket.send(JSON.stringify({ event, requestId, resultCode: 0, nbest: [{ utterance, score: 0.9 }] }));
  });
}

const path = '/chat/v1/socket';
const maxFrameSize = 1024 * 1024;

/**
 * The sockets on which clients talk to the assistant. In faults and the request log, the handshake is "GET
 * /chat/v1/socket", and each frame from a client is "PING", "AUTH" or "SEND /chat/v1/socket". For a frame, a fault's
 * status is the code with which the socket closes, and an endless delay suppresses the answer. Sockets for speech have
 * only a handshake there, "GET /voice/*".
 */
export class AssistantSockets {
  readonly #server = new WebSocketServer({ noServer: true, maxPayload: maxFrameSize });

  constructor(
    private readonly assistant: Assistant,
    private readonly services: Pick<CrmServices, 'faults' | 'requests'>,
    private readonly closing: AbortSignal,
  ) {}

  async accept(request: IncomingMessage, connection: Duplex, head: Buffer): Promise<void> {
    const { pathname, searchParams } = new URL(request.url ?? '', 'http://here');
    const query = Object.fromEntries(searchParams);
    connection.on('error', () => {});
    const logStatus = this.services.requests.add(
      { method: 'GET', path: pathname, query, headers: request.headers, body: undefined },
      0,
    );
    const { delay, effect } = this.services.faults.take('GET', pathname, `${searchParams}`);
    if (delay > 0) await wait(delay, undefined, { signal: this.closing });
    if (effect && 'drop' in effect) {
      connection.destroy();
      return;
    }
    const hasIds = Boolean(query.channelId && query.userId);
    const isVoice = pathname.startsWith(voicePath);
    const regularStatus = !isVoice && pathname !== path ? 404 : hasIds ? 101 : 400;
    const status = effect && 'status' in effect ? effect.status : regularStatus;
    logStatus(status);
    if (status !== 101) return refuse(connection, status);
    this.#server.handleUpgrade(request, connection, head, (socket) => {
      socket.on('error', () => {}); // a "close" event follows
      if (isVoice) recognize(socket, this.assistant.spokenText);
      else this.#serve(socket, query);
    });
  }

  close(): void {
    for (const socket of this.#server.clients) socket.terminate();
  }

  #serve(socket: WebSocket, query: Readonly<Record<string, string>>): void {
    const disconnect = this.assistant.connect((frame) => socket.send(JSON.stringify(frame)));
    socket.on('close', disconnect);
    socket.on('message', (data) => {
      // Rejects if the JSON is invalid, or if the server closes during a delay.
      this.#handleFrame(socket, query, `${data}`).catch(() => socket.terminate());
    });
  }

  async #handleFrame(socket: WebSocket, query: Readonly<Record<string, string>>, text: string): Promise<void> {
    const frame = JSON.parse(text) as Json;
    const method = methodOf(frame);
    // Tokens must not appear in the log.
    const body = method === 'AUTH' ? undefined : frame;
    this.services.requests.add({ method, path, query, headers: {}, body }, text.length);
    const { delay, effect } = this.services.faults.take(method, path, text);
    if (delay > 0) await wait(delay, undefined, { signal: this.closing, ref: false });
    if (effect && 'status' in effect) return socket.close(effect.status);
    const drop = effect && 'drop' in effect ? effect.drop : undefined;
    if (drop === 'before the work') return socket.terminate();
    const answers = this.assistant.answer(frame, socket).map((answer) => JSON.stringify(answer));
    if (drop === 'after the work') return socket.terminate();
    for (const answer of answers) socket.send(effect && 'malformed' in effect ? answer.slice(0, -1) : answer);
  }
}
