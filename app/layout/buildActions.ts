import { util } from 'vkcore';
import { say } from '../i18n/layouts.ts';
import { type KeyOf, translateLabelId } from '../i18n/translate.ts';
import { findIcon } from '../icons/names.ts';
import { checkUserAccessPrivileges } from '../userAccess/userSettings.ts';
import { iconMapping } from '../vocabulary/iconMapping.ts';
import {
  type ActionType,
  type ChildAction,
  type ChildActions,
  type ContextualAction,
  isDeletion,
  isEdit,
} from './contextualAction.ts';
import type { ActionDefinition, LayoutAction } from './definition.ts';

const { icons } = iconMapping;

/**
 * Returns the question that confirms an action. The code that runs the action recognizes the user's answer by its id.
 */
const confirmation = (
  id: string,
  text = say('actions.deleteActionText'),
  label = say('labels.confirm'),
): ChildActions => ({
  text,
  childActions: [
    { id: `${id}.confirm`, label, icon: icons.delete, isDangerous: true },
    { id: `${id}.cancel`, label: say('labels.cancelNoAction'), icon: icons.cancel },
  ],
});

const choice = (id: string, labelKey: KeyOf<typeof say>, details: Partial<ChildAction>): ChildAction => ({
  id,
  label: say(labelKey),
  icon: icons.delete,
  type: 'regular',
  ...details,
});

const editAction = { name: 'edit', value: 'EDIT', icon: icons.edit };

const choicesOf: Readonly<Record<Exclude<ActionType, 'regular' | 'confirm'>, (id: string) => readonly ChildAction[]>> =
  {
    apptRecurEdit: (id) => [
      choice(`${id}.instance`, 'labels.apptInstance', editAction),
      choice(`${id}.series`, 'labels.apptSeries', editAction),
    ],
    apptSeriesEdit: (id) => [choice(`${id}.seriesOnly`, 'labels.apptSeries', editAction)],
    notifyRunningLate: (id) => [
      choice(`${id}.text`, 'labels.text', { name: 'text', value: 'TEXT', icon: icons.text }),
      choice(`${id}.email`, 'labels.email', { name: 'email', value: 'EMAIL', icon: icons.email }),
    ],
    apptRecurDelete: (id) => [
      choice(`${id}.instance`, 'labels.apptInstance', {
        name: 'deleteInst',
        value: 'APPTRECURDELETE',
        children: confirmation(`${id}.instance`),
      }),
      choice(`${id}.series`, 'labels.apptSeries', {
        name: 'deleteSeries',
        value: 'APPTRECURDELETE',
        children: confirmation(`${id}.series`, say('actions.deleteSeriesText')),
      }),
    ],
    apptSeriesDelete: (id) => [
      choice(`${id}.seriesOnly`, 'labels.apptSeries', {
        value: 'APPTSERIESDELETE',
        // The code that deletes the series expects ".instance" here, too.
        children: confirmation(`${id}.instance`, say('actions.deleteSeriesText')),
      }),
    ],
  };

/** Texts above some choices. Menus of cards only show those that explain why there's a single choice. */
const questions: Readonly<Record<string, KeyOf<typeof say>>> = {
  apptRecurEdit: 'actions.editSeriesQuestion',
  apptRecurDelete: 'actions.deleteSeriesQuestion',
  apptSeriesEdit: 'actions.onlySeriesNote',
  apptSeriesDelete: 'actions.onlySeriesNote',
};

const hasChoices = (id: string): id is keyof typeof choicesOf => Object.hasOwn(choicesOf, id);

function getTypeAndChoices(id: string): Pick<ContextualAction, 'type' | 'children'> {
  if (id === 'delete') return { type: 'confirm', children: confirmation(id) };
  if (hasChoices(id)) {
    const question = questions[id];
    const text = question && { text: say(question) };
    const childActions = choicesOf[id](id);
    return { type: id, children: { ...(childActions.length > 1 && { hiddenParent: true }), ...text, childActions } };
  }
  return { type: 'regular' };
}

/**
 * Changes the texts of the "delete" action for items that connect two records, since deleting such an item keeps both
 * records.
 */
export function relabelDeletion(action: ContextualAction): ContextualAction {
  if (action.name !== 'delete') return action;
  const label = say('actions.remove');
  return { ...action, label, children: confirmation(action.name, say('actions.removeActionText'), label) };
}

/** Changes the question of the "delete" action for items in a form, which keeps them until the user saves it. */
export const delayDeletion = (action: ContextualAction): ContextualAction =>
  action.name === 'delete'
    ? { ...action, children: confirmation(action.name, say('actions.deleteOnSaveText')) }
    : action;

function isAllowed({ id, context }: ActionDefinition, objectType: string, isInChild: boolean): boolean {
  if (context) {
    if (context.target?.isChild) return checkUserAccessPrivileges(objectType, 'update');
    return context.target?.name === undefined || checkUserAccessPrivileges(context.target.name, 'create');
  }
  if (isInChild || isEdit(id)) return checkUserAccessPrivileges(objectType, 'update');
  if (isDeletion(id)) return checkUserAccessPrivileges(objectType, 'delete');
  return id !== 'create' || checkUserAccessPrivileges(objectType, 'create');
}

const feedActionName = 'viewActivities';

/**
 * Removes the action that opens activity feeds, and appends it again as soon as the server confirms that it supports
 * feeds.
 */
function addFeedActionLater(actions: ContextualAction[]): ContextualAction[] {
  const feedActions = actions.filter(({ name }) => name === feedActionName);
  if (feedActions.length === 0) return actions;
  const availableActions = actions.filter(({ name }) => name !== feedActionName);
  void util.Utility.isHalcyneAvailable().then((isAvailable) => isAvailable && availableActions.push(...feedActions));
  return availableActions;
}

/**
 * Returns the actions that the user may take on a record, or on the items of a child collection, in the layout's order.
 */
export function buildActions(
  layoutActions: readonly LayoutAction[],
  definitions: readonly ActionDefinition[],
  objectType: string,
  isInChild = false,
): ContextualAction[] {
  const actions = layoutActions.flatMap(({ id, rendered }): readonly ContextualAction[] => {
    const definition = definitions.find((candidate) => candidate.id === id);
    if (!definition || !isAllowed(definition, objectType, isInChild)) return [];
    const { iconId, labelId, value, context } = definition;
    const label = labelId ? translateLabelId(labelId) : id;
    const conditions = { ...(context && { context }), ...(rendered && { rendered }) };
    const icon = findIcon(iconId) ?? iconMapping.otherAction;
    return [{ name: id, icon, label, value, ...getTypeAndChoices(id), ...conditions }];
  });
  return addFeedActionLater(actions);
}
