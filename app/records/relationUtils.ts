import { type model, util } from 'vkcore';
import { openActionSheet, showMessage } from '../dialogs/dialogUtils.ts';
import { say } from '../i18n/relation.ts';
import { toMidSentence } from '../i18n/toMidSentence.ts';
import { handleNavigation } from '../navigation/actionHandler.ts';
import { HandOver } from '../navigation/handOver.ts';
import { isManyToMany } from '../navigation/recordFacts.ts';
import type { ChildObject, FilterItems, ItemKey, NavigationParameters } from '../shell/navigationParameters.ts';
import { logGesture } from '../shell/userActionLog.ts';
import { isEmpty, itemsOf, type Values } from '../templates/record.ts';
import { checkUserAccessPrivileges } from '../userAccess/userSettings.ts';
import { NAVIGATION_ACTION_PICKER, PICKER_OPEN_ACTION } from '../vocabulary/constants.ts';
import { Constants, type UserActionId } from '../vocabulary/index.ts';
import { readSeries } from './readSeries.ts';
import { getFailureText } from './saving/refusedSave.ts';
import { expectPartner, parkedRow, pickedFor } from './saving/returnedRecords.ts';

const { CREATE, PICK } = Constants.RELATION_CREATION_OPTIONS;

/** Item of the parked record that was being edited when the picker opened. */
export const parkedItemKey = new HandOver<ItemKey>(`${Constants.CURRENT_ROW}-${Constants.CHILD_ITEM_KEY}`);

/** Child collection or related list that is about to get another entry. */
export interface Relation extends ChildObject {
  readonly isChild?: boolean;
}

/** Screen to which the user returns, with the record that gets the new entry. */
interface Caller {
  readonly stateId: string;
  readonly objectName: string;
  readonly row: model.Row;
}

interface EditCaller extends Caller {
  /** Item that is being edited, if the form is for a single item. */
  readonly editedItem?: { readonly childObject: ChildObject; readonly values: Values };
}

/** Returns a filter that leaves out the records that are already linked. */
function filterLinkedItems(row: model.Row, relation: Relation): FilterItems {
  const [link] = relation.props?.fieldMapping ?? [];
  const items = relation.isChild ? itemsOf(row.currentValues, relation.props?.childName ?? relation.name) : [];
  if (!link || items.length === 0) return { key: '', values: [] };
  return { key: link.targetKey, values: items.map((item) => item[link.sourceKey]) };
}

/** Returns a filter that leaves out the related records that the list already shows. */
function filterRelatedRows(rows: readonly model.Row[], { props }: Relation): FilterItems {
  const [link] = props?.fieldMapping ?? [];
  if (!link || rows.length === 0) return { key: '', values: [] };
  const key = props?.targetEntity === 'contacts' ? link.sourceKey : link.targetKey;
  return { key, values: rows.map((row) => row.get(key)) };
}

function create({ objectName, row, stateId }: Caller, relation: Relation, gesture: UserActionId): void {
  if (relation.isChild && isManyToMany(relation)) {
    parkedRow.put(row, stateId);
    expectPartner(stateId, relation);
  }
  logGesture(gesture, relation.name);
  const relatedObject = { ...relation, type: 'create' };
  handleNavigation(Constants.NAVIGATION_ACTION_RELATED_CREATE, objectName, row, undefined, { relatedObject });
}

function pick({ row, stateId }: Caller, { props = {} }: Relation, parameters: NavigationParameters): void {
  parkedRow.put(row, stateId);
  pickedFor.put(props, stateId);
  const opened = { ...parameters, parentStateId: stateId };
  handleNavigation(NAVIGATION_ACTION_PICKER, props.targetEntity, row, PICKER_OPEN_ACTION, opened);
}

