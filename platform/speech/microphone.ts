/** Tells how loud each frequency is: the part of `AnalyserNode` used here. */
export type FrequencyAnalyser = Pick<AnalyserNode, 'frequencyBinCount' | 'getByteFrequencyData'>;

export interface MicrophoneEvents {
  /** Receives the next 4096 samples, between -1 and 1. */
  sound(samples: Float32Array): void;
  /** Somebody unplugged the microphone, or no longer lets the app use it. */
  lost(): void;
}

export interface OpenMicrophone {
  /** Samples in a second. */
  readonly sampleRate: number;
  /** For 128 frequencies. */
  readonly analyser: FrequencyAnalyser;
  /** Can be called once. What was heard before is not lost. */
  listen(events: MicrophoneEvents): void;
}

export interface Microphone {
  /** Stays open until `signal` aborts. Asks the user first, and rejects when they refuse or there is no microphone. */
  open(signal: AbortSignal): Promise<OpenMicrophone>;
}
