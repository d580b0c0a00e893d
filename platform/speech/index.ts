export interface SpeechVoice {
  /** A language tag such as "en-GB". */
  readonly lang: string;
  readonly name: string;
  /** Whether the phone prefers it. */
  readonly default: boolean;
  /** False for a voice that needs the network. */
  readonly localService: boolean;
  /** This and the next two are 1 unless the voice says otherwise. */
  readonly pitch?: number;
  readonly rate?: number;
  readonly volume?: number;
}

export interface SpokenText {
  readonly text: string;
  readonly voice: SpeechVoice;
  readonly pitch: number;
  readonly rate: number;
  readonly volume: number;
}

/** Speaks texts one after the other. */
export interface Speaker {
  readonly isSpeaking: boolean;
  readonly isPaused: boolean;
  /** Empty until the phone has found its voices. */
  getVoices(): readonly SpeechVoice[];
  /** Returns the function that ends listening. */
  onVoicesChange(listener: () => void): () => void;
  speak(text: SpokenText): void;
  /** Also drops the texts that wait. */
  cancel(): void;
  pause(): void;
  resume(): void;
}

export interface Speech {
  /** Falls silent when `signal` aborts, or the user leaves the app. Some phones speak only after the user has clicked. */
  start(signal: AbortSignal): Promise<Speaker>;
}
