/*
 * Builds action sheets in which the current choice has a check mark, and uses them to let the user
 * pick a sort order for a list.
 */
import { openActionSheet } from '../dialogs/dialogUtils.ts';
import { say } from '../i18n/list.ts';
import { logGesture } from '../shell/userActionLog.ts';
import { Constants, type UserActionId } from '../vocabulary/index.ts';
import type { ListSort, SortChoice } from './list/listSort.ts';

/** Adds a check mark to the current choice in an action sheet. */
export const withCheckMark = <Choice extends object>(choice: Choice, isChosen: boolean) => ({
  ...choice,
  ...(isChosen && { icon: 'check', valueClasses: 'action-sheet-item list-choice-chosen' }),
});

export function chooseSort(
  sort: ListSort,
  objectName: string,
  callback: (choice: SortChoice) => void,
  gesture: UserActionId = Constants.LIST_TOGGLE_SORT_CONFIG,
): void {
  logGesture(gesture, objectName);
  // Choices are compared by name.
  const selected = sort.selectedSortDetails.peek()?.name;
  openActionSheet({
    title: say('list.SORT_BY'),
    items: sort.sortAttributes.peek().map((choice) => withCheckMark(choice, choice.name === selected)),
    // Closing the sheet without a choice doesn't reach the caller, so the current order stays.
    callback: (choice) => choice && callback(choice),
  });
}
