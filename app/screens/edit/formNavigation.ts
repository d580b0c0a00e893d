import type { model } from 'vkcore';
import type {
  StripContextualActionDetail,
  StripItemSelectionDetail,
} from '../../kestrix-composites/kx-vkm/card-vertical-strip/index.ts';
import type { FormFieldProps } from '../../layout/layoutField.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { isManyToMany } from '../../navigation/recordFacts.ts';
import { type ChosenAction, handleAction } from '../../recordActions/handleAction.ts';
import type { RecordForm } from '../../records/form/recordForm.ts';
import { relationOf, type StripSubject, toPairs } from '../../records/relation.ts';
import { onCardCreateInEdit, pickInEdit } from '../../records/relationUtils.ts';
import type { ChildObject } from '../../shell/navigationParameters.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { isEmpty } from '../../templates/record.ts';
import {
  EDIT_CHILD_DRILLDOWN,
  EDIT_CHILD_LIST_SHOW_MORE,
  NAVIGATION_ACTION_CHILD_DRILLDOWN,
  NAVIGATION_ACTION_CHILD_LIST,
} from '../../vocabulary/constants.ts';
import { Constants } from '../../vocabulary/index.ts';

/** The screen that shows the form. */
interface Host {
  readonly currentStateId: string;
  readonly routerState: { readonly objectName: string; readonly childObject?: ChildObject | undefined };
  /** Returns the record that has the items of a child collection. A form may also show items of another record. */
  findHolder(childName: string, row: model.Row): model.Row;
  /** Called when an item has been changed or removed. */
  onChanged(): void;
}

/** The record that an item belongs to, and the screen where that record is edited. */
interface Owner {
  readonly stateId: string;
  readonly objectName: string;
  readonly row: model.Row;
}

/** Opens the form for an item. The item is stored in the edited record, which is saved later. */
function openForm({ objectName, row }: Owner, child: ChildObject, type: 'create' | 'edit'): void {
  const childObject = { ...child, type, isParentEdit: true };
  handleNavigation(NAVIGATION_ACTION_CHILD_DRILLDOWN, objectName, row, EDIT_CHILD_DRILLDOWN, { childObject });
}

/** Opens screens from a form: for items of its record, and for lists from which users choose the values of fields. */
export class FormNavigation {
  constructor(
    private readonly host: Host,
    private readonly findForm: () => RecordForm | undefined,
  ) {}

  /** Opens the list from which the user chooses a field's value. */
  readonly pick = ({ detail: props }: CustomEvent<FormFieldProps>): void => {
    const form = this.findForm();
    if (!form) return;
    const { objectName, childObject } = this.host.routerState;
    const owner = { stateId: this.host.currentStateId, objectName, row: form.row };
    const pairs = toPairs(props.fieldMapping);
    const enteredPairs = pairs.filter(({ sourceKey }) => form.hasEntered(sourceKey));
    // The picked record also proposes values for other fields, such as a price. A price that the user has entered for
    // another product is replaced as well.
    const isReplacing = pairs.some((pair) => !enteredPairs.includes(pair) && !isEmpty(form.values[pair.sourceKey]));
    const fieldMapping = isReplacing ? pairs : pairs.filter((pair) => !enteredPairs.includes(pair));
    const relation = { name: props.targetEntity ?? '', props: { ...props, fieldMapping } };
    pickInEdit({ ...owner, ...(childObject && { editedItem: { childObject, values: form.values } }) }, relation);
  };

  readonly add = ({ detail: subject }: CustomEvent<StripSubject>): void => {
    const owner = this.#ownerOf(subject);
    if (!owner) return;
    const relation = relationOf(subject);
    if (isManyToMany(relation)) onCardCreateInEdit(owner, relation);
    else openForm(owner, relation, 'create');
  };

  readonly open = ({ detail: { related, itemKey } }: CustomEvent<StripItemSelectionDetail<StripSubject>>): void => {
    const owner = this.#ownerOf(related);
    if (related?.props.disableDrilldown === true) return;
    if (owner && related && itemKey) openForm(owner, relationOf(related, itemKey), 'edit');
  };

  readonly openList = ({ detail: subject }: CustomEvent<StripSubject | null>): void => {
    const owner = this.#ownerOf(subject);
    if (!owner || !subject) return;
    const childObject = { ...relationOf(subject), isParentEdit: true };
    handleNavigation(NAVIGATION_ACTION_CHILD_LIST, owner.objectName, owner.row, EDIT_CHILD_LIST_SHOW_MORE, {
      childObject,
    });
  };

  readonly runAction = ({
    detail: { related, itemKey, action },
  }: CustomEvent<StripContextualActionDetail<StripSubject> & { readonly action: ChosenAction }>): void => {
    const [form, owner] = [this.findForm(), this.#ownerOf(related)];
    if (!form || !owner || !related || !itemKey) return;
    logGesture(Constants.EDIT_CONTEXT_ITEM_ACTION, related.name, { ACTION: action.name });
    const relation = relationOf(related, itemKey);
    if (action.value === Constants.ACTION_EDIT) {
      openForm(owner, relation, 'edit');
      return;
    }
    form.edits.begin(form.row);
    const isChanged = handleAction(action, owner.objectName, owner.row, undefined, {
      // With the form's own `stateId`, the form would mistake the result of this write for the result of its own save.
      stateId: `${owner.stateId}-items`,
      childObject: { ...relation, isParentEdit: true },
      childActionName: action.childActionSelected?.name ?? action.childActionSelected?.id,
      labelSingular: 'isChild' in related ? related.labelSingular : related.label,
    });
    if (!isChanged) return;
    form.refresh();
    form.runScriptsOf([relation.name]);
    this.host.onChanged();
  };

  #ownerOf(subject: Pick<StripSubject, 'name'> | null | undefined): Owner | undefined {
    const { currentStateId: stateId, routerState } = this.host;
    const row = this.findForm()?.row;
    return row && { stateId, objectName: routerState.objectName, row: this.host.findHolder(subject?.name ?? '', row) };
  }
}
