import type { model } from 'vkcore';
import { PageMessages } from '../../dialogs/pageMessages.ts';
import { say } from '../../i18n/duplicates.ts';
import { getTextLocale } from '../../i18n/textLocale.ts';
import type { FormField } from '../../layout/layoutField.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { getParentRecordName } from '../../navigation/recordFacts.ts';
import { formFieldsOf, isInline } from '../../records/form/formSections.ts';
import type { RecordForm } from '../../records/form/recordForm.ts';
import { isEmpty } from '../../templates/record.ts';
import { Constants } from '../../vocabulary/index.ts';

const phones: readonly string[] = ['phone', 'mobile'];
const texts: readonly string[] = [...phones, 'email', 'url', 'text', 'multiLineText'];

/** Digits that two spellings of a phone number share. Country and area codes are often missing. */
const localDigits = 7;

const toComparable = (value: unknown, isPhone: boolean) =>
  isPhone ? String(value).replace(/\D/g, '').slice(-localDigits) : String(value).trim().toLowerCase();

/** Whether the user has typed something that the existing record lacks, or another phone number or email address. */
function isNewDetail({ name, rawDisplayType, isLov }: FormField, typed: model.Row, existing: model.Row): boolean {
  const [value, current] = [typed.get(name), existing.get(name)];
  if (isEmpty(value) || isLov || !texts.includes(rawDisplayType)) return false;
  if (isEmpty(current)) return true;
  const isPhone = phones.includes(rawDisplayType);
  return (isPhone || rawDisplayType === 'email') && toComparable(value, isPhone) !== toComparable(current, isPhone);
}

/**
 * Offers to put the user's new details into the existing record that they have chosen instead of creating a duplicate.
 * The message contains the values that would be replaced. The button opens the record's form, where the user can check
 * the new ones.
 */
export function offerNewDetails({ sections, row }: RecordForm, objectName: string, existing: model.Row): void {
  const fields = sections
    .peek()
    .filter((section) => !isInline(section))
    .flatMap(formFieldsOf)
    .filter((field) => isNewDetail(field, row, existing));
  if (fields.length === 0) return;
  const enteredValues = Object.fromEntries(fields.map(({ name }) => [name, row.get(name)]));
  const isReplacing = fields.some(({ name }) => !isEmpty(existing.get(name)));
  const details = fields.map(({ name, label = '' }) => {
    const current = existing.get(name);
    return isEmpty(current)
      ? label
      : say('possibleDuplicates.CHANGED_DETAIL', label, String(row.get(name)), String(current));
  });
  const list = new Intl.ListFormat(getTextLocale(), { type: 'unit' }).format(details);
  const text = isReplacing ? 'possibleDuplicates.OTHER_DETAILS' : 'possibleDuplicates.NEW_DETAILS';
  const messages = PageMessages.getInstance();
  const messageId = `newDetails-${existing.getPrimaryKeyValue()}`;
  messages.show({
    // The message may still be visible on other screens.
    message: say(text, list, getParentRecordName(existing)),
    messageId,
    isToastBanner: true,
    buttonLabel: say(isReplacing ? 'possibleDuplicates.REPLACE' : 'possibleDuplicates.ADD'),
    callback: () => {
      messages.remove((shown) => shown.messageId === messageId);
      handleNavigation(Constants.NAVIGATION_ACTION_EDIT, objectName, existing, undefined, { enteredValues });
    },
  });
}
