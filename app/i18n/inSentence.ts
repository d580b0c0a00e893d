import { getTextLocale } from './textLocale.ts';
import { translate } from './translate.ts';

/** For the middle of a sentence. A name with more capitals than its first, such as an abbreviation, keeps them. */
export const inSentence = (label = ''): string =>
  /^\p{Lu}\P{Lu}*$/u.test(label) && !getTextLocale().startsWith('de') ? label.toLowerCase() : label;

const sentences = {
  new: 'accessibility.CREATE_VIEW',
  edit: 'accessibility.EDIT_VIEW',
} as const;

/**
 * What a form is called: "New account". Languages such as German have the verb behind it, as their sentence says. Companies
 * that have only changed the verb are taken by their word.
 */
export function nameForm(verb: keyof typeof sentences, object = ''): string {
  const label = inSentence(object);
  const sentence = translate(sentences[verb], label);
  const word = translate(`labels.${verb}`);
  if (!sentence.toLowerCase().includes(word.toLowerCase())) return `${word} ${label}`;
  return sentence.startsWith(label) ? sentence.replace(label, () => object) : sentence;
}
