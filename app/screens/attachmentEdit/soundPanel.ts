import { computed, observable } from 'kxs/kxobservable';
import type { SoundRecording } from 'platform';
import { Runtime, services } from 'vkcore';
import { say } from '../../i18n/attachment.ts';
import { deleteUnattachedFile } from './chosenFile.ts';

/** Maximum length of a recording, in seconds. A longer one would be too large to attach. */
const maxRecordingSeconds = 10 * 60;

const twoDigits = (value: number) => String(value).padStart(2, '0');

/** Records sound into a file, and shows the elapsed time. */
export class SoundPanel {
  readonly #seconds = observable(0);
  readonly #recording = observable<SoundRecording | undefined>(undefined);
  #timer: ReturnType<typeof setInterval> | undefined;
  #isBusy = false;

  readonly timer = computed(
    () => `${twoDigits(Math.floor(this.#seconds.value / 60))}:${twoDigits(this.#seconds.value % 60)}`,
  );
  readonly audioButtonState = computed(() => (this.#recording.value ? 'Stop' : 'Record'));
  readonly audioButtonText = computed(() => say(this.#recording.value ? 'attachment.STOP' : 'attachment.RECORD'));

  private constructor(
    /** Path of the sound file on the device. */
    readonly path: string,
    private readonly onLimit: () => void,
  ) {}

  /**
   * Returns undefined if the app isn't allowed to use the microphone. `onLimit` is called when the maximum length is
   * reached.
   */
  static async open(onLimit: () => void): Promise<SoundPanel | undefined> {
    if ((await Runtime.current.platform.permissions.request('microphone')) !== 'granted') return undefined;
    const provider = await services.AttachmentsProvider.getInstance();
    return new SoundPanel(await provider.createEmptyTempAudioFile(), onLimit);
  }

  async start(): Promise<void> {
    if (this.#isBusy) return;
    this.#isBusy = true;
    const recording = await this.#record();
    // The user may have left while the phone asked for permission to use the microphone.
    if (!this.#isBusy) {
      recording.cancel();
      return;
    }
    this.#recording.value = recording;
    this.#timer = setInterval(() => {
      this.#seconds.value++;
      if (this.#seconds.peek() >= maxRecordingSeconds) this.onLimit();
    }, 1000);
  }

  /** Resolves when the file is complete. */
  async stop(): Promise<void> {
    const recording = this.#recording.peek();
    this.#release();
    await recording?.stop();
  }

  /** Cancels the recording, and deletes its file. */
  end(): void {
    this.#recording.peek()?.cancel();
    this.#release();
    void deleteUnattachedFile(this.path);
  }

  async #record(): Promise<SoundRecording> {
    try {
      return await Runtime.current.platform.soundRecorder.record(this.path);
    } catch (error) {
      this.#isBusy = false;
      throw error;
    }
  }

  #release(): void {
    clearInterval(this.#timer);
    this.#recording.value = undefined;
    this.#isBusy = false;
  }
}
