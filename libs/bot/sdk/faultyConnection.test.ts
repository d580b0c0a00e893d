/*
 * Runs a client against an assistant whose connections fail at random, and checks that both sides
 * agree on which messages arrived. One seeded generator drives the server, the faults and the
 * delays, so a failing seed can be repeated exactly. The server keeps its own record of texts,
 * which the test compares with the client's events and promises. Fake timers let up to 15 seconds
 * pass in each step without waiting.
 */
import { type ServerSocket, SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { WebSDK } from './webSdk.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Returns numbers from 0 to 1 that are always the same for the same seed. */
function randomFrom(seed: number): () => number {
  // The seed must not be 0 or a multiple of the modulus, or the state stays 0. Seed 7919 gives
  // 7919 * 48271 = 382258049, and so about 0.178. The products stay below 2 ** 53, so they are
  // exact.
  let state = seed;
  return () => {
    state = (state * 48_271) % 2_147_483_647;
    return state / 2_147_483_647;
  };
}

const textIn = (frame: string): string | undefined => JSON.parse(frame).messagePayload?.text;

/** An assistant whose connections break, stop responding and deliver damaged frames. */
class FaultyServer {
  readonly receivedTexts: string[] = [];
  readonly sentTexts: string[] = [];
  /** Messages that the user sent over a connection that was already dead. */
  readonly lostTexts: string[] = [];
  #socket: ServerSocket | undefined;
  #isUnresponsive = false;

  constructor(private readonly random: () => number) {}

  accept(socket: ServerSocket): void {
    if (this.random() < 0.3) {
      socket.cut();
      return;
    }
    this.#socket = socket;
    this.#isUnresponsive = false;
    socket.onMessage = (data) => this.#handleFrame(socket, `${data}`);
    socket.onClose = () => {
      // An unresponsive server leaves the closing handshake unanswered, so the client has to give
      // up by itself.
      if (!this.#isUnresponsive) socket.close();
    };
    socket.accept();
  }

  say(text: string): void {
    const frame = JSON.stringify({ source: 'BOT', msgId: text, messagePayload: { type: 'text', text } });
    if (!this.#socket || this.#isUnresponsive) return;
    // Without its last brace, the frame isn't valid JSON. The client must skip it and still report
    // the intact frame that follows, once.
    this.#socket.send(frame.slice(0, -1));
    this.#socket.send(frame);
    this.sentTexts.push(text);
  }

  stopResponding(): void {
    this.#isUnresponsive = true;
  }

  closeSockets(): void {
    this.#socket?.close(1001);
    this.#socket = undefined;
  }

  forgetSocket(): void {
    this.#socket = undefined;
  }

  #handleFrame(socket: ServerSocket, frame: string): void {
    const text = textIn(frame);
    if (text) (this.#isUnresponsive ? this.lostTexts : this.receivedTexts).push(text);
    else if (!this.#isUnresponsive) socket.send('{"state":{"type":"pong"}}');
  }
}

it.each([1, 2, 3, 4, 5, 6, 7, 8])(
  'neither loses, duplicates nor reorders messages on a faulty connection (%i)',
  async (seed) => {
    const random = randomFrom(seed * 7919);
    const phone = new SimulatedPhone();
    const server = new FaultyServer(random);
    phone.sockets.answer((socket) => server.accept(socket));
    const client = new WebSDK({ URI: 'assistant.test', channelId: `line ${seed}` }, await phone.start());
    const received: unknown[] = [];
    client.on('message:received', ({ messagePayload: payload }) => received.push('text' in payload && payload.text));
    const acceptedTexts: string[] = [];
    const rejectedTexts: string[] = [];

    const cut = () => {
      // Forgotten first, so that `say` doesn't record texts for a dead connection.
      server.forgetSocket();
      phone.sockets.cut();
    };
    const faults = [
      cut,
      () => server.closeSockets(),
      () => server.stopResponding(),
      () => {
        server.forgetSocket();
        phone.network.goOffline();
      },
    ];
    for (let step = 0; step < 200; step++) {
      if (random() < 0.15) faults[Math.floor(random() * faults.length)]?.();
      if (random() < 0.3) phone.network.goOnline();
      if (random() < 0.1) client.connect().catch(() => {});
      server.say(`answer ${step}`);
      const text = `question ${step}`;
      client.sendMessage(text).then(
        () => acceptedTexts.push(text),
        () => rejectedTexts.push(text),
      );
      await vi.advanceTimersByTimeAsync(random() * 15_000);
    }
    expect(received).toEqual(server.sentTexts);
    // Compares numbers, because "question 10" would come before "question 9" as text. `slice(9)`
    // removes "question ".
    const sortByStep = (texts: readonly string[]) => texts.toSorted((a, b) => Number(a.slice(9)) - Number(b.slice(9)));
    // A message counts as accepted once it has reached the server's socket, even if the server was
    // unresponsive by then.
    expect(acceptedTexts).toEqual(sortByStep([...server.receivedTexts, ...server.lostTexts]));
    expect(server.receivedTexts).toEqual(sortByStep(server.receivedTexts));
    expect(acceptedTexts.length + rejectedTexts.length).toBe(200);
    // The test is only meaningful if all of this happens.
    expect(
      Math.min(server.receivedTexts.length, server.lostTexts.length, rejectedTexts.length, received.length),
    ).toBeGreaterThan(5);

    // If the server has stopped responding, closing takes until the timeout.
    const ended = client.destroy();
    // `destroy` can't be awaited before this, as fake time stands still until it is advanced.
    await vi.advanceTimersByTimeAsync(10_000);
    await ended;
    phone.sockets.cut();
    expect([phone.sockets.count, vi.getTimerCount()]).toEqual([0, 0]);
  },
);
