import { type Observable, observable } from 'kxs/kxobservable';
import { log, services, util } from 'vkcore';
import { say } from '../../i18n/pendingSync.ts';
import { findTranslation, type KeyOf } from '../../i18n/translate.ts';
import type { MenuAction } from '../../kestrix-composites/kx-vkm/contextual-action-sheet/index.ts';
import { getBackgroundStyleClass } from '../../shell/backgroundMapping.ts';
import { FormattingService } from '../../shell/formatting/formattingService.ts';
import { getCalledMethod } from '../../templates/pendingCalls.ts';
import { isValues, type Values } from '../../templates/record.ts';
import { parseSuggestion } from '../../templates/suggestions/salesSuggestions.ts';
import { getSuggestionCardTitle } from '../../templates/suggestions/suggestionTexts.ts';
import { findTypeIcon } from '../../vocabulary/iconMapping.ts';
import { Constants } from '../../vocabulary/index.ts';
import {
  describeDetails,
  findFreeTexts,
  isUnchanged,
  isUndo,
  nameWithoutType,
  type QueuedWrite,
  readSubject,
  shorten,
} from './changeDetails.ts';
import { type ConflictingField, findConflictingFields } from './conflictingFields.ts';

const {
  OFFLINE_TRANSACTION_TYPE_CREATE: create,
  OFFLINE_TRANSACTION_TYPE_DELETE: deletion,
  OFFLINE_TRANSACTION_TYPE_UPDATE: update,
  OFFLINE_TRANSACTION_STATE_IN_PROGRESS: inProgress,
} = util.Constants;

export interface ChangeAction extends MenuAction {
  readonly name: 'edit' | typeof Constants.RETRY_SYNC | typeof Constants.CANCEL_SYNC;
  readonly seqNo: number;
}

/** A pending write, as shown on its card. */
export interface WaitingChange {
  readonly seqNo: number;
  readonly objectName: string;
  readonly primaryKey: unknown;
  readonly primaryValue: string;
  /** Such as "Opportunity updated" or "Undoing your change". */
  readonly type: string;
  /** Summary of the change, such as "Attachment: Price list". Distinguishes changes of the same record. */
  readonly details: string;
  /** Name of the record, with the details. */
  readonly name: string;
  /** Name in a list of changes. Leaves out the details of new records. */
  readonly shortName: string;
  readonly isCreation: boolean;
  readonly isUpdate: boolean;
  readonly isDeletion: boolean;
  /** True if the change deletes a child item, such as a note. */
  readonly deletesItems: boolean;
  /** True if the company has removed the record's type. Discarding the change can't undo it on the server then. */
  readonly isTypeRemoved: boolean;
  /** True if the change has never been sent. */
  readonly isUnsent: boolean;
  /** True if discarding a failed update also takes back earlier values, which the server may have. */
  readonly isTakenBack: boolean;
  /** True for a failed change that the server may already have. Sending it again could duplicate something. */
  readonly mayBeOnServer: boolean;
  readonly icon: Observable<string>;
  readonly backgroundClass: string;
  readonly timestamp: string;
  /** True if the user has to decide what to do. */
  readonly isFailed: boolean;
  /** True if another user has changed the same values. */
  readonly isConflict: boolean;
  /** True if another user's changes speak against this deletion or new record. */
  readonly isDisputed: boolean;
  /** Whether the conflict is only about items that another user has deleted. */
  readonly areItemsDeleted: boolean;
  /** Whether another user has deleted an item that the user changed. Sending the change again doesn't restore it. */
  readonly hasDeletedItems: boolean;
  /** True if the change contradicts no other user's change, but relies on values that another user has changed. */
  readonly isOutdated: boolean;
  /** Whether a change in conflict also contains values without a conflict. */
  readonly hasOtherValues: boolean;
  readonly conflictingFields: readonly ConflictingField[];
  /** The user's texts in a refused change. If the record was deleted, the user can't read them anywhere else. */
  readonly freeTexts: readonly string[];
  /** Why the server refused the change. */
  readonly exception: string;
  /** Keys of other new records to which the change refers. */
  readonly referredKeys: readonly unknown[];
  /** Numbers of the changes to other records that are discarded with this one. */
  readonly dependentSeqNos: readonly number[];
  readonly contextualActions: readonly ChangeAction[];
  readonly expandCard: Observable<boolean>;
  readonly showViewMore: Observable<boolean>;
}

