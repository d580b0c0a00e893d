import type { ModuleViewModel } from 'kxs/kxmodule';
import { computed, observable, observableArray } from 'kxs/kxobservable';
import { actions, state } from 'vkcore';
import { openActionSheet, openCardMenu, showConfirm, showMessage } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/pendingSync.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { markReportedCalls } from '../../records/saving/settledCalls.ts';
import { announce } from '../../shell/accessibility.ts';
import { keepFocusInLists } from '../../shell/focusPlace.ts';
import { callPageElement } from '../../shell/pageElements.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { readPendingChanges } from '../../templates/pendingChanges.ts';
import {
  CANCEL_SYNC,
  CANCEL_SYNC_FOR_ALL,
  RETRY_SYNC,
  RETRY_SYNC_FOR_ALL,
  ROUTER_STATE_PENDING_SYNC,
} from '../../vocabulary/constants.ts';
import { Constants } from '../../vocabulary/index.ts';
import type { ChangeAction } from './changeActions.ts';
import type { QueuedWrite } from './changeDetails.ts';
import {
  type DiscardQuestion,
  questionAbout,
  questionAboutAll,
  questionAboutConflict,
  questionAboutDeletedItems,
} from './discardQuestion.ts';
import { findCodesInConflict } from './queuedConflict.ts';
import { describeWaitingChanges, findCall, type WaitingChange } from './waitingChange.ts';
import '../../kestrix-composites/kx-vkm/error-info/index.ts';
import '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import './styles.css';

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
    const changes = this.ptqData.peek().filter(isDecidable);
    const seqNos = changes.map(({ seqNo }) => seqNo);
    this.#askToDiscard(questionAboutAll(changes), seqNos, () => this.#cancel(actions.deleteAllPTQTransactions()));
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
  #retryOne(change: WaitingChange): void {
    const seqNos = [change.seqNo];
    if (change.isConflict && change.hasDeletedItems)
      this.#askToDiscard(questionAboutDeletedItems(change), seqNos, () => this.#retry(seqNos));
    else this.#retry(seqNos);
  }

  async #cancel(discard: ReturnType<typeof actions.deletePTQTransactions>): Promise<void> {
    await state.store.dispatch(discard);
    markReportedCalls();
  }

  #discard(change: WaitingChange): void {
    const seqNos = [change.seqNo];
    if (change.isConflict) {
      const discard = () => state.store.dispatch(actions.discardConflicts(change.seqNo));
      this.#askToDiscard(questionAboutConflict(change), seqNos, discard);
      return;
    }
    const discard = () => this.#cancel(actions.deletePTQTransactions(seqNos));
    // Keeping the record loses nothing.
    if (change.isDeletion && change.isDisputed) void discard();
    else this.#askToDiscard(questionAbout(change, this.ptqData.peek()), seqNos, discard);
  }

  /** Also tells the user if any of the changes have synced in the meantime. */
  #askToDiscard(question: DiscardQuestion, seqNos: readonly number[], discard: () => unknown): void {
    const { title, message, yes, no = 'pendingSync.CONFIRM_NO' } = question;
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
