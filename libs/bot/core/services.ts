import type { FrequencyAnalyser, Platform } from 'platform';
import type { ConnectionState } from './transport.ts';
import type { ChatParameters } from './urls.ts';

/** What the client needs of a phone. */
export type ChatPlatform = Pick<
  Platform,
  'device' | 'geolocation' | 'http' | 'localStore' | 'microphone' | 'network' | 'sessionStore' | 'sockets' | 'speech'
>;

/** What the voice server reports while the user speaks. */
export interface VoiceMessage {
  readonly event?: 'partialResult' | 'finalResult';
  readonly requestId?: string;
  /** What the user may have said, the likeliest first. */
  readonly nbest?: readonly { readonly utterance: string; readonly score: number }[];
  readonly resultCode?: number;
}

export interface RecognitionResult {
  /** Empty for an error found by the client. */
  readonly requestId: string;
  readonly type: 'partial' | 'final' | 'error';
  /** What was said, or the name of the error. */
  readonly text: string;
  /** Undefined for an error found by the client. */
  readonly message?: VoiceMessage | undefined;
}

export interface RecognitionCallbacks {
  readonly onRecognitionText: (result: RecognitionResult) => void;
  readonly onSpeechNetworkChange?: ((state: ConnectionState) => void) | undefined;
  readonly onAnalyserReady?: ((analyser: FrequencyAnalyser) => void) | undefined;
  /** The loudness of each frequency, 0 to 255. */
  readonly onVisualData?: ((frequencies: Uint8Array) => void) | undefined;
}

/** The server that a service talks to, and the user for whom. */
export interface ServiceAddress extends ChatParameters {
  readonly URI: string;
  readonly isTLS: boolean;
}

/** Turns the user's speech into text. */
export interface SpeechRecognition {
  setAddress(address: ServiceAddress): void;
  setLocale(locale: string): void;
  /** Resolves once the user is heard. */
  startRecognition(callbacks: RecognitionCallbacks): Promise<void>;
  stopRecognition(): Promise<void>;
}

export interface UploadedFile {
  /** The MIME type. */
  readonly type: string;
  readonly url: string;
}

export interface UploadOptions {
  /** Cancels the upload. */
  readonly signal?: AbortSignal;
}

/** Stores files on the assistant's server, for messages to refer to. */
export interface AttachmentUpload {
  setAddress(address: ServiceAddress): void;
  upload(file: File, options?: UploadOptions): Promise<UploadedFile>;
}

/** A preferred voice. */
export interface VoicePreference {
  readonly lang?: string;
  readonly name?: string;
}

export interface SpeechVoice {
  readonly lang: string;
  readonly name: string;
}

/** A service that reads answers aloud. */
export interface SpeechOutput {
  speak(text: string): void;
  cancel(): void;
  getVoice(): SpeechVoice | undefined;
  getVoices(): Promise<readonly SpeechVoice[]>;
  /** Selects the first available voice among the preferences. */
  setVoice(preferences: readonly VoicePreference[]): Promise<void>;
}
