/*
 * Combines the chat connection with uploads, speech recognition, speech output and location behind
 * one class. Calls are checked here and then passed to the chat or to an optional service. When
 * the chat opens, its address goes to the upload and recognition services, which is why
 * attachments and recognition need a connection first. A final recognition result is kept until
 * the next message, so that a message with the same text can be linked to it.
 */
import type { ChatService, ConnectParameters, CoreEvents, MetadataOptions } from './chatService.ts';
import { coreError } from './errors.ts';
import type { ProfileFrame } from './frames.ts';
import {
  AttachmentType,
  type ChatLocation,
  type ChatMessage,
  type ConversationMessage,
  isMessagePayload,
  isObject,
  type MessageInput,
} from './messages.ts';
import { findPosition, hasValidCoordinates } from './position.ts';
import type {
  AttachmentUpload,
  ChatPlatform,
  RecognitionCallbacks,
  RecognitionResult,
  ServiceAddress,
  SpeechOutput,
  SpeechRecognition,
  SpeechVoice,
  UploadOptions,
  VoicePreference,
} from './services.ts';
import { type SpeechStrings, speechTextOf } from './speechText.ts';
import { SpeechSynthesisService } from './tts.ts';

/** Optional features in addition to exchanging messages. */
export interface CoreServices {
  readonly recognition?: SpeechRecognition | undefined;
  readonly uploads?: AttachmentUpload | undefined;
  /** Reads answers aloud. */
  readonly speaker?: SpeechOutput | undefined;
}

/**
 * The part before the slash decides, so "image/png" gives "image". A kind that isn't among the
 * values of `AttachmentType`, or an empty MIME type, becomes a file.
 */
const attachmentTypeOf = (mimeType: string): AttachmentType => {
  const kind = mimeType.split('/')[0]?.toLowerCase();
  return Object.values(AttachmentType).find((type) => type === kind) ?? AttachmentType.File;
};

const textOf = (input: MessageInput): unknown => {
  if (typeof input === 'string') return input;
  return isMessagePayload(input) && 'text' in input ? input.text : undefined;
};

/**
 * Gives access to the assistant's server, and to the phone's speech and location services. Errors are named by
 * `CoreError`.
 */
export class WebCore {
  /** The latest speech recognition result, until the next message is sent. */
  #recognized: RecognitionResult | undefined;
  /**
   * The service that currently reads aloud. Undefined means that texts are silently skipped.
   */
  #speaker: SpeechOutput | undefined;
  /**
   * Kept apart from `#speaker` so that it can be used again after reading aloud was turned off,
   * and destroyed even when another service has taken its place.
   */
  #phoneVoice: SpeechSynthesisService | undefined;

  constructor(
    private readonly chat: ChatService,
    private readonly services: CoreServices,
    private readonly platform: Pick<ChatPlatform, 'device' | 'geolocation' | 'speech'>,
  ) {
    this.#speaker = services.speaker;
    // The address is read when the chat opens, not here, because `connect` accepts parameters and
    // can be called again.
    chat.on('open', () => {
      services.uploads?.setAddress(chat.address);
      services.recognition?.setAddress(chat.address);
    });
  }

  /** The server and the user of the latest connection. */
  get address(): ServiceAddress {
    return this.chat.address;
  }

  connect(parameters?: ConnectParameters): Promise<void> {
    return this.chat.open(parameters);
  }

  disconnect(): Promise<void> {
    return this.chat.close();
  }

  isConnected(): boolean {
    return this.chat.isOpen();
  }

  /** Resolves with the complete message as it was sent. */
  async sendMessage(input: MessageInput, options?: MetadataOptions): Promise<ChatMessage> {
    // Taken and cleared before anything can fail, so a result is linked to one attempt to send at
    // most.
    const recognized = this.#recognized;
    this.#recognized = undefined;
    if (!input) throw coreError('MessageInvalid');
    // If the user changes the recognized "call Ann" to "call Anna" before sending, the texts
    // differ and no request ID is sent.
    const speechId = recognized && recognized.text === textOf(input) ? recognized.requestId : undefined;
    return this.chat.send(input, speechId, options);
  }

  async updateUser(details: ProfileFrame, options?: MetadataOptions): Promise<void> {
    if (!isObject(details) || !isObject(details.profile)) throw coreError('ProfileInvalid');
    await this.chat.updateUser(details, options);
  }

