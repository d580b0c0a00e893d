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

/** Time for the user to read the recognized text before it's sent, in milliseconds. */
const readingTime = 200;

const notices = new Map<
  unknown,
  'errorSpeechMultipleConnection' | 'errorSpeechInvalidUrl' | 'errorSpeechTooMuchTimeout'
>([
  ['RecognitionMultipleConnection', 'errorSpeechMultipleConnection'],
  ['RecognitionNotReady', 'errorSpeechInvalidUrl'],
  ['RecognitionProcessingFailure', 'errorSpeechTooMuchTimeout'],
]);

/** Writes recognized speech into the input of the chat window. Also sends it if `enableSpeechAutoSend` is set. */
export class SpeechInput {
  readonly #timers = new Timers<'send'>();
  /** Text in the input, to which recognized speech is added. */
  #inputText = '';
  /** Recognized speech in the input that hasn't been sent yet. */
  #unsentSpeech: { readonly speechId: string; readonly text: string } | undefined;

  constructor(private readonly parts: SpeechInputParts) {}

  /** Call this when the user has changed the text of the input. */
  write(text: string): void {
    this.#inputText = text.trim();
  }

  async toggle(isOn: boolean): Promise<void> {
    const { core, events, language, renderer, settings } = this.parts;
    core.cancelTTS();
    events.trigger('click:voicetoggle', isOn);
    if (!settings.enableSpeech) return;
    if (!isOn) {
      renderer.setRecording(false);
      await core.stopRecognition().catch((error: unknown) => report('Failed to stop speech recognition:', error));
    } else if (isValidLocale(settings.speechLocale.toLowerCase())) {
      await this.#listen();
    } else {
      renderer.showNotice(language.strings.errorSpeechUnsupportedLocale);
    }
  }

  /**
   * Sends a message from the input. If the text still contains the recognized speech, the message refers to the
   * recording.
   */
  async send(input: MessageInput): Promise<void> {
    const speech = this.#unsentSpeech;
    const isSpoken = speech && typeof input === 'string' && input.toLowerCase().includes(speech.text.toLowerCase());
    await this.parts.conversation.send(isSpoken ? buildUserTextMessage(input, speech.speechId) : input);
    this.#reset();
  }

  destroy(): void {
    this.#timers.stopAll();
  }

  #reset(): void {
    this.#unsentSpeech = undefined;
    this.#inputText = '';
  }

  async #listen(): Promise<void> {
    const { core, language, renderer } = this.parts;
    try {
      await core.startRecognition({
        onRecognitionText: (result) => this.#handleResult(result),
        onVisualData: (frequencies) => renderer.showFrequencies(frequencies),
      });
      renderer.setRecording(true);
    } catch (error) {
      renderer.setRecording(false);
      const reason = error instanceof Error ? error.message : undefined;
      // The user canceled the recording.
      if (reason === 'ConnectionExplicitClose') return;
      renderer.showNotice(language.strings[notices.get(reason) ?? 'errorSpeechUnavailable']);
    }
  }

  #handleResult({ type, text, requestId }: RecognitionResult): void {
    const { language, renderer, settings } = this.parts;
    if (type === 'error') {
      report('Failed to recognize voice', text);
      if (text === 'RecognitionTooMuchSpeechTimeout') renderer.showNotice(language.strings.errorSpeechTooMuchTimeout);
      renderer.setRecording(false);
      return;
    }
    const inputText = [this.#inputText, text].filter(Boolean).join(' ');
    if (inputText && (text || type === 'final')) renderer.setRecognizedText(inputText);
    if (type === 'partial' || !text) return;
    renderer.setRecording(false);
    this.#inputText = inputText;
    if (settings.enableSpeechAutoSend)
      this.#timers.start('send', readingTime, () => this.#sendSpoken(inputText, requestId));
    else this.#unsentSpeech = { speechId: requestId, text };
  }

  #sendSpoken(text: string, speechId: string): void {
    const { conversation, renderer } = this.parts;
    conversation.send(buildUserTextMessage(text, speechId)).then(
      () => {
        this.#reset();
        renderer.setRecognizedText('');
      },
      // The text stays in the input, where the user can send it again.
      (error: unknown) => report('Failed to send recognized speech:', error),
    );
  }
}
