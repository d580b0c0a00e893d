import { FIR_44K_TAPS, FIR_48K_TAPS } from './lowPass.ts';

const targetRate = 16_000;
const kernelSize = 3;

export function lanczosKernel(a: number, x: number): number {
  if (x === 0) return 1;
  if (Math.abs(x) >= a) return 0;
  const angle = Math.PI * x;
  return (a * Math.sin(angle) * Math.sin(angle / a)) / angle ** 2;
}

/** Filters the sound and returns every `step`th sample, starting one filter length after the beginning. */
function filter(sound: Float32Array, taps: Float64Array, count: number, step: number): Float64Array {
  const filtered = new Float64Array(count);
  for (let index = 0; index < count; index++) {
    const newest = taps.length + index * step;
    let sum = 0;
    for (let tap = 0; tap < taps.length; tap++) sum += (taps[tap] ?? 0) * (sound[newest - tap] ?? 0);
    filtered[index] = sum;
  }
  return filtered;
}

/** Returns interpolated values that are `step` samples apart. */
function interpolate(samples: Float64Array, count: number, step: number): Float64Array {
  return Float64Array.from({ length: count }, (_, index) => {
    const position = index * step;
    const before = Math.floor(position);
    let sum = 0;
    for (let neighbor = before - kernelSize + 1; neighbor <= before + kernelSize; neighbor++) {
      const sample = samples[Math.min(Math.max(neighbor, 0), samples.length - 1)] ?? 0;
      sum += sample * lanczosKernel(kernelSize, position - neighbor);
    }
    return sum;
  });
}

const toInt16 = (sound: Float32Array | Float64Array) =>
  Int16Array.from(sound, (sample) => Math.max(-1, Math.min(1, sample)) * 32_767);

/**
 * Converts the blocks of a recording to the 16-bit samples that the voice server expects, without gaps between blocks.
 */
export class Resampler {
  /** End of the previous blocks, which is needed for the next output. */
  #remainder = new Float32Array();

  /** Throws if the rate isn't 16,000, 44,100 or 48,000. */
  resampleTo16k(block: Float32Array, rate: number): Int16Array<ArrayBuffer> {
    if (rate === targetRate) return toInt16(block);
    const taps = rate === 48_000 ? FIR_48K_TAPS : rate === 44_100 ? FIR_44K_TAPS : undefined;
    if (!taps) throw new Error(`The sample rate ${rate} is not supported`);

    const sound = new Float32Array(this.#remainder.length + block.length);
    sound.set(this.#remainder);
    sound.set(block, this.#remainder.length);
    const step = rate / targetRate;
    const usable = Math.max(0, sound.length - taps.length);
    const count = Math.floor(usable / step);
    // A fraction of a sample can't be carried over. Dropping it is inaudible.
    this.#remainder = sound.slice(usable - Math.floor(usable % step));
    if (Number.isInteger(step)) return toInt16(filter(sound, taps, count, step));
    return toInt16(interpolate(filter(sound, taps, usable, 1), count, step));
  }
}