  /**
   * The type in the message comes from the server's answer, not from `file.type`. If the upload
   * fails, no message is sent.
   */
  async sendAttachment(file: File, options: MetadataOptions & UploadOptions = {}): Promise<ChatMessage> {
    this.#requireConnection();
    if (!this.services.uploads) throw coreError('UploadNotAvailable');
    const { type, url } = await this.services.uploads.upload(file, options);
    return this.chat.send(
      { type: 'attachment', attachment: { type: attachmentTypeOf(type), url } },
      undefined,
      options,
    );
  }

  /** Sends the phone's current location if none is given. */
  async sendLocation(location?: ChatLocation): Promise<ChatMessage> {
    // Checked before the phone is asked for its position, which would be pointless without a
    // connection.
    this.#requireConnection();
    if (location && !hasValidCoordinates(location)) throw coreError('LocationInvalid');
    return this.chat.send({ type: 'location', location: location ?? (await findPosition(this.platform.geolocation)) });
  }

  async getSuggestions(query: string): Promise<readonly string[]> {
    // This comes first, so undefined and null count as empty too. Other values that aren't
    // strings, such as 5, fail the next check.
    if (!query) throw coreError('SuggestionsEmptyRequest');
    if (typeof query !== 'string') throw coreError('SuggestionsInvalidRequest');
    return this.chat.getSuggestions(query);
  }

  speakTTS(input: string | ConversationMessage, strings: SpeechStrings): void {
    const text = typeof input === 'string' ? input : speechTextOf(input, strings);
    if (text) this.#speaker?.speak(text);
  }

  cancelTTS(): void {
    this.#speaker?.cancel();
  }

  /** Undefined turns off reading aloud. */
  setTTSService(service: SpeechOutput | undefined): void {
    this.#speaker = service;
  }

  /**
   * Returns the service that reads answers aloud. If none is set, starts using the phone's own voice. Throws
   * "TTSNoWebAPI" if the phone has none.
   */
  getTTSService(): SpeechOutput {
    if (this.#speaker) return this.#speaker;
    // Created at most once. Later calls reuse it along with the voice chosen for it.
    this.#phoneVoice ??= new SpeechSynthesisService(this.platform);
    this.#speaker = this.#phoneVoice;
    return this.#speaker;
  }

  /**
   * Being async, this rejects if no service is set, while `getTTSVoice` throws directly.
   */
  async getTTSVoices(): Promise<readonly SpeechVoice[]> {
    return this.#requireSpeaker().getVoices();
  }

  async setTTSVoice(preferences: readonly VoicePreference[]): Promise<void> {
    await this.#requireSpeaker().setVoice(preferences);
  }

  /** Undefined until the phone has loaded its voices. */
  getTTSVoice(): SpeechVoice | undefined {
    return this.#requireSpeaker().getVoice();
  }

  async startRecognition(callbacks: RecognitionCallbacks): Promise<void> {
    if (!this.services.recognition) throw coreError('RecognitionNotAvailable');
    this.#requireConnection();
    await this.services.recognition.startRecognition({
      ...callbacks,
      // Has to follow the spread, or the host's callback would replace it. The result is stored
      // before the callback runs, so a callback that sends the text at once still gets it linked.
      onRecognitionText: (result) => {
        if (result.type === 'final') this.#recognized = result;
        callbacks.onRecognitionText(result);
      },
    });
  }

  /**
   * Needs no connection, so recognition can also be stopped after the connection is lost.
   */
  async stopRecognition(): Promise<void> {
    if (!this.services.recognition) throw coreError('RecognitionNotAvailable');
    await this.services.recognition.stopRecognition();
  }

  setRecognitionLocale(locale: string): void {
    this.services.recognition?.setLocale(locale.toLowerCase());
  }

  /** Returns the token that gives access to protected attachments. Undefined if the server requires none. */
  getAuthToken(): Promise<string | undefined> {
    return this.chat.getAuthToken();
  }

  on<Name extends keyof CoreEvents>(name: Name, listener: (...args: CoreEvents[Name]) => unknown): void {
    this.chat.on(name, listener);
  }

  /**
   * Cancels whichever service is reading aloud, but destroys only the one created here. A service
   * supplied by the host remains the host's to dispose of.
   */
  destroy(): Promise<void> {
    this.cancelTTS();
    this.#phoneVoice?.destroy();
    return this.chat.destroy();
  }

  /**
   * Doesn't fall back to the phone's voice. `getTTSService` does that, and must be called first if
   * no other service is set.
   */
  #requireSpeaker(): SpeechOutput {
    if (!this.#speaker) throw coreError('TtsNotAvailable');
    return this.#speaker;
  }

  #requireConnection(): void {
    if (!this.isConnected()) throw coreError('ConnectionNone');
  }
}
