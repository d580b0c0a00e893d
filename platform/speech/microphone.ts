/** Measures the volume of each frequency. This is the part of `AnalyserNode` used here. */
export type FrequencyAnalyser = Pick<AnalyserNode, 'frequencyBinCount' | 'getByteFrequencyData'>;

export interface MicrophoneEvents {
  /** Receives the next 4096 samples, between -1 and 1. */
  sound(samples: Float32Array): void;
  /** The microphone was unplugged, or the app may no longer use it. */
  lost(): void;
}

export interface OpenMicrophone {
  /** Samples per second. */
  readonly sampleRate: number;
  /** Measures 128 frequencies. */
  readonly analyser: FrequencyAnalyser;
  /** Can be called only once. Also delivers the sound since the microphone was opened. */
  listen(events: MicrophoneEvents): void;
}

export interface Microphone {
  /** Stays open until `signal` aborts. Asks the user first. Rejects if they refuse, or if there is no microphone. */
  open(signal: AbortSignal): Promise<OpenMicrophone>;
}
