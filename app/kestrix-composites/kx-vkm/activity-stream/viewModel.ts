/*
 * Opens and closes the sheet with a record's activities, and keeps the host's router state in
 * step. Connecting opens the sheet, which creates the feeds once and loads them again each time it
 * opens. Closing returns the focus, stores the closed state and then clears `showStreamList`.
 * Following an activity stores the scroll position instead, and the sheet still counts as open in
 * the stored state if it was shown.
 */
import type { ViewModel, ViewModelContext } from 'kxs/kxcomposite';
import { attachGestures, detachGestures } from 'kxs/kxgesture-extension';
import { computed, observable } from 'kxs/kxobservable';
import { say } from '../../../i18n/activityStream.ts';
import { type EditRights, editInteractionAction, findEditRights, openActivity } from './feed/activityActions.ts';
import { ActivityFeed } from './feed/activityFeed.ts';
import { toText } from './feed/feedItem.ts';
import type { Activity } from './feed/transformFeed.ts';
import type { ActivityStreamProperties } from './index.ts';

const limits = { todo: 5, history: 25 };

export class activityStreamViewModel implements ViewModel<ActivityStreamProperties> {
  readonly sheet = observable<'hidden' | 'open' | 'closed'>('hidden');
  readonly feeds = observable<readonly ActivityFeed[]>([]);
  readonly rights = observable<EditRights>({ interactions: false, emails: false });
  /**
   * The length check is needed because `every` is true for an empty array, so the sheet would
   * count as empty before its feeds exist.
   */
  readonly isEmpty = computed(
    () => this.feeds.value.length > 0 && this.feeds.value.every(({ status }) => status.value === 'empty'),
  );
  readonly translate = say;

  #detachGestures = () => {};
  /** Had the focus before the sheet opened. */
  #previousFocus: Element | null = null;

  constructor(private readonly context: ViewModelContext<ActivityStreamProperties>) {}

  connected(): void {
    const handle = this.context.element.querySelector<HTMLElement>('.activity-sheet-head');
    if (handle) {
      attachGestures(handle, { swipe: 'down' });
      this.#detachGestures = () => detachGestures(handle);
    }
    // Without this reset, an element that is connected again while its sheet is still open would
    // close it, since `toggleActivities` closes an open sheet.
    this.sheet.value = 'hidden';
    this.toggleActivities();
  }

  disconnected(): void {
    this.#detachGestures();
    this.#detachGestures = () => {};
    for (const feed of this.feeds.peek()) feed.end();
  }

  toggleActivities(): void {
    if (this.sheet.peek() === 'open') this.closeActivities();
    else this.#open();
  }

  /** Reopens the sheet when the host restores its screen. */
  restoreActivities(): void {
    this.context.properties.showStreamList = true;
    this.#open();
  }

  readonly closeActivities = (): void => {
    if (this.sheet.peek() !== 'open') return;
    // The focus goes back only if it's still inside the sheet. If the user has moved on to another
    // part of the page, it stays there.
    const hasFocus = this.context.element.contains(document.activeElement);
    if (hasFocus && this.#previousFocus instanceof HTMLElement) this.#previousFocus.focus({ preventScroll: true });
    this.sheet.value = 'closed';
    this.#storeState({ streamListOpen: false });
    this.context.properties.showStreamList = false;
  };

  storeStreamListScrollPosition(): void {
    const top = this.context.element.querySelector('#stream-list-container')?.scrollTop;
    // Only a missing container is skipped. A position of 0 is valid and is stored.
    if (top === undefined) return;
    this.#storeState({
      streamListPosition: { streamListBodyTop: top, streamListElementTop: top },
      streamListOpen: this.context.properties.showStreamList === true,
    });
  }

  readonly getActivityStream = (): void => {
    const { currentRow: row, routerState } = this.context.properties;
    if (!row || !routerState) return;
    const record = { objectName: routerState.objectName, name: toText(row.get('Name')), row };
    if (this.feeds.peek().length === 0) {
      const { toDo, history } = ActivityFeed.create(record);
      this.feeds.value = [toDo, history];
    }
    for (const feed of this.feeds.peek()) void feed.load({ limit: limits[feed.kind] });
  };

  readonly activityNavigation = ({ detail: activity }: CustomEvent<Activity>): void => {
    // Must run before `showStreamList` becomes false, since the stored `streamListOpen` is derived
    // from it and would otherwise be false as well.
    this.storeStreamListScrollPosition();
    this.context.properties.showStreamList = false;
    openActivity(activity);
  };

  readonly editInteractionAction = ({ detail: activity }: CustomEvent<Activity>): void => {
    const { currentRow, currentStateId = '' } = this.context.properties;
    if (currentRow) editInteractionAction(activity, currentRow, currentStateId);
  };

  #open(): void {
    // Must be read before the sheet opens, so that it's the element outside to which
    // `closeActivities` returns the focus.
    this.#previousFocus = document.activeElement;
    this.getActivityStream();
    this.sheet.value = 'open';
    // The sheet doesn't wait for the rights. Until they arrive, both count as false.
    void findEditRights().then((rights) => {
      this.rights.value = rights;
    });
  }

  /**
   * Merges the changes into `routerState` itself, so fields that aren't in `changes` keep their
   * values. Without a state or its ID, nothing is changed or stored.
   */
  #storeState(changes: object): void {
    const { routerState, currentStateId, localStore } = this.context.properties;
    if (!routerState || !currentStateId) return;
    Object.assign(routerState, changes);
    localStore?.set(currentStateId, routerState);
  }
}
