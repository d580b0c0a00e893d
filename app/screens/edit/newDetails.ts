import type { model } from 'vkcore';
import { PageMessages } from '../../dialogs/pageMessages.ts';
import { say } from '../../i18n/duplicates.ts';
import { getTextLocale } from '../../i18n/textLocale.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { getParentRecordName } from '../../navigation/recordFacts.ts';
import type { RecordForm } from '../../records/form/recordForm.ts';
import { isRowUpdatable } from '../../templates/contextualActions.ts';
import { Constants } from '../../vocabulary/index.ts';
import { type EnteredDetail, findEnteredDetails } from './enteredDetails.ts';

const messageIdOf = (stateId: string) => `newDetails-${stateId}`;

/** Call this when the user returns to the form of the new record, which still contains the details. */
export const withdrawNewDetails = (stateId: string): void =>
  PageMessages.getInstance().remove(({ messageId }) => messageId === messageIdOf(stateId));

function listDetails(details: readonly EnteredDetail[]): string {
  const texts = details.map(({ label, replacement }) =>
    replacement?.entered && replacement.current
      ? say('possibleDuplicates.CHANGED_DETAIL', label, replacement.entered, replacement.current)
      : label,
  );
  return new Intl.ListFormat(getTextLocale(), { type: 'unit' }).format(texts);
}

/**
 * Offers to put the user's new details into the existing record that they have chosen instead of creating a duplicate.
 * The message contains the values that would be replaced, and names the details that can't be added. The button opens
 * the record's form, where the user can check the new ones.
 */
export function offerNewDetails(stateId: string, form: RecordForm, objectName: string, existing: model.Row): void {
  const details = findEnteredDetails(form, existing);
  if (details.length === 0) return;
  const added = details.filter(({ isAddable }) => isAddable && isRowUpdatable(existing));
  const others = details.filter((detail) => !added.includes(detail));
  const isReplacing = added.some(({ replacement }) => replacement);
  const name = getParentRecordName(existing);
  const text = isReplacing ? 'possibleDuplicates.OTHER_DETAILS' : 'possibleDuplicates.NEW_DETAILS';
  const sentences = [
    ...(added.length > 0 ? [say(text, listDetails(added), name)] : []),
    ...(others.length > 0
      ? [say('possibleDuplicates.NOT_ADDED', listDetails(others.map(({ replacement: _, ...each }) => each)), name)]
      : []),
  ];
  PageMessages.getInstance().show({
    // The message may still be visible on other screens.
    message: sentences.join('. '),
    messageId: messageIdOf(stateId),
    isToastBanner: true,
    ...(added.length > 0 && {
      buttonLabel: say(isReplacing ? 'possibleDuplicates.REPLACE' : 'possibleDuplicates.ADD'),
      callback: () => {
        withdrawNewDetails(stateId);
        const enteredValues = Object.assign({}, ...added.map(({ values }) => values));
        const enteredItems = added.flatMap(({ items = [] }) => items);
        handleNavigation(Constants.NAVIGATION_ACTION_EDIT, objectName, existing, undefined, {
          enteredValues,
          enteredItems,
        });
      },
    }),
  });
}