/** Types whose name is the title of their cards. The details contain the title of the record. */
const titleKeys: Readonly<Record<string, KeyOf<typeof say> | undefined>> = {
  interactions: 'labels.interaction',
  wrapUps: 'labels.wrapUp',
  conversationMessages: 'labels.conversationMessage',
};

/** Returns the new value of a changed attribute, which the queue stores as `{ value }`. */
function changedValue(payload: unknown, name: string): unknown {
  const attribute: unknown = typeof payload === 'object' && payload !== null ? Reflect.get(payload, name) : undefined;
  return typeof attribute === 'object' && attribute !== null ? Reflect.get(attribute, 'value') : undefined;
}

const titleKeyOf = ({ objectType }: QueuedWrite) =>
  Object.hasOwn(titleKeys, objectType) ? titleKeys[objectType] : undefined;

function titleOf(write: QueuedWrite): string {
  const { objectType, row, modifiedPayload } = write;
  const titleKey = titleKeyOf(write);
  if (titleKey) return say(titleKey);
  if (!row) return nameWithoutType(write);
  if (objectType === 'salesSuggestions') return getSuggestionCardTitle(parseSuggestion(row));
  const title = row.getPrimaryDisplayAttributeName();
  if (title) return title;
  const primary = row
    .getDefinition()
    .typeDefinition.getDisplayAttributes()
    .find(({ importance }) => importance === 'primary');
  return String((primary && changedValue(modifiedPayload, primary.id)) ?? '');
}

/** Whether the write takes back something that the server may have received: an edit, or a new record. */
const isUndoing = ({ type, modifiedPayload }: QueuedWrite) =>
  type === update ? isUndo(modifiedPayload) : type === deletion && Object(modifiedPayload).isUndo === true;

function changeText(write: QueuedWrite): string {
  const { type, objectType, row } = write;
  if (isUndoing(write)) return say('pendingSync.UNDOING');
  const titleKey = objectType === 'tasks' ? 'labels.task' : titleKeyOf(write);
  const label = titleKey ? say(titleKey) : row?.getDefinition().typeDefinition.labelSingular;
  const textKey =
    type === create ? 'pendingSync.CREATED' : type === deletion ? 'pendingSync.DELETED' : 'pendingSync.UPDATED';
  const text = say(textKey, ` ${label ?? ''}`).trim();
  return label ? text : text.charAt(0).toLocaleUpperCase() + text.slice(1);
}

/**
 * Returns an empty text if a change can't be described. The change must still be listed, or the user couldn't discard
 * it.
 */
const describeSafely = (write: QueuedWrite, describe: (write: QueuedWrite) => string) => trySafely(write, describe, '');

function trySafely<T>(write: QueuedWrite, describe: (write: QueuedWrite) => T, otherwise: T): T {
  try {
    return describe(write);
  } catch (error) {
    log.VKCoreLogger.getLogger().warn(`Failed to describe the pending change ${write.seqNo}: `, error);
    return otherwise;
  }
}

/** Returns a text such as "Today 8:14". */
function formatTime(time: Date): string {
  const formatting = FormattingService.getInstance();
  return `${formatting.formatDateRelative(time)} ${formatting.formatAppointmentHour(time)}`;
}

const areItemsDeleted = ({ conflictPayload }: QueuedWrite) =>
  isValues(conflictPayload) && conflictPayload.isDeletion === true;

/** Returns the keys of items that the user has changed, and another user has deleted. */
function findDeletedItems({ conflictPayload }: QueuedWrite): readonly unknown[] {
  const keys = isValues(conflictPayload) ? conflictPayload.deletedItems : undefined;
  return Array.isArray(keys) ? keys : [];
}

