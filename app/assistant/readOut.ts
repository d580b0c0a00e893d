import { log, services } from 'vkcore';
import { getBotLanguage } from '../i18n/localisation.ts';
import { isFeatureEnabled } from '../shell/developerSettings.ts';
import { Constants } from '../vocabulary/index.ts';

const logger = () => log.VKCoreLogger.getLogger();

const isInLanguage = ({ lang }: SpeechSynthesisVoice, language: string) => lang.toLowerCase().startsWith(language);

/** Reads the assistant's messages aloud, for users who have chosen that in the settings. */
export class ReadOut {
  #speechSynthesis: SpeechSynthesis | undefined;

  /** Loads the user's choice. Developers can turn speech off, whatever the user has chosen. */
  async prepare(): Promise<void> {
    const preference = await services.UserPreferencesProvider.getInstance().getPreference(
      Constants.PREFERENCE_BOT_READ_OUT,
    );
    const isOn = String(preference) === 'true' && isFeatureEnabled('enableBotReadOut');
    this.#speechSynthesis = isOn && 'speechSynthesis' in window ? window.speechSynthesis : undefined;
  }

  readOut(text: string): void {
    const synthesis = this.#speechSynthesis;
    if (!synthesis || !text) return;
    const utterance = new SpeechSynthesisUtterance(text);
    const language = getBotLanguage();
    const voices = synthesis.getVoices();
    const matchingVoices = voices.filter((voice) => isInLanguage(voice, language));
    utterance.voice = matchingVoices.find((voice) => voice.default) ?? matchingVoices[0] ?? voices[0] ?? null;
    utterance.lang = language;
    utterance.pitch = 1;
    utterance.rate = 1.1;
    utterance.onerror = ({ error }) => {
      // These errors only mean that the app has stopped reading.
      if (error !== 'canceled' && error !== 'interrupted') logger().error('speechSynthesis.onerror', error);
    };
    synthesis.speak(utterance);
  }

  stop(): void {
    this.#speechSynthesis?.cancel();
  }
}
