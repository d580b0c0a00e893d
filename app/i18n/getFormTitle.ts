import { Translations } from 'kxs/kxtranslation';
import { say as commonTexts } from './common.ts';
import { say } from './forms.ts';
import { toMidSentence } from './toMidSentence.ts';

const sentences = { new: 'CREATE_VIEW', edit: 'EDIT_VIEW' } as const;
const verbs = { new: say.texts.labels.new, edit: commonTexts.texts.labels.edit } as const;

/**
 * Returns the title of a form, such as "New account". Languages such as German put the verb after the object, so each
 * language has its own sentence. If a company has changed only the verb, the title is that verb followed by the object.
 */
export function getFormTitle(verb: keyof typeof sentences, object = ''): string {
  const label = toMidSentence(object);
  const name = sentences[verb];
  const key = `accessibility.${name}` as const;
  const verbText = say(`labels.${verb}`);
  const isAppSentence = Translations.getResource(key) === say.texts.accessibility[name];
  if (isAppSentence && verbText !== verbs[verb]) return `${verbText} ${label}`;
  const sentence = say(key, label);
  return sentence.startsWith(label) ? sentence.replace(label, () => object) : sentence;
}
