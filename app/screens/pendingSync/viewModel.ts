import type { ModuleViewModel } from 'kxs/kxmodule';
import { computed, observable, observableArray } from 'kxs/kxobservable';
import { actions, state } from 'vkcore';
import { openActionSheet, openCardMenu, showConfirm, showMessage } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/pendingSync.ts';
import type { KeyOf } from '../../i18n/translate.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { markReportedCalls } from '../../records/saving/settledCalls.ts';
import { announce } from '../../shell/accessibility.ts';
import { keepFocusInLists } from '../../shell/focusPlace.ts';
import { callPageElement } from '../../shell/pageElements.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { readPendingChanges } from '../../templates/pendingChanges.ts';
import { Constants } from '../../vocabulary/index.ts';
import type { QueuedWrite } from './changeDetails.ts';
import {
  type ChangeAction,
  describeWaitingChanges,
  findCall,
  findCodesInConflict,
  type WaitingChange,
} from './waitingChange.ts';
import '../../kestrix-composites/kx-vkm/error-info/index.ts';
import '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import './styles.css';

const { RETRY_SYNC, CANCEL_SYNC, RETRY_SYNC_FOR_ALL, CANCEL_SYNC_FOR_ALL, ROUTER_STATE_PENDING_SYNC } = Constants;

/** Milliseconds after which the page stops waiting for the queue, and says that nothing is pending. */
const queueTimeout = 10_000;

/** Milliseconds after which users learn why a change that they try again is still pending. */
const retryPatience = 1000;

interface PageAction {
  readonly name: typeof RETRY_SYNC_FOR_ALL | typeof CANCEL_SYNC_FOR_ALL;
  readonly label: string;
  readonly icon: string;
}

interface CardContext {
  readonly data: WaitingChange;
}

/** Whether the user can retry or discard a change. */
const isDecidable = ({ contextualActions }: WaitingChange) => contextualActions.length > 0;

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

/**
 * Whether "Try all again" includes the change. Skips changes that would overwrite another user's, or could create a
 * duplicate. Users have to retry these one by one.
 */
const isRetriedWithAll = ({ isConflict, mayBeOnServer, isDisputed }: WaitingChange) =>
  !isConflict && !mayBeOnServer && !isDisputed;

/** Returns the lists of values that cards need to show the texts of codes in conflict. */
const findLists = (queue: readonly QueuedWrite[] = []) =>
  queue.flatMap((write) => {
    const { objectType: type, row } = write;
    return row ? findCodesInConflict(write).map((name) => ({ type, name, row })) : [];
  });

/** Returns the keys of an attribute's lists that have arrived. There are several if they depend on another attribute. */
const findLoaded = (lists: state.State['lov'][string] = {}, name: string): readonly string[] =>
  Object.keys(lists).filter((key) => key.startsWith(name) && lists[key]?.data);

/** Returns the names of changes for the end of a sentence. Several names are on lines of their own. */
const listNames = (changes: readonly WaitingChange[]): string =>
  (changes.length > 1 ? '\n' : '') + changes.map(({ shortName }) => shortName).join('\n');

/** Whether a change refers to the new record of another one, such as an appointment with a new customer. */
const refersTo = ({ referredKeys }: WaitingChange, { isCreation, primaryKey }: WaitingChange) =>
  isCreation && referredKeys.includes(primaryKey);

/** Returns the numbers of all changes in the queue. */
const findQueuedNumbers = (): readonly number[] =>
  (state.store.getState().ptq.transactions?.data ?? []).map(({ seqNo }) => seqNo);

/** Tells the user if changes have synced while a menu or a question about them was open. */
function reportSynced(seqNos: readonly number[]): void {
  const queued = findQueuedNumbers();
  const synced = seqNos.filter((seqNo) => !queued.includes(seqNo));
  if (synced.length === 0) return;
  const message = say(synced.length < seqNos.length ? 'pendingSync.SOME_SYNCED' : 'pendingSync.ALREADY_SYNCED');
  showMessage({ message, type: 'MESSAGE_TYPE_INFO', autoTimeout: Constants.BANNER_TIMER });
}

