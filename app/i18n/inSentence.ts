import { Translations } from 'kxs/kxtranslation';
import { forms } from './forms.ts';
import { getTextLocale } from './textLocale.ts';
import { translate } from './translate.ts';

/** For the middle of a sentence. A name with more capitals than its first, such as an abbreviation, keeps them. */
export const inSentence = (label = ''): string =>
  /^\p{Lu}\P{Lu}*$/u.test(label) && !getTextLocale().startsWith('de') ? label.toLowerCase() : label;

const sentences = { new: 'CREATE_VIEW', edit: 'EDIT_VIEW' } as const;

/**
 * What a form is called: "New account". Languages such as German have the verb behind it, as their sentence says. Companies
 * that have changed the verb alone are taken by their word.
 */
export function nameForm(verb: keyof typeof sentences, object = ''): string {
  const label = inSentence(object);
  const name = sentences[verb];
  const key = `accessibility.${name}` as const;
  const word = translate(`labels.${verb}`);
  const isOurs = Translations.getResource(key) === forms.accessibility[name];
  if (isOurs && word !== forms.labels[verb]) return `${word} ${label}`;
  const sentence = translate(key, label);
  return sentence.startsWith(label) ? sentence.replace(label, () => object) : sentence;
}
