import type { ViewModel, ViewModelContext } from 'kxs/kxcomposite';
import { batch, computed, observable } from 'kxs/kxobservable';
import { actions, state, util } from 'vkcore';
import { SignInPause } from '../../../auth/signInPause.ts';
import { say } from '../../../i18n/syncBanner.ts';
import { isAppReady } from '../../../navigation/arrival.ts';
import { followNetwork } from '../../../shell/followNetwork.ts';
import { FormattingService } from '../../../shell/formatting/formattingService.ts';
import { EVENTS, triggerEvent } from '../../../shell/lifeCycleEvents.ts';
import { logGesture } from '../../../shell/userActionLog.ts';
import { readPendingChanges } from '../../../templates/pendingChanges.ts';
import { Constants } from '../../../vocabulary/index.ts';
import { BannerSpace } from './bannerSpace.ts';
import { LossAlert } from './lossAlert.ts';

/** Interval at which the text about the last sync is updated, in milliseconds. */
const refreshInterval = 120_000;

const isRefused = ({ transactionStatus }: NonNullable<ReturnType<typeof readPendingChanges>>[number]) =>
  Constants.PTQTXN_REFUSED.includes(transactionStatus);

export class syncBannerViewModel implements ViewModel {
  readonly showBanner = observable(false);
  /** Stays true until the phone goes offline, or another change fails. */
  readonly bannerDismissed = observable(false);
  /** Whether the device was offline when the banner last checked. */
  readonly isOffline = observable(false);
  readonly showReconnectedBanner = observable(false);
  readonly ptqDataLength = observable(0);
  readonly ptqFailedDataLength = observable(0);
  readonly hasFailedTransactions = computed(() => this.ptqFailedDataLength.value > 0);
  /** In percent. Negative if there are more pending changes than when the connection came back. */
  readonly syncProgressValue = observable(0);
  readonly ptqLastProcessedInfo = observable<string | null>(null);

  /** Whether the server accepts the pending changes only after the user has signed in again. */
  readonly needsSignIn = computed(
    () =>
      SignInPause.getInstance().isActive.value &&
      this.ptqDataLength.value > this.ptqFailedDataLength.value &&
      !this.isOffline.value,
  );
  readonly showsReconnected = computed(
    () => this.needsSignIn.value || (this.showReconnectedBanner.value && !this.isOffline.value),
  );
  readonly showsFailures = computed(() => this.hasFailedTransactions.value && !this.isOffline.value);
  readonly isVisible = computed(
    () =>
      this.needsSignIn.value ||
      (this.showBanner.value &&
        !this.bannerDismissed.value &&
        (this.isOffline.value || this.showsReconnected.value || this.showsFailures.value)),
  );
  readonly connectionText = computed(() =>
    this.translate(this.needsSignIn.value ? 'syncBanner.SIGN_IN' : 'syncBanner.CONNECTION'),
  );
  readonly waitingText = computed(() => {
    const count = this.ptqDataLength.value;
    return this.translate(`syncBanner.SYNC_QUEUE_${(['EMPTY', 'SINGULAR'] as const)[count] ?? 'PLURAL'}`, count);
  });
  readonly failedText = computed(() => {
    const count = this.ptqFailedDataLength.value;
    return this.translate(`syncBanner.${count === 1 ? 'OBJECT' : 'OBJECTS'}_FAILED_TO_SYNC`, count);
  });

  /** Number of pending changes when the connection came back. 0 if no progress is shown. */
  totalRecordsToSync = 0;
  unsubscribers: (() => void)[] = [];

  #refreshTimer: ReturnType<typeof setInterval> | undefined;
  readonly #lossAlert = new LossAlert();

  constructor(private readonly context: ViewModelContext) {
    context.element.classList.add('kx-vkm-component', 'kx-web-applayout-max-width');
    context.element.role = 'status';
  }

  readonly translate = say;

  readonly dismissBanner = (): void => {
    // The button disappears. The Tab key then continues from here instead of the top of the page.
    const { element } = this.context;
    element.tabIndex = -1;
    element.focus({ preventScroll: true });
    this.bannerDismissed.value = true;
    this.showBanner.value = false;
    logGesture(Constants.DISMISS_SYNC_BANNER);
  };