/** Lists the changes that the server doesn't have yet. The user can retry, edit or discard each of them. */
export default class PendingSyncViewModel implements ModuleViewModel {
  readonly ptqData = observableArray<WaitingChange>([]);
  readonly translate = say;

  /** After a restart, reading the queue takes a moment. Until then, the page must not claim that nothing is pending. */
  readonly #isQueueRead = observable(false);
  readonly isEmpty = computed(() => this.#isQueueRead.value && this.ptqData.value.length === 0);
  readonly showHeaderContextualActionsIcon = computed(() => this.ptqData.value.some(isDecidable));
  readonly slimHeaderProps = {
    title: say('labels.pendingSync'),
    objectName: ROUTER_STATE_PENDING_SYNC,
    primaryAction: { icon: 'chevron_left' },
    secondaryAction: { icon: 'overflow_horizontal', rendered: this.showHeaderContextualActionsIcon },
  };
  readonly pageContextualActions: readonly PageAction[] = [
    { name: RETRY_SYNC_FOR_ALL, icon: 'sync', label: say('labels.retrySyncForAll') },
    { name: CANCEL_SYNC_FOR_ALL, icon: 'close', label: say('labels.cancelSyncForAll') },
  ];

  #page: HTMLElement | undefined;
  #unsubscribe = () => {};
  #queueTimer: ReturnType<typeof setTimeout> | undefined;
  #retryTimer: ReturnType<typeof setTimeout> | undefined;
  readonly #ended = new AbortController();

  connected(view: readonly Node[] = []): void {
    callPageElement('askCorvane', 'show');
    this.#page = view.find((node) => node instanceof HTMLElement);
    if (this.#page) keepFocusInLists(this.#page, this.#ended.signal);
    this.#showQueue();
    this.#queueTimer = setTimeout(() => {
      this.#isQueueRead.value = true;
    }, queueTimeout);
    const endings = [
      state.follow(
        ({ ptq }) => ptq.transactions?.data,
        () => this.#showQueue(),
      ),
      state.follow(
        ({ lov, ptq }) =>
          findLists(ptq.transactions?.data).flatMap(({ type, name }) => findLoaded(lov[type], name)).length,
        () => this.#showQueue(),
      ),
    ];
    this.#unsubscribe = () => {
      for (const end of endings) end();
    };
    announce(`${say('labels.pendingSync')} ${say('accessibility.page')}`);
  }

  disconnected(): void {
    this.#ended.abort();
    clearTimeout(this.#queueTimer);
    clearTimeout(this.#retryTimer);
    this.#unsubscribe();
  }

  readonly goBack = () => handleNavigation(Constants.NAVIGATION_ACTION_BACK);

  readonly showPageActions = (): void => {
    logGesture(Constants.PENDING_SYNC_TOGGLE_PAGE_CONTEXT);
    openActionSheet({
      items: this.pageContextualActions.filter(
        ({ name }) => name !== RETRY_SYNC_FOR_ALL || this.ptqData.peek().some(isRetriedWithAll),
      ),
      callback: (action) => this.pageContextualActionSelection(action),
    });
  };

  pageContextualActionSelection(action: PageAction | null): void {
    if (!action) {
      logGesture(Constants.PENDING_SYNC_CANCEL_CONTEXT_ACTION);
      return;
    }
    logGesture(Constants.PENDING_SYNC_PAGE_CONTEXT_ACTION, action.name);
    if (action.name === RETRY_SYNC_FOR_ALL) {
      this.#retry(
        this.ptqData
          .peek()
          .filter(isRetriedWithAll)
          .map(({ seqNo }) => seqNo),
      );
      return;
    }
    const title = say('pendingSync.CANCEL_SYNC_ALL');
    const changes = this.ptqData.peek().filter(isDecidable);
    const message = [
      say('pendingSync.CANCEL_ALL_CONFIRMATION'),
      changes.some(({ mayBeOnServer }) => mayBeOnServer) && say('pendingSync.CANCEL_ALL_FAILED'),
      changes.some(({ isDeletion, deletesItems, isUnsent }) => (isDeletion || deletesItems) && !isUnsent) &&
        say('pendingSync.CANCEL_ALL_DELETED'),
    ];
    const shown = changes.map(({ seqNo }) => seqNo);
    this.#askToDiscard(title, message.filter(Boolean).join(' '), 'pendingSync.CONFIRM_CANCEL_YES_ALL', shown, () =>
      this.#cancel(actions.deleteAllPTQTransactions()),
    );
  }

  readonly toggleCardContextualActions = (event: Event, { data: card }: CardContext): void => {
    event.stopPropagation();
    logGesture(Constants.PENDING_SYNC_TOGGLE_CARD_CONTEXT);
    openCardMenu({
      items: card.contextualActions,
      callback: (action) => this.cardContextualActionSelection(action),
      parentId: `sync-card-${card.seqNo}`,
      title: card.name,
    });
  };

  cardContextualActionSelection(action: ChangeAction): void {
    logGesture(Constants.PENDING_SYNC_CARD_CONTEXT_ACTION, action.name);
    const card = this.ptqData.peek().find(({ seqNo }) => seqNo === action.seqNo);
    if (!card) reportSynced([action.seqNo]);
    else if (action.name === RETRY_SYNC) this.#retryOne(card);
    // A call without its notes would lack the outcome, which its form requires.
    else if (action.name === CANCEL_SYNC) this.#discard(findCall(this.ptqData.peek(), card) ?? card);
    else {
      const { objectName, primaryKey: key, exception: message } = card;
      handleNavigation(Constants.NAVIGATION_ACTION_PRIMARY_KEY_EDIT, objectName, undefined, undefined, { key });
      // The form can't mark what has to be corrected, since only the server's text tells it.
      const autoTimeout = Constants.BANNER_TIMER;
      if (message) showMessage({ message, type: 'MESSAGE_TYPE_ERROR', isToastBanner: true, autoTimeout });
    }
  }

  readonly toggleError = (_event: Event, { data: card }: CardContext): void => {
    logGesture(Constants.PENDING_SYNC_TOGGLE_ERROR);
    card.expandCard.value = !card.expandCard.peek();
  };

  #showQueue(): void {
    const queue = readPendingChanges();
    for (const { type, name, row } of findLists(queue))
      void state.store.dispatch(actions.fetchLov({ objectName: type }, name, row));
    const shown = this.ptqData.peek();
    this.ptqData.value = describeWaitingChanges(queue ?? []).map((change) => {
      const previous = shown.find(({ seqNo, exception }) => seqNo === change.seqNo && exception === change.exception);
      // A reason that the user is reading stays open.
      return previous?.expandCard.peek()
        ? { ...change, expandCard: previous.expandCard, showViewMore: previous.showViewMore }
        : change;
    });
    if (queue) this.#isQueueRead.value = true;
    requestAnimationFrame(() => this.#checkForViewMore());
  }

  /** Shows a "view more" button on cards that cut off the reason of a refusal. */
  #checkForViewMore(): void {
    for (const card of this.ptqData.peek()) {
      const reason = this.#page?.querySelector(`#sync-card-${card.seqNo} .sync-card-reason`);
      if (reason && !card.expandCard.peek()) card.showViewMore.value = reason.scrollHeight > reason.clientHeight;
    }
  }

  #retry(seqNos: readonly number[]): void {
    if (seqNos.length === 0) return;
    void state.store.dispatch(actions.retryPTQTransactions(seqNos));
    clearTimeout(this.#retryTimer);
    this.#retryTimer = setTimeout(() => {
      const isWaiting = this.ptqData.peek().some(({ seqNo, isFailed }) => seqNos.includes(seqNo) && !isFailed);
      const message = { message: say('pendingSync.STILL_WAITING'), type: 'MESSAGE_TYPE_INFO' } as const;
      if (isWaiting) showMessage({ ...message, autoTimeout: Constants.BANNER_TIMER });
    }, retryPatience);
  }

  /** Asks first if the user would lose changes to items that another user has deleted. */
  #retryOne({ seqNo, isConflict, hasDeletedItems, exception }: WaitingChange): void {
    const retry = async () => this.#retry([seqNo]);
    if (!isConflict || !hasDeletedItems) {
      void retry();
      return;
    }
    const consequences = `${say('pendingSync.LOST_ITEMS')} ${say('pendingSync.REMAINING_CHANGES')}`;
    const message = `${exception}\n\n${consequences}`;
    const [yes, no] = ['pendingSync.SYNC_OTHERS_YES', 'pendingSync.CONFLICT_NO'] as const;
    this.#askToDiscard(say('pendingSync.SYNC_OTHERS'), message, yes, [seqNo], retry, no);
  }

  async #cancel(discard: ReturnType<typeof actions.deletePTQTransactions>): Promise<void> {
    await state.store.dispatch(discard);
    markReportedCalls();
  }

  #discard(change: WaitingChange): void {
    const { seqNo, primaryValue, details, dependentSeqNos } = change;
    if (change.isConflict) {
      const [title, yes, no] =
        change.areItemsDeleted && change.hasOtherValues
          ? (['SYNC_OTHERS', 'SYNC_OTHERS_YES', 'CONFLICT_NO'] as const)
          : change.isOutdated || change.areItemsDeleted
            ? (['CANCEL_SYNC', 'CONFIRM_YES', 'CONFIRM_NO'] as const)
            : (['CANCEL_CONFLICT', 'CONFLICT_YES', 'CONFLICT_NO'] as const);
      const discard = () => state.store.dispatch(actions.discardConflicts(seqNo));
      this.#askToDiscard(
        say(`pendingSync.${title}`),
        describeLosses(change),
        `pendingSync.${yes}`,
        [seqNo],
        discard,
        `pendingSync.${no}`,
      );
      return;
    }
    const discard = () => this.#cancel(actions.deletePTQTransactions([seqNo]));
    // Keeping the record loses nothing.
    if (change.isDeletion && change.isDisputed) {
      void discard();
      return;
    }
    const dependents = this.ptqData.peek().filter((other) => dependentSeqNos.includes(other.seqNo));
    const title = dependents.length > 0 ? 'CANCEL_DEPENDENCY' : 'CANCEL_SYNC';
    const consequences = [say(`pendingSync.${confirmationOf(change)}`, primaryValue)];
    if (change.deletesItems && !change.isUnsent && !change.isFailed)
      consequences.push(say('pendingSync.CANCEL_ALL_DELETED'));
    if (dependents.length > 0) {
      consequences.push(say('pendingSync.CANCEL_BATCH_SYNC_CONFIRMATION', listNames(dependents)));
    }
    const referring = this.ptqData.peek().filter((other) => !dependents.includes(other) && refersTo(other, change));
    if (referring.length > 0) {
      consequences.push(say('pendingSync.CANCEL_REFERENCE_CONFIRMATION', listNames(referring)));
    }
    const separator = dependents.length > 1 || referring.length > 1 ? '\n\n' : ' ';
    const question = `${details ? `${change.name}\n\n` : ''}${consequences.join(separator)}`;
    this.#askToDiscard(say(`pendingSync.${title}`), question, 'pendingSync.CONFIRM_YES', [seqNo], discard);
  }

  #askToDiscard(
    title: string,
    message: string,
    yes: KeyOf<typeof say>,
    seqNos: readonly number[],
    discard: () => Promise<void>,
    no: KeyOf<typeof say> = 'pendingSync.CONFIRM_NO',
  ): void {
    showConfirm({
      title,
      message,
      items: [
        { id: 'keep', label: say(no) },
        { id: 'discard', label: say(yes) },
      ],
      callback: (answer) => {
        const isConfirmed = answer?.id === 'discard';
        logGesture(isConfirmed ? Constants.PENDING_SYNC_CANCEL_CONFIRM : Constants.PENDING_SYNC_CANCEL_ABORT);
        if (!isConfirmed) return;
        reportSynced(seqNos);
        void discard();
      },
    });
  }
}
