import type { FrequencyAnalyser, Platform } from 'platform';
import type { ConnectionState } from './transport.ts';
import type { ChatParameters } from './urls.ts';

/** Platform features that the client needs. */
export type ChatPlatform = Pick<
  Platform,
  'device' | 'geolocation' | 'http' | 'localStore' | 'microphone' | 'network' | 'sessionStore' | 'sockets' | 'speech'
>;

/** The voice server's message about recognized speech. */
export interface VoiceMessage {
  readonly event?: 'partialResult' | 'finalResult';
  readonly requestId?: string;
  /** Possible transcriptions, most likely first. */
  readonly nbest?: readonly { readonly utterance: string; readonly score: number }[];
  readonly resultCode?: number;
}

export interface RecognitionResult {
  /** Empty for errors detected by the client. */
  readonly requestId: string;
  readonly type: 'partial' | 'final' | 'error';
  /** The recognized text, or the name of the error. */
  readonly text: string;
  /** Undefined for errors detected by the client. */
  readonly message?: VoiceMessage | undefined;
}

export interface RecognitionCallbacks {
  readonly onRecognitionText: (result: RecognitionResult) => void;
  readonly onSpeechNetworkChange?: ((state: ConnectionState) => void) | undefined;
  readonly onAnalyserReady?: ((analyser: FrequencyAnalyser) => void) | undefined;
  /** Loudness of each frequency, from 0 to 255. */
  readonly onVisualData?: ((frequencies: Uint8Array) => void) | undefined;
}

/** The server that a service connects to, and the user it connects for. */
export interface ServiceAddress extends ChatParameters {
  readonly URI: string;
  readonly isTLS: boolean;
}

/** Converts the user's speech to text. */
export interface SpeechRecognition {
  setAddress(address: ServiceAddress): void;
  setLocale(locale: string): void;
  /** Resolves when the first sound is recorded. */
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

/** Uploads files to the assistant's server, so that messages can refer to them. */
export interface AttachmentUpload {
  setAddress(address: ServiceAddress): void;
  upload(file: File, options?: UploadOptions): Promise<UploadedFile>;
}

export interface VoicePreference {
  readonly lang?: string;
  readonly name?: string;
}

export interface SpeechVoice {
  readonly lang: string;
  readonly name: string;
}

/** Reads answers aloud. */
export interface SpeechOutput {
  speak(text: string): void;
  cancel(): void;
  getVoice(): SpeechVoice | undefined;
  getVoices(): Promise<readonly SpeechVoice[]>;
  /** Selects the first available voice among the preferences. */
  setVoice(preferences: readonly VoicePreference[]): Promise<void>;
}
