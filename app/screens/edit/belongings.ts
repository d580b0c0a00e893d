/*
 * Carries out what users do with the child items of a record while that record is being edited.
 * Each function turns the subject from a card strip into a relation. Adding, opening and listing
 * then lead to another screen, with isParentEdit set, and only a deletion changes the row right
 * here.
 */
import type { model } from 'vkcore';
import type {
  StripContextualActionDetail,
  StripItemSelectionDetail,
} from '../../kestrix-composites/kx-vkm/card-vertical-strip/index.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import type { ChildObject } from '../../navigation/navigationParameters.ts';
import { findChildItems, isManyToMany } from '../../navigation/recordFacts.ts';
import type { ChosenAction } from '../../recordActions/handleAction.ts';
import { relationOf, type StripSubject } from '../../records/relation.ts';
import { onCardCreateInEdit } from '../../records/relationUtils.ts';
import { Constants } from '../../vocabulary/index.ts';

/** The record that is edited, and the screen that it is edited on. */
interface Owner {
  readonly stateId: string;
  readonly objectName: string;
  readonly row: model.Row;
}

const { NAVIGATION_ACTION_CHILD_DRILLDOWN, EDIT_CHILD_DRILLDOWN } = Constants;

/** The item goes into the record that is being edited, which saves it later. */
function openForm({ objectName, row }: Owner, child: ChildObject, type: 'create' | 'edit'): void {
  // The spread comes first, so type and isParentEdit win over values of the same name in the
  // child.
  const childObject = { ...child, type, isParentEdit: true };
  handleNavigation(NAVIGATION_ACTION_CHILD_DRILLDOWN, objectName, row, EDIT_CHILD_DRILLDOWN, { childObject });
}

export function addItem(owner: Owner, subject: StripSubject): void {
  const relation = relationOf(subject);
  // Many-to-many relations need the whole owner, including its stateId. The others open a form for
  // a new child.
  if (isManyToMany(relation)) onCardCreateInEdit(owner, relation);
  else openForm(owner, relation, 'create');
}

export function openItem(owner: Owner, { related, itemKey }: StripItemSelectionDetail<StripSubject>): void {
  // A selection without a subject or key does nothing.
  if (related && itemKey) openForm(owner, relationOf(related, itemKey), 'edit');
}

export function listItems({ objectName, row }: Owner, subject: StripSubject): void {
  const childObject = { ...relationOf(subject), isParentEdit: true };
  const { NAVIGATION_ACTION_CHILD_LIST, EDIT_CHILD_LIST_SHOW_MORE } = Constants;
  handleNavigation(NAVIGATION_ACTION_CHILD_LIST, objectName, row, EDIT_CHILD_LIST_SHOW_MORE, { childObject });
}

/** True when the record has changed by it. */
export function actOnItem(
  owner: Owner,
  { related, itemKey, action }: StripContextualActionDetail<StripSubject> & { readonly action: ChosenAction },
): boolean {
  if (!related || !itemKey) return false;
  const relation = relationOf(related, itemKey);
  // Any action but deletion opens the item. The result is false, because the row hasn't changed at
  // that point.
  if (action.value !== Constants.ACTION_DELETE) {
    openForm(owner, relation, 'edit');
    return false;
  }
  // The position is looked up right before the removal, since earlier removals can shift the
  // items.
  const { collection, index } = findChildItems(owner.row, relation);
  return owner.row.removeChildRow(collection, index);
}
