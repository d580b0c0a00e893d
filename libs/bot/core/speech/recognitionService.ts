import { coreError } from '../errors.ts';
import { isValidLocale, RecognitionLocale } from '../recognitionLocale.ts';
import type { RecognitionCallbacks, ServiceAddress, SpeechRecognition } from '../services.ts';
import type { AuthTokenService } from '../token.ts';
import { buildURL } from '../urls.ts';
import { Recognition, type VoicePlatform } from './recognition.ts';

/** Streams sound from the microphone to the assistant's voice server, which answers with the recognized text. */
export class SpeechRecognitionService implements SpeechRecognition {
  #address: ServiceAddress | undefined;
  #locale: RecognitionLocale = RecognitionLocale.EN_US;
  #latest: Recognition | undefined;

  constructor(
    private readonly platform: VoicePlatform,
    /** Undefined when the server requires no token. */
    private readonly authService?: AuthTokenService,
  ) {}

  setAddress(address: ServiceAddress): void {
    this.#address = address;
  }

  /** Does nothing if the server doesn't support the locale. */
  setLocale(locale: string): void {
    if (isValidLocale(locale)) this.#locale = locale;
  }

  /** If a recording is in progress, only replaces its callbacks. */
  async startRecognition(callbacks: RecognitionCallbacks): Promise<void> {
    if (this.#latest?.isListening) {
      this.#latest.callbacks = callbacks;
      return;
    }
    if (this.#latest && !this.#latest.isClosed) throw coreError('RecognitionMultipleConnection');
    this.#latest = new Recognition(this.#buildSpeechServerURL(), this.platform, this.authService, callbacks);
    await this.#latest.start();
  }

  async stopRecognition(): Promise<void> {
    await this.#latest?.stop();
  }

  #buildSpeechServerURL(): string {
    const { URI = '', channelId, userId, isTLS } = this.#address ?? {};
    if (!channelId || !userId) throw coreError('RecognitionNotReady');
    const jwtInBody = this.authService && 'true';
    return buildURL(
      isTLS ? 'wss://' : 'ws://',
      URI,
      { channelId, encoding: 'audio/raw', userId, jwtInBody },
      `/voice/stream/recognize/${this.#locale}/generic`,
    );
  }
}
