/*
 * A ping sent by POST must succeed before the connection opens and the polling loop starts. Each
 * outgoing frame takes a POST of its own, while incoming frames arrive in the responses to the
 * loop's requests. Every attempt to connect has its own abort controller, whose signal tells the
 * ping and the loop that the connection was closed.
 */
import type { HttpRequest, HttpResponse } from 'platform';
import { coreError } from './errors.ts';
import { pingFrame, type SentFrame } from './frames.ts';
import { parseFrame } from './parseFrame.ts';
import { Timers } from './timers.ts';
import { BaseConnection, ConnectionEvent, ConnectionState } from './transport.ts';

/** Maximum number of consecutive unanswered requests for messages. The next one closes the connection. */
const maxFailures = 5;
/** Pause after a failed request, in milliseconds. Doubled after each further failure. */
const minPause = 1_000;
const maxPause = 30_000;

const isSuccess = ({ status }: HttpResponse) => status >= 200 && status < 300;

/** Exchanges frames by long polling, for networks that block sockets. */
export class LongPollConnection extends BaseConnection {
  readonly #timers = new Timers<'pause'>();
  #opening: Promise<void> | undefined;
  /** Aborted when the connection closes. */
  #lifetime = new AbortController();

  async close(): Promise<void> {
    if (this.isClosed()) return;
    this.setState(ConnectionState.Closing);
    this.#end();
  }

  async send<Sent extends SentFrame>(frame: Sent): Promise<Sent> {
    if (!this.isOpen()) throw coreError('ConnectionNone');
    await this.#post(frame);
    return frame;
  }

  protected connect(): Promise<void> {
    if (this.#opening) return this.#opening;
    const opening = this.#start().finally(() => {
      // Closing lets a new attempt start before the old one settles, so the old one may clear only
      // its own promise.
      if (this.#opening === opening) this.#opening = undefined;
    });
    this.#opening = opening;
    return opening;
  }

  async #start(): Promise<void> {
    // An aborted signal stays aborted, so each attempt needs a new controller. The local variable
    // keeps pointing to it when a later attempt replaces the field.
    const lifetime = new AbortController();
    this.#lifetime = lifetime;
    this.setState(ConnectionState.Connecting);
    try {
      await this.#post(pingFrame, lifetime.signal);
    } catch (error) {
      // The close that aborted the ping has already reset the state. Ending again here could close
      // a newer attempt.
      if (lifetime.signal.aborted) throw coreError('ConnectionExplicitClose', error);
      this.#end();
      throw error;
    }
    if (lifetime.signal.aborted) throw coreError('ConnectionExplicitClose');
    this.setState(ConnectionState.Open);
    this.dispatcher.trigger(ConnectionEvent.Open);
    void this.#poll(lifetime.signal);
  }

  #end(): void {
    this.#lifetime.abort();
    this.#timers.stopAll();
    this.#opening = undefined;
    this.setState(ConnectionState.Closed);
    this.dispatcher.trigger(ConnectionEvent.Close, undefined);
  }

  /** Requests new frames until the connection closes. The server holds each request until it has something to send. */
  async #poll(signal: AbortSignal): Promise<void> {
    let failures = 0;
    let pause = minPause;
    while (!signal.aborted) {
      const response = await this.#request({ url: this.url, signal }).catch(() => undefined);
      // Closing also makes the pending request fail, which must not count as a failure.
      if (signal.aborted) return;
      // A response with an error status resets the count, too, but still leads to a pause. Six
      // rejected requests in a row wait 1, 2, 4, 8 and 16 seconds and then close, so the 30-second
      // limit is reached only with error responses in between.
      if (response) failures = 0;
      else if (++failures > maxFailures) return this.close();
      if (response && response.status < 400) {
        pause = minPause;
        if (response.status === 200) this.#receive(response.data);
      } else {
        await this.#timers.wait('pause', pause);
        pause = Math.min(2 * pause, maxPause);
      }
    }
  }

  #receive(body: unknown): void {
    try {
      // The body is a JSON list of strings that are JSON themselves. An unreadable one ends the
      // batch after the frames before it were emitted.
      const frames: unknown = JSON.parse(String(body));
      if (!Array.isArray(frames)) throw new SyntaxError('The response is not a list of frames');
      for (const text of frames) {
        const frame = parseFrame(text);
        if (frame !== 'pong') this.emitReceived(frame);
      }
    } catch (error) {
      this.dispatcher.trigger(ConnectionEvent.Error, error);
    }
  }

  async #post(frame: SentFrame, signal?: AbortSignal): Promise<void> {
    const response = await this.#request({
      url: this.url,
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      data: JSON.stringify(frame),
      ...(signal && { signal }),
    });
    if (!isSuccess(response)) throw coreError('NetworkFailure', response);
  }

  async #request({ headers, ...request }: HttpRequest): Promise<HttpResponse> {
    // Stays outside the try block so that errors of the service keep their own type.
    const token = await this.authService?.get();
    try {
      return await this.platform.http.request({
        ...request,
        headers: { ...headers, ...(token && { Authorization: `Bearer ${token.token}` }) },
        responseType: 'text',
      });
    } catch (error) {
      throw coreError('NetworkFailure', error);
    }
  }
}