const getConflictingValues = ({ conflictPayload }: QueuedWrite) =>
  Object(isValues(conflictPayload) && conflictPayload.values);

/** Returns the names of the user's changes that rely on values that another user has changed. */
function findDependentNames({ conflictPayload }: QueuedWrite): readonly string[] {
  const names = isValues(conflictPayload) ? conflictPayload.dependentNames : undefined;
  return Array.isArray(names) ? names.map(String) : [];
}

/** Returns the paths of the fields in conflict whose values are codes. Their texts may not be loaded yet. */
export function findCodesInConflict(write: QueuedWrite): readonly string[] {
  const type = write.row?.getDefinition().typeDefinition;
  const names = [...Object.keys(getConflictingValues(write)), ...findDependentNames(write)];
  return names.flatMap((name) => {
    const itemAttributes = type?.children.get(name)?.attributes.values() ?? [];
    const itemCodes = [...itemAttributes].filter(({ lov }) => lov).map((each) => `${name}.${each.name}`);
    return type?.attributes.get(name)?.lov ? [name] : itemCodes;
  });
}

const isItemIn = (conflicts: readonly Values[], { primaryKey }: Values) =>
  conflicts.some(({ _id }) => util.isSameKey(_id, primaryKey));

function isOutdated(write: QueuedWrite): boolean {
  const conflictingValues = getConflictingValues(write);
  const isRelying = getCalledMethod(write) !== undefined || findDependentNames(write).length > 0;
  const isContradicted = ([name, change]: [string, unknown]) => {
    const items = isValues(change) && Array.isArray(change.children) ? change.children.filter(isValues) : undefined;
    const conflicts = [conflictingValues[name]].flat().filter(isValues);
    // The other user may only have added items to the same list.
    return items ? items.some((item) => isItemIn(conflicts, item)) : name in conflictingValues;
  };
  return isRelying && !Object.entries(Object(write.modifiedPayload)).some(isContradicted);
}

const hasOtherValues = (write: QueuedWrite) => {
  const { modifiedPayload } = write;
  if (getCalledMethod(write)) return false;
  const conflictingValues = getConflictingValues(write);
  const dependentNames = findDependentNames(write);
  const type = write.row?.getDefinition().typeDefinition;
  return Object.entries(Object(modifiedPayload)).some(([name, change]) => {
    // Scripts may have added values that only forms use.
    const isEdited = type?.attributes.get(name)?.updatable || type?.children.has(name);
    if (!isEdited || isUnchanged(write, name) || dependentNames.includes(name)) return false;
    if (!(name in conflictingValues)) return true;
    if (!isValues(change) || !Array.isArray(change.children)) return false;
    const conflicts = [conflictingValues[name]].flat().filter(isValues);
    return change.children.filter(isValues).some((item) => !isItemIn(conflicts, item));
  });
};

const deletesItems = ({ modifiedPayload }: QueuedWrite) =>
  Object.values(isValues(modifiedPayload) ? modifiedPayload : {}).some(
    (change) =>
      isValues(change) &&
      Array.isArray(change.children) &&
      change.children.some((item) => isValues(item) && item.type === 'deleted'),
  );

function findConflicts(write: QueuedWrite): readonly ConflictingField[] {
  const { row, modifiedPayload, conflictPayload, base } = write;
  if (!row || !isValues(conflictPayload) || !isValues(conflictPayload.values)) return [];
  const deletedItems = findDeletedItems(write);
  return findConflictingFields(row, isValues(modifiedPayload) ? modifiedPayload : {}, conflictPayload.values, {
    isDeleted: (key) => areItemsDeleted(write) || deletedItems.some((each) => util.isSameKey(each, key)),
    base,
    dependentNames: findDependentNames(write).filter((name) => !isUnchanged(write, name)),
  });
}

/** Whether another user has deleted the record, so that the change can't be edited or sent anymore. */
const isRecordDeleted = ({ type, refusedStatus }: QueuedWrite) => type !== create && refusedStatus === 410;

const isDisputed = ({ refusedStatus }: QueuedWrite) => refusedStatus === 412;

