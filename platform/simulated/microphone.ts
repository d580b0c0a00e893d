/*
 * Plays sound from the test to the app without a device. Each `open` creates a stream, which the
 * control keeps until the app's signal aborts or the run ends. `record` sends samples to all open
 * streams, and a stream holds them back until the app listens.
 */
import type { Microphone, MicrophoneEvents, OpenMicrophone } from '../speech/microphone.ts';
import { perform } from './perform.ts';
import type { PermissionsControl } from './permissions.ts';
import type { Run } from './run.ts';

const blockSize = 4096;

class SimulatedMicrophoneStream {
  #events: MicrophoneEvents | undefined;
  readonly #earlySamples: Float32Array[] = [];

  listen(events: MicrophoneEvents): void {
    this.#events = events;
    // Delivers what was recorded between opening and listening, in its order. `splice(0)` also
    // empties the list, so a second `listen` doesn't repeat it.
    for (const samples of this.#earlySamples.splice(0)) events.sound(samples);
  }

  receive(samples: Float32Array): void {
    if (this.#events) this.#events.sound(samples);
    else this.#earlySamples.push(samples);
  }

  lose(): void {
    this.#events?.lost();
  }
}

/** Provides the sound that the app hears. */
export class MicrophoneControl {
  /** Applies when the app opens the microphone the next time. */
  sampleRate = 48_000;
  readonly #streams = new Set<SimulatedMicrophoneStream>();

  get isOpen(): boolean {
    return this.#streams.size > 0;
  }

  /** Sends 4096 samples to the app, silence by default. */
  record(samples: Float32Array = new Float32Array(blockSize)): void {
    for (const stream of [...this.#streams]) stream.receive(samples);
  }

  unplug(): void {
    // The streams stay open, and `isOpen` stays true, until their signals abort.
    for (const stream of [...this.#streams]) stream.lose();
  }

  open(until: AbortSignal): SimulatedMicrophoneStream {
    const stream = new SimulatedMicrophoneStream();
    this.#streams.add(stream);
    until.addEventListener('abort', () => this.#streams.delete(stream));
    return stream;
  }
}

export class SimulatedMicrophone implements Microphone {
  constructor(
    private readonly control: MicrophoneControl,
    private readonly permissions: PermissionsControl,
    private readonly run: Run,
  ) {}

  open(signal: AbortSignal): Promise<OpenMicrophone> {
    return perform(this.run, () => {
      if (this.permissions.ask('microphone') !== 'granted') throw new Error('The user refused the microphone');
      // Must come before the stream is opened: a signal that is already aborted fires no event, so
      // the stream would never be removed.
      signal.throwIfAborted();
      const stream = this.control.open(AbortSignal.any([signal, this.run.ended]));
      // The analyser reports silence whatever the test records; recorded samples reach the app
      // only through `listen`.
      const analyser = { frequencyBinCount: 128, getByteFrequencyData: (data: Uint8Array) => void data.fill(0) };
      return { sampleRate: this.control.sampleRate, analyser, listen: (events) => stream.listen(events) };
    });
  }
}
