import type { model } from 'vkcore';
import { toMidSentence } from '../i18n/toMidSentence.ts';
import { getTranslatedText } from './texts.ts';

interface Omissions {
  readonly isSingle?: boolean;
  readonly ignoredWords?: readonly string[];
}

export const listQuoted = (words: readonly string[]): string => words.map((each) => `“${each}”`).join(', ');

export const describeIgnoredWords = ({ ignoredWords = [] }: Omissions): readonly string[] =>
  ignoredWords.length === 0 ? [] : [getTranslatedText('VK_IGNORED_VALUES', { VALUES: listQuoted(ignoredWords) })];

/** Lists what the user has asked for, but still has to enter in the form. */
export function describeOmissions(omissions: Omissions, row: model.Row | undefined): readonly string[] {
  const type = row?.getDefinition().getTypeDefinition();
  const rule = type?.getAttribute('RecurTypeCode');
  const parameters = { OBJ_TYPE: toMidSentence(type?.labelSingular ?? ''), FIELD_NAME: rule?.label ?? '' };
  const isSingle = omissions.isSingle && type && !row?.get('RecurTypeCode');
  return [
    ...(isSingle ? [getTranslatedText(rule ? 'VK_FORM_SINGLE' : 'VK_CONFIRM_SINGLE', parameters)] : []),
    ...describeIgnoredWords(omissions),
  ];
}
