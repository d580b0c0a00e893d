export interface SpeechVoice {
  /** A language tag such as "en-GB". */
  readonly lang: string;
  readonly name: string;
  /** Whether the phone prefers this voice. */
  readonly default: boolean;
  /** False for a voice that needs the network. */
  readonly localService: boolean;
  /** `pitch`, `rate` and `volume` default to 1. */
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
  /** Empty until the phone has loaded its voices. */
  getVoices(): readonly SpeechVoice[];
  /** Returns the function that ends the subscription. */
  onVoicesChange(listener: () => void): () => void;
  speak(text: SpokenText): void;
  /** Also discards the texts in the queue. */
  cancel(): void;
  pause(): void;
  resume(): void;
}

export interface Speech {
  /**
   * Stops speaking when `signal` aborts or the user leaves the app. Some phones speak only after the user has clicked.
   */
  start(signal: AbortSignal): Promise<Speaker>;
}
