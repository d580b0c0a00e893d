/*
 * Connects a collapsible section to its `ActivityFeed`. Status, count and expansion are read from
 * the feed, and the user's changes to expansion and scroll position are written back to it. A new
 * panel for the same feed therefore continues where the user left off. Events of the rows, and the
 * wish to try again, leave as events of the panel, which loads nothing itself.
 */
import type { ViewModel, ViewModelContext } from 'kxs/kxcomposite';
import { computed } from 'kxs/kxobservable';
import type { StreamPosition } from 'kxs/kxstreamlist';
import { say } from '../../../i18n/activityStream.ts';
import { isEditable } from '../activity-stream/feed/activityActions.ts';
import type { Activity } from '../activity-stream/feed/transformFeed.ts';
import { emitEvent } from '../shared/elementEvents.ts';
import type { ActivityPanelProperties } from './index.ts';

/** Number of activities that the list adds at a time. */
const fetchSize = 7;

export class ActivityPanelViewModel implements ViewModel<ActivityPanelProperties> {
  readonly feed = computed(() => this.context.properties.feed);
  /**
   * Until the panel has a feed, it counts as loading and expanded.
   */
  readonly status = computed(() => this.feed.value?.status.value ?? 'loading');
  readonly isExpanded = computed(() => this.feed.value?.isExpanded.value ?? true);
  readonly isPending = computed(() => this.feed.value?.kind === 'todo');
  /**
   * The feed keeps its old count while it loads again. With 12 pending activities, this is 12
   * while they are shown, but 0 during loading or after a failure. For past activities it stays 0.
   */
  readonly count = computed(() =>
    this.isPending.value && this.status.value === 'shown' ? this.feed.value?.count.value : 0,
  );
  readonly scrollPolicyOptions: { readonly fetchSize: number; readonly scroller?: string };
  readonly translate = say;

  constructor(private readonly context: ViewModelContext<ActivityPanelProperties>) {
    // Read only once, so a later change of `scroller` has no effect on the list.
    const { scroller } = context.properties;
    this.scrollPolicyOptions = { fetchSize, ...(scroller && { scroller }) };
  }

  connected(): void {
    this.context.element.classList.add('kx-vkm-component');
  }

  /** Initial scroll position of the list. The list reports later changes. */
  get scrollPosition(): StreamPosition {
    return this.context.properties.feed?.position ?? { y: 0 };
  }

  readonly toggle = (): void => {
    const feed = this.feed.peek();
    if (feed) feed.isExpanded.value = !feed.isExpanded.peek();
  };

  readonly keepPosition = ({ detail }: CustomEvent<{ readonly value: StreamPosition }>): void => {
    const feed = this.feed.peek();
    if (feed) feed.position = detail.value;
  };

  readonly mayEdit = (activity: Activity): boolean => {
    const { rights } = this.context.properties;
    // Nothing is editable until the rights are there, and pending activities aren't editable even
    // then.
    return !this.isPending.value && rights !== undefined && isEditable(activity, rights);
  };

  readonly forwardEvent = ({ type, detail }: CustomEvent<Activity>): void =>
    emitEvent(this.context.element, type, detail);

  readonly tryAgain = (): void => {
    const { element } = this.context;
    // The pressed button disappears while the activities are loading.
    element.querySelector('button')?.focus({ preventScroll: true });
    emitEvent(element, 'tryAgain', null);
  };
}
