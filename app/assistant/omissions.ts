import { bot, type model } from 'vkcore';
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

/** Attributes that contain the customer's name, depending on the object type. */
const customerNames = ['AccountName', 'TargetPartyName', 'CustomerPartyName'];

/** Names a record and its customer, as in "Opportunity: Heat recovery, Bandon Distillery." */
export function describeRecord(row: model.Row | undefined): readonly string[] {
  if (!row) return [];
  const customer = customerNames.map((name) => row.get(name)).find(Boolean);
  // The server puts together the whole name of a new contact.
  const ownName = [row.get('PersonFirstName'), row.get('PersonLastName')].filter(Boolean).join(' ');
  const NAME = [row.getPrimaryDisplayAttributeName() || ownName, customer].filter(Boolean).join(', ');
  const OBJ_TYPE = row.getDefinition().getTypeDefinition().labelSingular;
  return NAME ? [getTranslatedText('VK_RECORD_NAMED', { OBJ_TYPE, NAME })] : [];
}

/**
 * Returns the notice of a form that the assistant opens. For changes and new items of a record, it begins with the
 * record, so that users notice a wrong one before they save.
 */
export function describeForm(
  action: bot.CreateUserAction | bot.EditUserAction,
  row: model.Row | undefined,
): readonly string[] {
  const isEdit = action instanceof bot.EditUserAction;
  // The form doesn't show the participants of an appointment, and hides the town of a new address.
  const names = isEdit ? (action.addedItems ?? []).map(({ values }) => String(values.ContactName ?? values.City)) : [];
  return [
    ...(isEdit || action.child ? describeRecord(row) : []),
    ...(names.length > 0 ? [getTranslatedText('VK_ADDED_PEOPLE', { NAMES: names.join(', ') })] : []),
    ...describeOmissions(action, row),
  ];
}