/** Lets the user pick an existing record or create one. Only many-to-many relations can link existing records. */
function choosePickOrCreate(
  relation: Relation,
  actions: Readonly<Record<typeof CREATE | typeof PICK, () => void>>,
): void {
  if (!isManyToMany(relation)) {
    actions[CREATE]();
    return;
  }
  const { targetEntity } = relation.props ?? {};
  if (targetEntity && !checkUserAccessPrivileges(targetEntity, 'create')) {
    actions[PICK]();
    return;
  }
  openActionSheet({
    title: typeof relation.label === 'string' ? say('relation.ADD', toMidSentence(relation.label)) : undefined,
    items: [
      { id: PICK, label: say('relation.PICK'), icon: 'search' },
      { id: CREATE, label: say('relation.CREATE'), icon: 'plus' },
    ],
    callback: (choice) => choice && actions[choice.id](),
  });
}

/**
 * Calls `add` with the appointment that gets new participants. For an appointment of a series, the user decides whether
 * the others get them too.
 */
function chooseAppointment({ objectName, row }: Caller, add: (row: model.Row) => void): void {
  const seriesId = row.get('RecurSeriesId');
  if (isEmpty(seriesId) || util.isSameKey(seriesId, row.getPrimaryKeyValue())) {
    add(row);
    return;
  }
  const addToSeries = async () => {
    const series = await readSeries(objectName, seriesId);
    if (series) add(series);
    else showMessage({ message: getFailureText(), type: 'MESSAGE_TYPE_ERROR' });
  };
  openActionSheet({
    title: say('relation.SERIES_QUESTION'),
    items: [
      { id: 'instance', label: say('relation.THIS_APPOINTMENT') },
      { id: 'series', label: say('relation.SERIES') },
    ],
    callback(choice) {
      if (choice?.id === 'series') void addToSeries();
      else if (choice) add(row);
    },
  });
}

/**
 * Adds an entry from a list or a page that shows a record's child items or related records. `shownRows` are the related
 * records that are already displayed.
 */
export function onCardCreate(caller: Caller, relation: Relation, shownRows: readonly model.Row[]): void {
  const isJoined = relation.isChild === true && isManyToMany(relation);
  const add = (row: model.Row) => {
    const target = { ...caller, row };
    choosePickOrCreate(relation, {
      [CREATE]: () => create(target, relation, Constants.SUMMARY_RELATED_CREATE_ACTION),
      [PICK]: () => {
        const filterItems = isJoined ? filterLinkedItems(row, relation) : filterRelatedRows(shownRows, relation);
        pick(target, relation, { mode: 'multi', filterItems });
      },
    });
  };
  if (isJoined) chooseAppointment(caller, add);
  else add(caller.row);
}

/** Returns the name that the user has typed into a field instead of choosing a record. */
function findTypedName(values: Values, { props }: Relation): string | undefined {
  const [link, title] = props?.fieldMapping ?? [];
  const name = props?.mode === 'single' && link && title && isEmpty(values[link.sourceKey]) && values[title.sourceKey];
  return typeof name === 'string' ? name : undefined;
}

/** Opens a picker for a form field that refers to another record, or for a child collection in the form. */
export function pickInEdit({ editedItem, ...caller }: EditCaller, relation: Relation): void {
  const { objectName: parentObjectName, row } = caller;
  if (editedItem) {
    const { children } = row.getDefinition().typeDefinition;
    const name = children.get(editedItem.childObject.name)?.primaryKey;
    if (name) parkedItemKey.put({ name, value: editedItem.values[name] });
  }
  const { hierarchical, mode } = relation.props ?? {};
  pick(caller, relation, {
    hierarchical: hierarchical === true,
    parentObjectName,
    // The same default as in `applyPickedRows`.
    mode: typeof mode === 'string' ? mode : 'multi',
    filterItems: filterLinkedItems(row, relation),
    typedName: findTypedName(editedItem?.values ?? row.currentValues, relation),
    ...(editedItem && { childObject: editedItem.childObject }),
  });
}

/** Adds an entry from a form, whose record isn't saved yet. */
export function onCardCreateInEdit(caller: EditCaller, relation: Relation): void {
  choosePickOrCreate(relation, {
    [CREATE]: () => create(caller, relation, Constants.EDIT_RELATED_CREATE_ACTION),
    [PICK]: () => pickInEdit(caller, relation),
  });
}
