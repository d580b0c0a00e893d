const headerSize = 44;

/** Converts samples between -1 and 1 to a ".wav" file with one channel and 16 bits per sample. */
export function toWave(samples: Float32Array, sampleRate: number): Uint8Array<ArrayBuffer> {
  const size = samples.length * 2;
  const file = new Uint8Array(headerSize + size);
  const view = new DataView(file.buffer);
  const writeText = (at: number, text: string) => file.set(new TextEncoder().encode(text), at);
  // The header describes the format: PCM, one channel, samples and bytes per second, bytes and bits per sample.
  writeText(0, 'RIFF');
  view.setUint32(4, headerSize - 8 + size, true);
  writeText(8, 'WAVEfmt ');
  view.setUint32(16, 16, true);
  view.setUint16(20, 1, true);
  view.setUint16(22, 1, true);
  view.setUint32(24, sampleRate, true);
  view.setUint32(28, sampleRate * 2, true);
  view.setUint16(32, 2, true);
  view.setUint16(34, 16, true);
  writeText(36, 'data');
  view.setUint32(40, size, true);
  for (const [at, sample] of samples.entries()) {
    view.setInt16(headerSize + at * 2, Math.max(-1, Math.min(1, sample)) * 0x7fff, true);
  }
  return file;
}
