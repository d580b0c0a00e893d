import { say } from '../../i18n/pendingSync.ts';
import type { KeyOf } from '../../i18n/translate.ts';
import type { WaitingChange } from './waitingChange.ts';

/** Question that the user answers before any of their changes is discarded. */
export interface DiscardQuestion {
  readonly title: string;
  /** Tells what the user would lose. */
  readonly message: string;
  readonly yes: KeyOf<typeof say>;
  readonly no?: KeyOf<typeof say>;
}

function confirmationOf(change: WaitingChange) {
  const { isCreation, isUpdate, isDeletion, isTypeRemoved, isUnsent, isFailed, isTakenBack } = change;
  if (isTypeRemoved && !isUnsent) return 'CANCEL_UNSURE_CONFIRMATION';
  if (isCreation && isUnsent) return 'CANCEL_CREATED_CONFIRMATION';
  if (isCreation) return isFailed ? 'CANCEL_FAILED_CONFIRMATION' : 'CANCEL_SENT_CONFIRMATION';
  // The record may have been deleted on the server, so the message must not promise to restore it.
  if (isUpdate && isFailed && !isTakenBack) return 'CANCEL_REFUSED_CONFIRMATION';
  if (isUnsent) return 'CANCEL_SYNC_CONFIRMATION';
  if (isUpdate) return 'CANCEL_SENT_CHANGE_CONFIRMATION';
  return isDeletion ? 'CANCEL_DELETION_CONFIRMATION' : 'CANCEL_UNSURE_CONFIRMATION';
}

/** Tells what users lose if they keep the other user's version. */
function describeLosses(change: WaitingChange): string {
  const { exception, isOutdated, areItemsDeleted, hasOtherValues, conflictingFields } = change;
  const ownLabels = conflictingFields.filter(({ otherValue }) => otherValue === undefined).map(({ label }) => label);
  const losses = [
    areItemsDeleted ? say('pendingSync.LOST_ITEMS') : !isOutdated && say('pendingSync.LOST_VALUES'),
    ownLabels.length > 0 && say('pendingSync.LOST_FIELDS', [...new Set(ownLabels)].join(', ')),
    hasOtherValues && say('pendingSync.REMAINING_CHANGES'),
  ];
  const toText = (text: string) => text || say('pendingSync.NO_VALUE');
  const replacedValues = conflictingFields.flatMap(({ label, ownValue, otherValue }) =>
    ownValue === undefined || otherValue === undefined
      ? []
      : say('pendingSync.REPLACED', label, toText(otherValue), toText(ownValue)),
  );
  return [exception, losses.filter(Boolean).join(' '), replacedValues.join('\n')].filter(Boolean).join('\n\n');
}

/** Returns the question before the other user's version is kept. */
export function questionAboutConflict(change: WaitingChange): DiscardQuestion {
  const [title, yes, no] =
    change.areItemsDeleted && change.hasOtherValues
      ? (['SYNC_OTHERS', 'SYNC_OTHERS_YES', 'CONFLICT_NO'] as const)
      : change.isOutdated || change.areItemsDeleted
        ? (['CANCEL_SYNC', 'CONFIRM_YES', 'CONFIRM_NO'] as const)
        : (['CANCEL_CONFLICT', 'CONFLICT_YES', 'CONFLICT_NO'] as const);
  return {
    title: say(`pendingSync.${title}`),
    message: describeLosses(change),
    yes: `pendingSync.${yes}`,
    no: `pendingSync.${no}`,
  };
}

/** Returns the question before a change is sent again without its items that another user has deleted. */
export function questionAboutDeletedItems({ exception }: WaitingChange): DiscardQuestion {
  const consequences = `${say('pendingSync.LOST_ITEMS')} ${say('pendingSync.REMAINING_CHANGES')}`;
  return {
    title: say('pendingSync.SYNC_OTHERS'),
    message: `${exception}\n\n${consequences}`,
    yes: 'pendingSync.SYNC_OTHERS_YES',
    no: 'pendingSync.CONFLICT_NO',
  };
}

/** Returns the names of changes for the end of a sentence. Several names are on lines of their own. */
const listNames = (changes: readonly WaitingChange[]): string =>
  (changes.length > 1 ? '\n' : '') + changes.map(({ shortName }) => shortName).join('\n');

/** Whether a change refers to the new record of another one, such as an appointment with a new customer. */
const refersTo = ({ referredKeys }: WaitingChange, { isCreation, primaryKey }: WaitingChange) =>
  isCreation && referredKeys.includes(primaryKey);

/** Returns the question before a change without a conflict is discarded. It also names the changes that depend on it. */
export function questionAbout(change: WaitingChange, allChanges: readonly WaitingChange[]): DiscardQuestion {
  const dependents = allChanges.filter(({ seqNo }) => change.dependentSeqNos.includes(seqNo));
  const referring = allChanges.filter((other) => !dependents.includes(other) && refersTo(other, change));
  const consequences = [
    say(`pendingSync.${confirmationOf(change)}`, change.primaryValue),
    change.deletesItems && !change.isUnsent && !change.isFailed && say('pendingSync.CANCEL_ALL_DELETED'),
    dependents.length > 0 && say('pendingSync.CANCEL_BATCH_SYNC_CONFIRMATION', listNames(dependents)),
    referring.length > 0 && say('pendingSync.CANCEL_REFERENCE_CONFIRMATION', listNames(referring)),
  ];
  const separator = dependents.length > 1 || referring.length > 1 ? '\n\n' : ' ';
  const message = consequences.filter(Boolean).join(separator);
  return {
    title: say(dependents.length > 0 ? 'pendingSync.CANCEL_DEPENDENCY' : 'pendingSync.CANCEL_SYNC'),
    message: change.details ? `${change.name}\n\n${message}` : message,
    yes: 'pendingSync.CONFIRM_YES',
  };
}

/** Returns the question before all these changes are discarded. */
export function questionAboutAll(changes: readonly WaitingChange[]): DiscardQuestion {
  const message = [
    say('pendingSync.CANCEL_ALL_CONFIRMATION'),
    changes.some(({ mayBeOnServer }) => mayBeOnServer) && say('pendingSync.CANCEL_ALL_FAILED'),
    changes.some(({ isDeletion, deletesItems, isUnsent }) => (isDeletion || deletesItems) && !isUnsent) &&
      say('pendingSync.CANCEL_ALL_DELETED'),
  ];
  return {
    title: say('pendingSync.CANCEL_SYNC_ALL'),
    message: message.filter(Boolean).join(' '),
    yes: 'pendingSync.CONFIRM_CANCEL_YES_ALL',
  };
}
