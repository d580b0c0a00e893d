declare abstract class AudioWorkletProcessor {
  readonly port: MessagePort;
}
declare function registerProcessor(name: string, processor: new () => AudioWorkletProcessor): void;

const blockSize = 4096;

/** Cuts the sound into blocks. The browser delivers 128 samples at a time. */
class RecorderProcessor extends AudioWorkletProcessor {
  readonly #block = new Float32Array(blockSize);
  #count = 0;

  /** Returns whether it wants to be called again. */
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
