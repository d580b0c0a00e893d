import { actions, model, state } from 'vkcore';
import { findChildItems } from '../navigation/recordFacts.ts';
import { type FieldMapping, getRouteDefForFeature, getRouteDefForRelatedEntity } from '../navigation/routeDefHelper.ts';
import type { FieldPair, RelatedObject } from '../shell/navigationParameters.ts';
import { logGesture } from '../shell/userActionLog.ts';
import type { Values } from '../templates/record.ts';
import { Constants, type UserActionId } from '../vocabulary/index.ts';
import { type ActionRequest, getTargetRecord } from './actionRequest.ts';
import { type Change, type SaveOptions, saveChange, saveValues } from './saveChange.ts';

// Changes that users make with a single tap on a card.

/** Describes the records that the screen shows. */
export interface Feature {
  readonly objectName: string;
  readonly type?: string | undefined;
  /** True if the record is shown as related to the screen's own record. */
  readonly isRelated?: boolean;
}

/**
 * Maps the field of related records to the field of their parent. Only the first pair links the records. Further pairs
 * just copy titles.
 */
export function getPrimaryFieldMapping([pair]: readonly FieldPair[] = []): FieldMapping {
  return pair ? { [pair.targetKey]: pair.sourceKey } : {};
}

type Relation = readonly [
  related?: RelatedObject | undefined,
  mapping?: FieldMapping | undefined,
  parent?: Values | undefined,
];

function routeOf(feature: Feature, ...[related, mapping = {}, parent]: Relation) {
  return related
    ? getRouteDefForRelatedEntity(related.name, feature.objectName, mapping, parent)
    : getRouteDefForFeature(feature);
}

const taskGestures: Readonly<Record<string, UserActionId>> = {
  detail: Constants.DETAIL_TOGGLE_TASK,
  bot: Constants.BOT_TOGGLE_TASK,
  calendar: Constants.CALENDAR_TOGGLE_TASK,
};

/**
 * Saves a change, and shows it as soon as the device has stored it, without waiting for the server. It isn't shown
 * earlier, since a task that the user has seen as completed must stay completed if the app ends. A refused change is
 * reverted.
 */
async function saveAndShow(place: SaveOptions, row: model.Row, change: Change): Promise<void> {
  const show = () => state.store.dispatch(actions.changeShownRows(place.key, place.request));
  await saveChange(place, row, change, show);
  show();
}

/**
 * Completes a task, or reopens it. `source` is the kind of screen: "list", "detail", "bot" and so on. Resolves when the
 * save is finished. The store contains its result.
 */
export async function toggleTask(
  task: model.Row,
  feature: Feature,
  stateId: string,
  source: string,
  ...relation: Relation
): Promise<void> {
  const [related, ...link] = relation;
  logGesture(taskGestures[source] ?? model.UserActionType.LIST_TOGGLE_TASK, feature.objectName);
  const request = { ...routeOf(feature, related && { name: 'tasks' }, ...link), autoRefresh: true, type: source };
  const StatusCode = task.get('StatusCode') === 'COMPLETE' ? 'IN_PROGRESS' : 'COMPLETE';
  await saveAndShow({ key: stateId, request }, task, () => {
    Object.assign(task.currentValues, { StatusCode });
    return ['StatusCode'];
  });
}

/**
 * Adds a record to the favorites, or removes it. `shownRows` are the screen's rows in the store, which are updated with
 * the new mark.
 */
export function toggleFavorite(
  row: model.Row,
  feature: Feature,
  stateId = '',
  shownRows?: model.CollectionOfRows,
  ...relation: Relation
): void {
  const [related] = relation;
  const relatedKey = related && `${stateId}-${related.name}`;
  void state.store.dispatch(actions.toggleFavorite(stateId, routeOf(feature, ...relation), row, shownRows, relatedKey));
}

/** `objective` is an item from the record's objectives. */
export function toggleObjective(stateId: string, objectName: string, objective: Values, row: model.Row): void {
  const name = 'ActivityObjectives';
  const keyName = model.Row.getChildPrimaryKeyName(name, row.getDefinition().typeDefinition) ?? '';
  const request = { objectName, autoRefresh: true, type: 'detail' };
  void saveAndShow({ key: stateId, request }, row, () => {
    const { items, index } = findChildItems(row, { name, itemKey: { name: keyName, value: objective[keyName] } });
    const item = items[index];
    if (item) item.CompletedFlag = !item.CompletedFlag;
    return [name];
  });
}

const responseCodes: Readonly<Record<string, string>> = {
  [Constants.ACTION_ACCEPT_APPT]: 'ACCEPT',
  [Constants.ACTION_REJECT_APPT]: 'REJECT',
  [Constants.ACTION_TENTATIVELY_ACCEPT_APPT]: 'TENTATIVELY_ACCEPT',
};

/** Answers the invitation for which the action was chosen. */
export function respond(request: ActionRequest): undefined {
  const { action, stateId, storeType = 'detail', relatedObject } = request;
  const { objectName, row } = getTargetRecord(request);
  const feature = { objectName, isRelated: relatedObject !== undefined };
  handleApptInvite(action.value ?? '', row, feature, stateId, storeType);
}

/** Answers an invitation. If `noCommit` is true, the screen saves the appointment itself. */
export function handleApptInvite(
  actionId: string,
  appointment: model.Row,
  feature: Feature,
  stateId: string,
  source: string,
  noCommit = false,
): void {
  const ResponseCode = responseCodes[actionId] ?? actionId;
  logGesture(`${source}_${ResponseCode}_appointment_invite`, feature.objectName);
  if (appointment.get('ResponseCode') === ResponseCode) return;
  const { isRelated } = feature;
  const request = { ...getRouteDefForFeature(feature), autoRefresh: true, type: source, isRelated };
  if (noCommit) appointment.put('ResponseCode', ResponseCode);
  else void saveValues({ key: stateId, request }, appointment, { ResponseCode });
}
