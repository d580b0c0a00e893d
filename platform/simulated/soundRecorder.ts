/*
 * Simulates recording without a microphone: `record` only checks that the URL has a place among
 * the files, and `stop` writes the sound.
 */
import type { FileUrls } from '../files/fileUrls.ts';
import type { Files } from '../files/index.ts';
import type { SoundRecorder, SoundRecording } from '../speech/soundRecorder.ts';
import { toWave } from '../speech/wave.ts';
import { perform } from './perform.ts';
import type { Run } from './run.ts';

/** Records a moment of silence. */
export class SimulatedSoundRecorder implements SoundRecorder {
  constructor(
    private readonly files: Files,
    private readonly fileUrls: FileUrls,
    private readonly run: Run,
  ) {}

  record(url: string): Promise<SoundRecording> {
    return perform(this.run, () => {
      const place = this.fileUrls.place(url);
      if (!place) throw new Error('The recording would be outside the app’s folders');
      // 800 zero samples at 8000 per second make 0.1 seconds. Nothing is written before `stop`, so
      // `cancel` has nothing to undo.
      return { stop: () => this.files.write(place, toWave(new Float32Array(800), 8000)), cancel: () => {} };
    });
  }
}
