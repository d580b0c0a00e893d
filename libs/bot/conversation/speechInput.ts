import { buildUserTextMessage, type MessageInput } from '../core/messages.ts';
import { isValidLocale } from '../core/recognitionLocale.ts';
import { report } from '../core/report.ts';
import type { RecognitionResult } from '../core/services.ts';
import { Timers } from '../core/timers.ts';
import type { WebCore } from '../core/webCore.ts';
import type { ChatEventDispatcher } from '../events.ts';
import type { MergedSettings } from '../sdk/settings.ts';
import type { Conversation } from './conversation.ts';
import type { LanguageSelection } from './language.ts';
import type { ConversationRenderer } from './renderer.ts';

export interface SpeechInputParts {
  readonly core: WebCore;
  readonly conversation: Pick<Conversation, 'send'>;
  readonly events: ChatEventDispatcher;
  readonly language: Pick<LanguageSelection, 'strings'>;
  readonly renderer: ConversationRenderer;
  readonly settings: MergedSettings;
}

/** Milliseconds for which the user sees what they said before it is sent. */
const readingTime = 200;

const notices = new Map<
  unknown,
  'errorSpeechMultipleConnection' | 'errorSpeechInvalidUrl' | 'errorSpeechTooMuchTimeout'
>([
  ['RecognitionMultipleConnection', 'errorSpeechMultipleConnection'],
  ['RecognitionNotReady', 'errorSpeechInvalidUrl'],
  ['RecognitionProcessingFailure', 'errorSpeechTooMuchTimeout'],
]);

/** Puts what the user says into the input of the chat window, and sends it unless the host wants them to do that. */
export class SpeechInput {
  readonly #timers = new Timers<'send'>();
  /** Said, and not yet sent. */
  #waiting: { readonly speechId: string; readonly text: string } | undefined;

  constructor(private readonly parts: SpeechInputParts) {}

  async toggle(isOn: boolean): Promise<void> {
    const { core, events, language, renderer, settings } = this.parts;
    core.cancelTTS();
    events.trigger('click:voicetoggle', isOn);
    if (!settings.enableSpeech) return;
    if (!isOn) {
      renderer.setRecording(false);
      await core.stopRecognition().catch((error: unknown) => report('Listening could not be stopped', error));
    } else if (isValidLocale(settings.speechLocale.toLowerCase())) {
      await this.#listen();
    } else {
      renderer.showNotice(language.strings.errorSpeechUnsupportedLocale);
    }
  }

  /** Sends what stands in the input. A text that still contains what was said names its recording. */
  async send(input: MessageInput): Promise<void> {
    const spoken = this.#waiting;
    const isSpoken = spoken && typeof input === 'string' && input.toLowerCase().includes(spoken.text.toLowerCase());
    await this.parts.conversation.send(isSpoken ? buildUserTextMessage(input, spoken.speechId) : input);
    this.#waiting = undefined;
  }

  destroy(): void {
    this.#timers.stopAll();
  }

  async #listen(): Promise<void> {
    const { core, language, renderer } = this.parts;
    try {
      await core.startRecognition({
        onRecognitionText: (result) => this.#hear(result),
        onVisualData: (frequencies) => renderer.showFrequencies(frequencies),
      });
      renderer.setRecording(true);
    } catch (error) {
      renderer.setRecording(false);
      const reason = error instanceof Error ? error.message : undefined;
      // The user has changed their mind.
      if (reason === 'ConnectionExplicitClose') return;
      renderer.showNotice(language.strings[notices.get(reason) ?? 'errorSpeechUnavailable']);
    }
  }

  #hear({ type, text, requestId }: RecognitionResult): void {
    const { language, renderer, settings } = this.parts;
    if (type === 'error') {
      report('Failed to recognize voice', text);
      if (text === 'RecognitionTooMuchSpeechTimeout') renderer.showNotice(language.strings.errorSpeechTooMuchTimeout);
      renderer.setRecording(false);
      return;
    }
    const whole = [this.#waiting?.text, text].filter(Boolean).join(' ');
    if (whole && (text || type === 'final')) renderer.setRecognizedText(whole);
    if (type === 'partial' || !text) return;
    renderer.setRecording(false);
    if (settings.enableSpeechAutoSend)
      this.#timers.start('send', readingTime, () => this.#sendSpoken(whole, requestId));
    else this.#waiting = { speechId: requestId, text: whole };
  }

  #sendSpoken(text: string, speechId: string): void {
    const { conversation, renderer } = this.parts;
    conversation.send(buildUserTextMessage(text, speechId)).then(
      () => renderer.setRecognizedText(''),
      // It stays in the input, where the user can send it again.
      (error: unknown) => report('What was said could not be sent', error),
    );
  }
}
