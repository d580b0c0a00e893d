import type { FileUrls } from '../files/fileUrls.ts';
import type { Files } from '../files/index.ts';
import { toWave } from './wave.ts';

export interface SoundRecording {
  /** Ends the recording. Resolves when the file is complete. */
  stop(): Promise<void>;
  /** Ends the recording and discards it. */
  cancel(): void;
}

export interface SoundRecorder {
  /**
   * Records sound from the microphone into a ".wav" file. `url` is the device's URL of that file. Rejects if it can't
   * use the microphone.
   */
  record(url: string): Promise<SoundRecording>;
}

/** Samples per second. Enough for speech: a minute takes 2 MB. */
const sampleRate = 16_000;

export class BrowserSoundRecorder implements SoundRecorder {
  constructor(
    private readonly files: Files,
    private readonly fileUrls: FileUrls,
  ) {}

  async record(url: string): Promise<SoundRecording> {
    const place = this.fileUrls.place(url);
    if (!place) throw new Error('The recording would be outside the app’s folders');
    const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
    const release = () => {
      for (const track of stream.getTracks()) track.stop();
    };
    try {
      const recorder = new MediaRecorder(stream);
      const parts: Blob[] = [];
      recorder.ondataavailable = ({ data }) => parts.push(data);
      const ended = new Promise<void>((resolve) => {
        recorder.onstop = () => resolve();
      });
      recorder.start();
      const end = () => {
        if (recorder.state !== 'inactive') recorder.stop();
        release();
      };
      return {
        stop: async () => {
          end();
          await ended;
          await this.files.write(place, await convert(new Blob(parts)));
        },
        cancel: end,
      };
    } catch (error) {
      release();
      throw error;
    }
  }
}

/** Converts a recording to a ".wav" file, since each browser has its own format, which others may not play. */
async function convert(recording: Blob): Promise<Blob> {
  const context = new OfflineAudioContext(1, 1, sampleRate);
  const sound = await context.decodeAudioData(await recording.arrayBuffer());
  return new Blob([toWave(sound.getChannelData(0), sampleRate)], { type: 'audio/wav' });
}
