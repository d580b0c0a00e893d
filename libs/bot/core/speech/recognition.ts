import { abnormalCloseCode, type FrequencyAnalyser, type OpenMicrophone, type Platform, type Socket } from 'platform';
import { Deferred } from '../deferred.ts';
import { coreError } from '../errors.ts';
import { isObject } from '../messages.ts';
import type { RecognitionCallbacks, RecognitionResult, VoiceMessage } from '../services.ts';
import { Timers } from '../timers.ts';
import type { AuthTokenService } from '../token.ts';
import { ConnectionState } from '../transport.ts';
import { Resampler } from './resampler.ts';

const isVoiceMessage = (value: unknown): value is VoiceMessage =>
  isObject(value) && ('event' in value || !('code' in value));

/** Parses a message from the voice server. Throws if it isn't a result. */
function readVoiceMessage(data: unknown): RecognitionResult & { readonly message: VoiceMessage } {
  const message: unknown = JSON.parse(String(data));
  if (!isVoiceMessage(message)) throw new Error('The voice server reported an error', { cause: message });
  const { event, nbest, requestId = '', resultCode } = message;
  const utterance = nbest?.[0]?.utterance;
  if (event === 'partialResult') {
    if (utterance === undefined) throw new Error('The partial result contains no text');
    return { requestId, type: 'partial', text: utterance, message };
  }
  if (utterance !== undefined) return { requestId, type: 'final', text: utterance, message };
  const text = resultCode ? 'RecognitionTooMuchSpeechTimeout' : 'RecognitionNoSpeechTimeout';
  return { requestId, type: 'error', text, message };
}

/** Dead connections never answer the closing handshake, and some browsers wait minutes for it. */
const closeTimeout = 5_000;

export type VoicePlatform = Pick<Platform, 'microphone' | 'sockets'>;

function loudnessOf(analyser: FrequencyAnalyser): Uint8Array {
  const frequencies = new Uint8Array(analyser.frequencyBinCount);
  analyser.getByteFrequencyData(frequencies);
  return frequencies;
}

/** A recording that is streamed to the voice server, until it's stopped or the final result arrives. */
export class Recognition {
  /** Aborted when the recording ends. */
  readonly #end = new AbortController();
  readonly #firstSamples = new Deferred();
  readonly #closed = new Deferred();
  readonly #resampler = new Resampler();
  readonly #timers = new Timers<'goodbye'>();
  /** Recorded sound that is sent when the socket opens. */
  readonly #unsentSound: ArrayBuffer[] = [];
  #socket: Socket | undefined;
  #hasSamples = false;
  #isOpen = false;
  #isClosed = false;

  constructor(
    private readonly url: string,
    private readonly platform: VoicePlatform,
    /** Undefined when the server requires no token. */
    private readonly authService: AuthTokenService | undefined,
    /** Can be replaced while the user speaks. */
    public callbacks: RecognitionCallbacks,
  ) {}

  /** Whether the voice server is receiving the user's speech. */
  get isListening(): boolean {
    return this.#isOpen && !this.#end.signal.aborted;
  }

  get isClosed(): boolean {
    return this.#isClosed;
  }

  /** Resolves when the first sound is recorded. If it rejects, the microphone and the socket are closed. */
  start(): Promise<void> {
    this.#open().catch((error: unknown) => this.#fail(error));
    return this.#firstSamples.promise;
  }

  /** Resolves when the socket is closed. */
  stop(): Promise<void> {
    this.#stop(coreError('ConnectionExplicitClose'));
    return this.#closed.promise;
  }

  async #open(): Promise<void> {
    const { signal } = this.#end;
    const microphone = await this.#openMicrophone();
    microphone.listen({
      sound: (samples) => this.#handleSamples(samples, microphone),
      lost: () => this.#fail(coreError('RecognitionNoAPI')),
    });
    // Fetch the token only now, because the user may take a while to allow access to the microphone.
    const token = await this.authService?.get();
    signal.throwIfAborted();
    this.#socket = this.platform.sockets.open(this.url, {
      open: () => this.#startSending(token?.token),
      message: (data) => this.#receive(data),
      close: ({ code }) => this.#onSocketClose(code),
    });
    this.callbacks.onAnalyserReady?.(microphone.analyser);
  }

  async #openMicrophone(): Promise<OpenMicrophone> {
    const { microphone } = this.platform;
    if (!microphone) throw coreError('RecognitionNoAPI');
    try {
      return await microphone.open(this.#end.signal);
    } catch (error) {
      throw coreError('RecognitionNoAPI', error);
    }
  }

  #startSending(token: string | undefined): void {
    if (token) this.#socket?.send(`Bearer ${token}`);
    this.#isOpen = true;
    this.callbacks.onSpeechNetworkChange?.(ConnectionState.Open);
    for (const frame of this.#unsentSound.splice(0)) this.#socket?.send(frame);
  }

  #handleSamples(samples: Float32Array, { sampleRate, analyser }: OpenMicrophone): void {
    this.#hasSamples = true;
    this.#firstSamples.resolve();
    try {
      const { buffer } = this.#resampler.resampleTo16k(samples, sampleRate);
      this.callbacks.onVisualData?.(loudnessOf(analyser));
      if (this.#isOpen) this.#socket?.send(buffer);
      else this.#unsentSound.push(buffer);
    } catch (error) {
      this.#fail(error);
    }
  }

  #receive(data: unknown): void {
    if (this.#end.signal.aborted) return;
    let result: ReturnType<typeof readVoiceMessage>;
    try {
      result = readVoiceMessage(data);
    } catch (error) {
      this.#fail(error);
      return;
    }
    if (result.message.event === 'finalResult') void this.stop();
    this.callbacks.onRecognitionText(result);
  }

  /** Rejects `start` with the reason. If `start` has already resolved, reports an error to the callback instead. */
  #fail(reason: unknown): void {
    if (this.#end.signal.aborted) return;
    this.#stop(reason);
    if (!this.#hasSamples) return;
    this.callbacks.onRecognitionText({ requestId: '', type: 'error', text: 'RecognitionProcessingFailure' });
  }

  #stop(reason: unknown): void {
    if (this.#end.signal.aborted) return;
    this.#end.abort();
    this.#firstSamples.reject(reason);
    this.#unsentSound.length = 0;
    if (this.#socket) this.#closeSocket(this.#socket);
    else this.#finish();
  }

  #closeSocket(socket: Socket): void {
    try {
      if (this.#isOpen) socket.send('Done');
    } catch {
      // The server has already closed the socket.
    }
    this.#timers.start('goodbye', closeTimeout, () => this.#finish());
    socket.close();
  }

  #onSocketClose(code: number): void {
    const reason = coreError('NetworkFailure');
    if (code === abnormalCloseCode) this.#fail(reason);
    else this.#stop(reason);
    this.#finish();
  }

  #finish(): void {
    if (this.#isClosed) return;
    this.#isClosed = true;
    this.#timers.stopAll();
    this.#closed.resolve();
    if (this.#socket) this.callbacks.onSpeechNetworkChange?.(ConnectionState.Closed);
  }
}
