import { type Observable, observable } from 'kxs/kxobservable';
import { log, services, util } from 'vkcore';
import { say } from '../../i18n/pendingSync.ts';
import type { KeyOf } from '../../i18n/translate.ts';
import { getBackgroundStyleClass } from '../../shell/backgroundMapping.ts';
import { FormattingService } from '../../shell/formatting/formattingService.ts';
import { parseSuggestion } from '../../templates/suggestions/salesSuggestions.ts';
import { getSuggestionCardTitle } from '../../templates/suggestions/suggestionTexts.ts';
import { findTypeIcon } from '../../vocabulary/iconMapping.ts';
import { Constants } from '../../vocabulary/index.ts';
import { actionsOf, type ChangeAction } from './changeActions.ts';
import {
  describeDetails,
  findFreeTexts,
  findItemChanges,
  isUndoing,
  nameWithoutType,
  newValues,
  type QueuedWrite,
  readSubject,
} from './changeDetails.ts';
import type { ConflictingField } from './conflictingFields.ts';
import {
  areItemsDeleted,
  findConflicts,
  findDeletedItems,
  hasOtherValues,
  isDisputed,
  isOutdated,
} from './queuedConflict.ts';

const {
  OFFLINE_TRANSACTION_TYPE_CREATE: create,
  OFFLINE_TRANSACTION_TYPE_DELETE: deletion,
  OFFLINE_TRANSACTION_TYPE_UPDATE: update,
  OFFLINE_TRANSACTION_STATE_IN_PROGRESS: inProgress,
} = util.Constants;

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
  return String((primary && newValues(modifiedPayload)[primary.id]) ?? '');
}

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

const deletesItems = ({ modifiedPayload }: QueuedWrite) =>
  Object.values(Object(modifiedPayload)).some((change) =>
    findItemChanges(change)?.some(({ type }) => type === 'deleted'),
  );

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
