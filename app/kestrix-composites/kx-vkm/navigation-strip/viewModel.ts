/*
 * Connects the menu to the app: the host's items become entries, the store and the network supply
 * the pending count, the offline flag and the loading progress, and taps become events or open web
 * links. connected() reads each source once and then follows it, writing to observables from which
 * the computed values are derived. Every subscription leaves a function in one shared list, which
 * disconnected() empties.
 */
import type { ViewModel, ViewModelContext } from 'kxs/kxcomposite';
import { attachGestures, detachGestures, type RecognizedGestureEvent } from 'kxs/kxgesture-extension';
import { computed, observable } from 'kxs/kxobservable';
import { model, state, util } from 'vkcore';
import { followArrowKeys } from '../../../dialogs/arrowKeys.ts';
import { say } from '../../../i18n/drawer.ts';
import { getNavigationTracker } from '../../../navigation/navigationTracker.ts';
import { followNetwork } from '../../../shell/followNetwork.ts';
import { FormattingService } from '../../../shell/formatting/formattingService.ts';
import { callPageElement } from '../../../shell/pageElements.ts';
import { logGesture } from '../../../shell/userActionLog.ts';
import { readPendingChanges } from '../../../templates/pendingChanges.ts';
import type { NavigationItem } from '../../../userAccess/navigatorItems.ts';
import { Constants } from '../../../vocabulary/index.ts';
import { consumeTap, emitEvent } from '../shared/elementEvents.ts';
import { openWebLink } from '../shared/externalLinks.ts';

/** An item of the menu, or the entry for pending changes. */
export type ItemSelection = NavigationItem | { readonly name: typeof Constants.ROUTER_STATE_PENDING_SYNC };

interface Properties {
  readonly items?: readonly NavigationItem[];
}

export class navigationStripViewModel implements ViewModel<Properties> {
  /** Share of the offline data that is already on the phone, in percent. */
  readonly traversalProgressValue = observable(0).rateLimit(500);
  /** Stays false if the company has disabled offline data. */
  readonly hasPrimingBegun = observable(false);
  /** Number of pending changes. The store calls their queue "ptq". */
  readonly ptqDataLength = observable(0);
  readonly isOffline = observable(false);
  readonly currentNavItem = getNavigationTracker();
  readonly placeholders = Array.from({ length: 10 }, (_, row) => row);

  /** Suggestions are only available online. */
  readonly entries = computed(() =>
    (this.context.properties.items ?? []).filter(({ name }) => name !== 'salesSuggestions' || !this.isOffline.value),
  );
  /**
   * Counts the host's items before filtering, so a menu of two doesn't return to loading when
   * going offline hides one. A missing list, an empty one and a list of one all count as loading.
   */
  readonly isLoading = computed(() => (this.context.properties.items?.length ?? 0) < 2);
  /**
   * One change uses the singular text; any other count, such as 0 or 3, uses the general one.
   */
  readonly pendingSyncLabel = computed(() => {
    const count = this.ptqDataLength.value;
    return this.translate(count === 1 ? 'pendingSync.LABEL_SINGULAR' : 'pendingSync.LABEL', count);
  });

  unsubscribers: (() => void)[] = [];

  constructor(private readonly context: ViewModelContext<Properties>) {
    context.element.classList.add('kx-vkm-component');
  }

  readonly translate = say;

  readonly formatPercent = (value: number): string => FormattingService.getInstance().formatPercentInt(value);

  /**
   * Other entries are left to the host by an event. A web link raises none, so it has to log the
   * action here itself.
   */
  readonly selectItem = (event: Event, { data: item }: { readonly data: NavigationItem }): void => {
    if (!item.isWebLinkFeature) {
      this.#raise(item);
      return;
    }
    logGesture(model.UserActionType.NAVIGATOR_ITEM_ACTION, item.name);
    consumeTap(event);
    openWebLink(item.link);
  };

  readonly pendingSyncSelected = (): void => this.#raise({ name: Constants.ROUTER_STATE_PENDING_SYNC });

  /** Arrow keys also reach the first entry, which Tab skips. */
  readonly handleKey = (event: KeyboardEvent) =>
    followArrowKeys(event, [...this.context.element.querySelectorAll<HTMLElement>('.navigation-item')]);

  /** Swiping the menu back to its edge closes it. */
  readonly handleSwipe = ({ gesture }: RecognizedGestureEvent): void => {
    // The menu's edge is on the left, or on the right in right-to-left languages. Swipes in
    // another direction do nothing.
    if (gesture.direction !== (this.context.element.matches(':dir(rtl)') ? 'right' : 'left')) return;
    callPageElement('askCorvane', 'hideSearchAndNavigation');
    logGesture(model.UserActionType.NAVIGATOR_CLOSE_OVERLAY);
  };

  connected(): void {
    const readQueue = () => {
      this.ptqDataLength.value = readPendingChanges()?.length ?? 0;
    };
    const readNetwork = () => {
      this.isOffline.value = util.Utility.isOffline();
    };
    // Fills the observables before following the sources, so the first display doesn't depend on a
    // later change.
    readQueue();
    readNetwork();
    this._calculateTraversalPercentage();
    this.unsubscribers.push(
      state.follow(
        ({ traversal }) => traversal,
        () => this._calculateTraversalPercentage(),
      ),
      state.follow(({ ptq }) => ptq.transactions?.data, readQueue),
      followNetwork(readNetwork),
    );
    const { firstElementChild: container } = this.context.element;
    // Leaves after the subscriptions are stored, so a view without a container lacks the gestures
    // but is still cleaned up.
    if (!(container instanceof HTMLElement)) return;
    attachGestures(container, { swipe: 'horizontal' });
    this.unsubscribers.push(() => detachGestures(container));
  }

  disconnected(): void {
    // splice(0) empties the list first, so a second call does nothing and a new connection starts
    // with no old functions.
    for (const unsubscribe of this.unsubscribers.splice(0)) unsubscribe();
  }

  _calculateTraversalPercentage(): void {
    const entries = Object.values(state.store.getState().traversal);
    // True as soon as the store has an entry, even if that entry has failed.
    this.hasPrimingBegun.value = entries.length > 0;
    // Failed entries that aren't loading again are left out, so their share is missing from the
    // sum.
    const startedEntries = entries.filter((entry) => entry?.success || entry?.isLoading);
    // Keeps the last percentage when nothing is loading or loaded.
    if (startedEntries.length === 0) return;
    const share = startedEntries.reduce((sum, entry) => sum + (entry?.percentage ?? 0), 0);
    // Each percentage is a fraction of the whole, so they are added, not averaged: 1/3 + 1/3 gives
    // 66.7, rounded to 67.
    this.traversalProgressValue.value = Math.round(share * 100);
  }

  #raise(detail: ItemSelection): void {
    emitEvent(this.context.element, 'itemSelection', detail);
  }
}
