declare abstract class AudioWorkletProcessor {
  readonly port: MessagePort;
}
declare function registerProcessor(name: string, processor: new () => AudioWorkletProcessor): void;

const blockSize = 4096;

/** Collects samples into blocks, since the browser delivers only 128 at a time. */
class RecorderProcessor extends AudioWorkletProcessor {
  readonly #block = new Float32Array(blockSize);
  #count = 0;

  /** Returns true to be called again. */
  process([input]: readonly (readonly Float32Array[])[]): boolean {
    const samples = input?.[0];
    if (samples) {
      this.#block.set(samples, this.#count);
      this.#count += samples.length;
    }
    if (this.#count === blockSize) {
      this.port.postMessage(this.#block);
      this.#count = 0;
    }
    return true;
  }
}

registerProcessor('recorder.worklet', RecorderProcessor);