/** Texts for changes that another user has made pointless, or that would delete theirs. */
const insistTexts = {
  save: { retry: 'conflict.SAVE', discard: 'conflict.LEAVE' },
  deletion: { retry: 'conflict.DELETE', discard: 'conflict.KEEP' },
} as const;

/** Names the values that an action keeps, since the menu covers those on the card. */
function keep(key: 'insistSync' | 'yieldSync', fields: readonly ConflictingField[]): string {
  const label = say(`labels.${key}`);
  const values = fields.flatMap((field) => {
    const value = key === 'insistSync' ? field.ownValue : field.otherValue;
    if (value === undefined) return [];
    const text = value || say('pendingSync.NO_VALUE');
    return fields.length === 1 ? text : `${field.label} ${text}`;
  });
  return values.length > 0 ? say('pendingSync.ITEM', label, shorten(values.join(', '))) : label;
}

function actionsOf(write: QueuedWrite, conflictingFields: readonly ConflictingField[]): readonly ChangeAction[] {
  const { seqNo, transactionStatus, type, modifiedPayload, valuesWithoutType } = write;
  const { RETRY_SYNC, CANCEL_SYNC } = Constants;
  const discard: ChangeAction = { name: CANCEL_SYNC, seqNo, icon: 'close', label: say('labels.cancelSync') };
  if (transactionStatus === Constants.PTQTXN_CONFLICT) {
    // Deleted items can't be changed any more.
    if (areItemsDeleted(write)) {
      return [hasOtherValues(write) ? { ...discard, icon: 'sync', label: say('labels.syncOthers') } : discard];
    }
    const insist: ChangeAction = {
      name: RETRY_SYNC,
      seqNo,
      icon: 'sync',
      label: keep('insistSync', conflictingFields),
    };
    const method = getCalledMethod(write);
    // The server refuses all actions on a lead that has become an opportunity, and other statuses.
    const isRefused =
      getConflictingValues(write).StatusCode === 'CONVERTED' &&
      (method !== undefined || 'StatusCode' in Object(modifiedPayload));
    if (!isOutdated(write)) {
      const keepOther = { ...discard, label: keep('yieldSync', conflictingFields) };
      return isRefused ? [keepOther] : [insist, keepOther];
    }
    if (isRefused) return [discard];
    const action = method && findTranslation(`actions.${method}`);
    const label = action
      ? say('pendingSync.ACTION_ANYWAY', action)
      : say(method ? 'labels.retrySync' : 'conflict.SAVE');
    return [{ ...insist, label }, method ? discard : { ...discard, label: say('conflict.LEAVE') }];
  }
  // While the server is undoing a discarded change, there's nothing to decide.
  if (transactionStatus !== Constants.PTQTXN_FAILED) return isUndoing(write) ? [] : [discard];
  if (isRecordDeleted(write)) return [discard];
  const edit: ChangeAction = { name: 'edit', seqNo, icon: 'edit', label: say('labels.edit') };
  const texts = isDisputed(write) ? insistTexts[type === deletion ? 'deletion' : 'save'] : undefined;
  return [
    // There is no form while a deletion is pending, or after the company has removed the type.
    ...(type === deletion || valuesWithoutType ? [] : [edit]),
    { name: RETRY_SYNC, seqNo, icon: 'sync', label: say(texts?.retry ?? 'labels.retrySync') },
    texts ? { ...discard, label: say(texts.discard) } : discard,
  ];
}

/** Returns the type's default icon, and replaces it as soon as the application definition is loaded. */
function followTypeIcon(objectType: string): Observable<string> {
  const icon = observable<string>(findTypeIcon(objectType));
  const logger = log.VKCoreLogger.getLogger();
  const reading = services.FeatureDefinitionProvider.getInstance().getFeature(objectType);
  reading.then(
    (feature) => {
      icon.value = findTypeIcon(objectType, feature?.icon);
    },
    (error: unknown) => logger.warn(`Failed to find the icon of ${objectType}: `, error),
  );
  return icon;
}

