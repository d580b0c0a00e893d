import type { Speaker, Speech, SpeechVoice, SpokenText } from '../speech/index.ts';
import { Listeners } from './listeners.ts';
import { perform } from './perform.ts';
import type { Run } from './run.ts';

const defaultVoice: SpeechVoice = { lang: 'en-US', name: 'Simulated voice', default: true, localService: true };

/** The phone's voice. Tests can read what it has said. */
export class SpeechControl implements Speaker {
  /** All spoken texts, with "(pause)", "(resume)" and "(cancel)" between them. */
  readonly spokenTexts: string[] = [];
  /** The latest text, with its voice. */
  latest: SpokenText | undefined;
  /** Whether the latest text is still being spoken. Set it to false to let the phone finish. */
  isSpeaking = false;
  isPaused = false;
  #voices: readonly SpeechVoice[] = [defaultVoice];
  readonly #changes = new Listeners<void>();

  setVoices(voices: readonly SpeechVoice[]): void {
    this.#voices = voices;
    this.#changes.emit();
  }

  getVoices(): readonly SpeechVoice[] {
    return this.#voices;
  }

  onVoicesChange(listener: () => void): () => void {
    return this.#changes.add(listener);
  }

  speak(text: SpokenText): void {
    this.latest = text;
    this.spokenTexts.push(text.text);
    this.isSpeaking = true;
  }

  cancel(): void {
    this.spokenTexts.push('(cancel)');
    this.isSpeaking = false;
  }

  pause(): void {
    this.spokenTexts.push('(pause)');
    this.isPaused = true;
  }

  resume(): void {
    this.spokenTexts.push('(resume)');
    this.isPaused = false;
  }
}

export class SimulatedSpeech implements Speech {
  constructor(
    private readonly control: SpeechControl,
    private readonly run: Run,
  ) {}

  start(signal: AbortSignal): Promise<Speaker> {
    return perform(this.run, () => {
      signal.throwIfAborted();
      return this.control;
    });
  }
}
