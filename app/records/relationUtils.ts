import type { model } from 'vkcore';
import { openActionSheet } from '../dialogs/dialogUtils.ts';
import { say } from '../i18n/relation.ts';
import { handleNavigation } from '../navigation/actionHandler.ts';
import { HandOver } from '../navigation/handOver.ts';
import type { ChildObject, FilterItems, ItemKey, NavigationParameters } from '../navigation/navigationParameters.ts';
import { isManyToMany } from '../navigation/recordFacts.ts';
import { logGesture } from '../shell/userActionLog.ts';
import { itemsOf, type Values } from '../templates/record.ts';
import { checkUserAccessPrivileges } from '../userAccess/userSettings.ts';
import { Constants, type UserActionId } from '../vocabulary/index.ts';
import { createdPartner, joiningName, joiningProps, parkedRow, pickedFor } from './saving/returnedRecords.ts';

const { CREATE, PICK } = Constants.RELATION_CREATION_OPTIONS;

/** The item of the parked record that was being edited when the picker opened. */
export const parkedItemKey = new HandOver<ItemKey>(`${Constants.CURRENT_ROW}-${Constants.CHILD_ITEM_KEY}`);

/** A child collection, or a list of related records, that is to get one more. */
export interface Relation extends ChildObject {
  readonly isChild?: boolean;
}

/** The screen that the user comes back to, with the record that gets something. */
interface Caller {
  readonly stateId: string;
  readonly objectName: string;
  readonly row: model.Row;
}

interface EditCaller extends Caller {
  /** The item that is edited, in a form for one. */
  readonly edited?: { readonly childObject: ChildObject; readonly values: Values };
}

/** Leaves out what is linked already. */
function linkedItems(row: model.Row, relation: Relation): FilterItems {
  const [link] = relation.props?.fieldMapping ?? [];
  const items = relation.isChild ? itemsOf(row.currentValues, relation.props?.childName ?? relation.name) : [];
  if (!link || items.length === 0) return { key: '', values: [] };
  return { key: link.targetKey, values: items.map((item) => item[link.sourceKey]) };
}

function relatedRows(rows: readonly model.Row[], { props }: Relation): FilterItems {
  const [link] = props?.fieldMapping ?? [];
  if (!link || rows.length === 0) return { key: '', values: [] };
  const key = props?.targetEntity === 'contacts' ? link.sourceKey : link.targetKey;
  return { key, values: rows.map((row) => row.get(key)) };
}

function create({ objectName, row, stateId }: Caller, relation: Relation, gesture: UserActionId): void {
  if (relation.isChild && isManyToMany(relation)) {
    parkedRow.leave(row, stateId);
    joiningProps.leave(relation.props ?? {});
    joiningName.leave(relation.name);
    // What was saved before is not meant, should the user go back.
    createdPartner.take();
  }
  logGesture(gesture, relation.name);
  const relatedObject = { ...relation, type: 'create' };
  handleNavigation(Constants.NAVIGATION_ACTION_RELATED_CREATE, objectName, row, undefined, { relatedObject });
}

function pick({ row, stateId }: Caller, { props = {} }: Relation, parameters: NavigationParameters): void {
  parkedRow.leave(row, stateId);
  pickedFor.leave(props, stateId);
  const { NAVIGATION_ACTION_PICKER, PICKER_OPEN_ACTION } = Constants;
  const opened = { ...parameters, parentStateId: stateId };
  handleNavigation(NAVIGATION_ACTION_PICKER, props.targetEntity, row, PICKER_OPEN_ACTION, opened);
}

/** Records that exist already can be joined with others. All else is created. */
function choose(relation: Relation, ways: Readonly<Record<typeof CREATE | typeof PICK, () => void>>): void {
  if (!isManyToMany(relation)) {
    ways[CREATE]();
    return;
  }
  const { targetEntity } = relation.props ?? {};
  if (targetEntity && !checkUserAccessPrivileges(targetEntity, 'create')) {
    ways[PICK]();
    return;
  }
  openActionSheet({
    items: [
      { id: PICK, label: say('relation.PICK'), icon: 'search' },
      { id: CREATE, label: say('relation.CREATE'), icon: 'plus' },
    ],
    callback: (choice) => choice && ways[choice.id](),
  });
}

/** For a list or a page that shows what belongs to a record. `shown` are the related records that it shows. */
export function onCardCreate(caller: Caller, relation: Relation, shown: readonly model.Row[]): void {
  choose(relation, {
    [CREATE]: () => create(caller, relation, Constants.SUMMARY_RELATED_CREATE_ACTION),
    [PICK]: () => {
      const isJoined = relation.isChild && isManyToMany(relation);
      const filterItems = isJoined ? linkedItems(caller.row, relation) : relatedRows(shown, relation);
      pick(caller, relation, { mode: 'multi', filterItems });
    },
  });
}

/** For a field of a form that names another record, or for a child collection in there. */
export function pickInEdit({ edited, ...caller }: EditCaller, relation: Relation): void {
  const { objectName: parentObjectName, row } = caller;
  if (edited) {
    const { children } = row.getDefinition().typeDefinition;
    const name = children.get(edited.childObject.name)?.primaryKey;
    if (name) parkedItemKey.leave({ name, value: edited.values[name] });
  }
  const { hierarchical, mode } = relation.props ?? {};
  pick(caller, relation, {
    hierarchical: hierarchical === true,
    parentObjectName,
    // As it is applied afterwards.
    mode: typeof mode === 'string' ? mode : 'multi',
    filterItems: linkedItems(row, relation),
    ...(edited && { childObject: edited.childObject }),
  });
}

/** For a form, whose record is not saved yet. */
export function onCardCreateInEdit(caller: EditCaller, relation: Relation): void {
  choose(relation, {
    [CREATE]: () => create(caller, relation, Constants.EDIT_RELATED_CREATE_ACTION),
    [PICK]: () => pickInEdit(caller, relation),
  });
}