function findReferredKeys({ primaryKey, modifiedPayload }: QueuedWrite): readonly unknown[] {
  const keys = new Set<unknown>();
  JSON.stringify(modifiedPayload, (_, value: unknown) => {
    if (util.Utility.isLocalPrimaryKey(value) && value !== primaryKey) keys.add(value);
    return value;
  });
  return [...keys];
}

const wasNeverSent = ({ tryCount = 0, transactionStatus, delivery = 'not sent' }: QueuedWrite) =>
  tryCount === 0 && transactionStatus !== inProgress && delivery === 'not sent';

/** Returns the new call to which new call notes belong. They are saved together. */
export const findCall = (changes: readonly WaitingChange[], notes: WaitingChange): WaitingChange | undefined =>
  notes.objectName === 'wrapUps' && notes.isCreation
    ? changes.find(
        ({ objectName, isCreation, primaryKey }) =>
          objectName === 'interactions' && isCreation && notes.referredKeys.includes(primaryKey),
      )
    : undefined;

export function describeWaitingChanges(writes: readonly QueuedWrite[]): readonly WaitingChange[] {
  const changes = writes.map(describeWaitingChange);
  return changes.map((change) => {
    const details = findCall(changes, change)?.details;
    return details ? { ...change, details, name: joinName(change.primaryValue, details) } : change;
  });
}

/** Call notes have no title of their own. */
const nameNew = (write: QueuedWrite, primaryValue: string): string =>
  (titleKeyOf(write) && write.objectType !== 'wrapUps' && describeSafely(write, readSubject)) || primaryValue;

const joinName = (primaryValue: string, details: string) => [primaryValue, details].filter(Boolean).join(' · ');

export function describeWaitingChange(write: QueuedWrite): WaitingChange {
  const { seqNo, objectType, primaryKey, timestamp, exception, transactionStatus } = write;
  const isFailed = Constants.PTQTXN_REFUSED.includes(transactionStatus);
  const isConflict = transactionStatus === Constants.PTQTXN_CONFLICT;
  const primaryValue = describeSafely(write, titleOf) || 'N/A';
  const details = describeSafely(write, () => describeDetails(write, titleKeyOf(write)));
  const conflictingFields = isConflict || isDisputed(write) ? trySafely(write, findConflicts, []) : [];
  return {
    seqNo,
    objectName: objectType,
    primaryKey,
    primaryValue,
    type: describeSafely(write, changeText),
    details,
    name: joinName(primaryValue, details),
    shortName: write.type === create ? nameNew(write, primaryValue) : joinName(primaryValue, details),
    isCreation: write.type === create,
    isUpdate: write.type === update,
    isDeletion: write.type === deletion,
    deletesItems: deletesItems(write),
    isTypeRemoved: Boolean(write.valuesWithoutType),
    isUnsent: wasNeverSent(write),
    isTakenBack: write.delivery === 'repeatable',
    mayBeOnServer:
      isFailed &&
      write.type !== deletion &&
      (write.type === create ? !wasNeverSent(write) : write.delivery === 'possibly received'),
    icon: followTypeIcon(objectType),
    backgroundClass: getBackgroundStyleClass(objectType),
    timestamp: timestamp ? formatTime(new Date(timestamp)) : '',
    isFailed,
    isConflict,
    isDisputed: isDisputed(write),
    areItemsDeleted: areItemsDeleted(write),
    hasDeletedItems: findDeletedItems(write).length > 0,
    isOutdated: isConflict && isOutdated(write),
    hasOtherValues: hasOtherValues(write),
    conflictingFields,
    freeTexts:
      isFailed && !isConflict && !isDisputed(write)
        ? [...new Set(trySafely(write, findFreeTexts, []))].filter((text) => text !== details && text !== primaryValue)
        : [],
    exception: isFailed ? String(exception || (isConflict ? '' : say('pendingSync.REFUSED'))) : '',
    referredKeys: findReferredKeys(write),
    dependentSeqNos: write.dependentSeqNos ?? [],
    contextualActions: actionsOf(write, conflictingFields),
    expandCard: observable(false),
    showViewMore: observable(false),
  };
}
