import { log, Runtime, translation } from 'vkcore';
import { getBotLanguage } from '../i18n/localisation.ts';
import { en } from './texts/en.ts';

type Bundle = Readonly<Record<string, string>>;
export type TextParameters = NonNullable<
  Parameters<typeof translation.ICUConversionProvider.getICUConvertedString>[0]['map']
>;

const bundles: Readonly<Record<string, () => Promise<Bundle>>> = {
  en: async () => en,
  es: async () => (await import('./texts/es.ts')).es,
};

/** Texts of the assistant in its language, including those that the company has replaced. */
class AssistantTexts {
  bundle: Bundle = en;
}

const texts = () => Runtime.current.getOfUser(AssistantTexts);

/**
 * Await this before the chat shows its first text. Never rejects: without the company's texts, the chat uses those of
 * the app.
 */
export async function loadICUbundles(): Promise<void> {
  const current = texts();
  try {
    const bundle = (await bundles[getBotLanguage()]?.()) ?? en;
    current.bundle = bundle;
    const companyTexts = await translation.TranslationMetaDataProvider.getInstance().fetchTranslationData({
      type: 'bot',
    });
    const replacedTexts = Object.entries(companyTexts).filter(([key, text]) => bundle[key] && typeof text === 'string');
    current.bundle = { ...bundle, ...Object.fromEntries(replacedTexts) };
  } catch (error) {
    log.VKCoreLogger.getLogger().error('Failed to load the texts of the assistant: ', error);
  }
}

/** Returns the key itself if it has no text. */
export function getTranslatedText(key: string, parameters?: TextParameters): string {
  const string = texts().bundle[key];
  if (!string) return key;
  return translation.ICUConversionProvider.getICUConvertedString({ string, ...(parameters && { map: parameters }) });
}