  readonly showPendingSync = (): void => {
    triggerEvent(EVENTS.SHOW_PENDING_SYNC);
    logGesture(Constants.SHOW_PENDING_SYNC);
  };

  /** Opens the pending changes, or lets the user sign in if the changes wait for that. */
  readonly handleConnectionTap = (): void => {
    if (!this.needsSignIn.peek()) {
      this.showPendingSync();
      return;
    }
    SignInPause.getInstance().end();
    void state.store.dispatch(actions.processPendingTransactionQ());
  };

  connected(): void {
    // Must come first: users who open the app offline haven't lost a connection, and need no alert about it.
    this.isOffline.value = util.Utility.isOffline();
    this.#readLastSync();
    this._getPtqData();
    if (this.isOffline.peek()) this.showBanner.value = true;
    const bannerSpace = new BannerSpace(this.context.element);
    this.unsubscribers.push(
      followNetwork(() => batch(() => this._handleNetworkStatusChange())),
      state.follow(
        ({ ptq }) => ptq.transactions?.data,
        () => batch(() => this._getPtqData()),
      ),
      // The store updates this state after each change of the queue.
      state.follow(
        ({ ptq }) => ptq.state,
        () => this.#readLastSync(),
      ),
      () => bannerSpace.release(),
      () => this.#lossAlert.withdraw(),
    );
  }

  disconnected(): void {
    clearInterval(this.#refreshTimer);
    for (const unsubscribe of this.unsubscribers.splice(0)) unsubscribe();
  }

  /** Updates the counts from the queue of pending changes, and decides whether to show the banner. */
  _getPtqData(): void {
    if (state.store.getState().ptq.transactions?.isLoading !== false) return;
    this._handleNetworkStatusChange();
    const queue = readPendingChanges() ?? [];
    const failures = queue.filter(isRefused).length;
    if (failures > this.ptqFailedDataLength.peek()) this.bannerDismissed.value = false;
    this.ptqDataLength.value = queue.length;
    this.ptqFailedDataLength.value = failures;
    if (queue.length === 0) this.totalRecordsToSync = 0;
    const total = this.totalRecordsToSync;
    if (total > 0) this.syncProgressValue.value = ((total - queue.length) / total) * 100;
    if (failures > 0) {
      this.showReconnectedBanner.value = false;
      this.showBanner.value = true;
    } else if (total === 0 && !this.isOffline.peek()) {
      this.showBanner.value = false;
    }
  }

  _handleNetworkStatusChange(): void {
    const isOffline = util.Utility.isOffline();
    if (isOffline === this.isOffline.peek()) return;
    this.isOffline.value = isOffline;
    this.showBanner.value = true;
    if (isOffline) {
      this.bannerDismissed.value = false;
      this.#lossAlert.schedule();
    } else {
      this.#lossAlert.withdraw();
      this._processReconnectedBanner();
    }
  }

  _processReconnectedBanner(): void {
    const queue = readPendingChanges() ?? [];
    this.totalRecordsToSync = queue.length;
    this.syncProgressValue.value = 0;
    this.showReconnectedBanner.value = !queue.every(isRefused);
    // Otherwise, nothing would be sent until the user opens a list or a record, and the banner would stay.
    if (isAppReady()) void state.store.dispatch(actions.processPendingTransactionQ());
  }

  #readLastSync(): void {
    const time = state.store.getState().ptq.state?.queueStatus?.lastProcessed;
    if (!time) return;
    const refresh = () => {
      // Users would think that "Synced now" includes changes that are still pending.
      const isMisleading = Date.now() - time.getTime() < 60_000 && Boolean(readPendingChanges()?.length);
      const text = FormattingService.getInstance().formatDateTimeRelatively(time.toISOString());
      this.ptqLastProcessedInfo.value = isMisleading ? null : text;
    };
    clearInterval(this.#refreshTimer);
    this.#refreshTimer = setInterval(refresh, refreshInterval);
    refresh();
  }
}
